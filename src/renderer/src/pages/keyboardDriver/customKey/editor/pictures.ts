import type { TextKey } from '@/locales';
import { Refusal } from '@/store/edits';

const MAX_COVER_PIXELS = 512;

export function readFileAsDataURL(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    // The system knows best what is wrong with the file.
    reader.onerror = () => reject(new Refusal(reader.error!.message as TextKey));
    reader.readAsDataURL(file);
  });
}

/** A picture as it is stored: no larger than a card needs it, and packed well. */
export async function compressImageDataURL(src: string): Promise<string> {
  const image = new Image();
  image.src = src;
  await image.decode();
  const { naturalWidth, naturalHeight } = image;
  const scale = Math.min(1, MAX_COVER_PIXELS / Math.max(naturalWidth, naturalHeight));
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(naturalWidth * scale));
  canvas.height = Math.max(1, Math.round(naturalHeight * scale));
  const surface = canvas.getContext('2d');
  if (!surface) return src;
  surface.imageSmoothingQuality = 'high';
  surface.drawImage(image, 0, 0, canvas.width, canvas.height);
  const packed = canvas.toDataURL('image/webp', 0.85);
  return packed.startsWith('data:image/webp') ? packed : canvas.toDataURL('image/jpeg', 0.88);
}
