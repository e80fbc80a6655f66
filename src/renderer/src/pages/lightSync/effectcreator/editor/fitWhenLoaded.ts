import { onPictureLoaded, type UI } from '@/components/stage';

const BOX = 200;

/** A new picture fills a square as far as its shape allows. */
export const fitWhenLoaded = (element: UI, onFitted: (size: { width: number; height: number }) => void) =>
  onPictureLoaded(element, ({ width, height }) => {
    const scale = Math.min(BOX / width, BOX / height);
    const size = { width: width * scale, height: height * scale };
    element.set({ ...size, naturalWidth: width, naturalHeight: height } as object);
    console.log(`Picture of ${width} × ${height}, fitted to ${size.width} × ${size.height}`);
    onFitted(size);
  });
