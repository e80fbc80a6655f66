/*
 * Fetches a picture and decodes it, with limits on its address, time, bytes and sides. Each breach
 * is thrown to the caller.
 */
import type { Image } from '@napi-rs/canvas';
import { canvasLibrary } from './canvasLibrary';

const LARGEST_FILE = 16 << 20;
const LARGEST_SIDE = 8192;
const PATIENCE = 10_000;

/** Scenes come from other people: they may neither read this computer's files nor fill its memory. */
const ALLOWED = /^(data:image\/|https?:\/\/)/i;

async function download(url: string): Promise<Buffer> {
  if (!ALLOWED.test(url)) throw new Error('Only pictures from the web or within the scene are loaded');
  // A redirect counts as an error, since only the first address was checked. The time limit covers
  // reading the body too.
  const response = await fetch(url, { redirect: 'error', signal: AbortSignal.timeout(PATIENCE) });
  if (!response.ok || !response.body) throw new Error(`The server answered ${response.status}`);
  const parts: Uint8Array[] = [];
  let size = 0;
  for await (const part of response.body as unknown as AsyncIterable<Uint8Array>) {
    size += part.length;
    // Counted as the parts arrive, so reading stops early, whatever length the server announced.
    if (size > LARGEST_FILE) throw new Error('The picture is too large');
    parts.push(part);
  }
  return Buffer.concat(parts);
}

/** Decodes a picture of a scene. */
export async function loadPicture(url: string): Promise<Image> {
  const picture = await canvasLibrary().loadImage(await download(url));
  // The sides are known only after decoding; a small file can hold a huge picture.
  if (Math.max(picture.width, picture.height) > LARGEST_SIDE) throw new Error('The picture is too large');
  return picture;
}
