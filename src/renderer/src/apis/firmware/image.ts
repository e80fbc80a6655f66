import { getZentioBaseUrl, isAt } from '@/apis/service/addresses';

/** Between two pieces of the image, in ms. The whole may take as long as it needs. */
const silenceLimit = { ms: 30_000 };

/** Images come over a protected connection, or from where the configured service itself is. */
function checkImageAddress(address: string): URL {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  if (!url || !(isAt(getZentioBaseUrl(), address) || url.protocol === 'https:'))
    throw new Error(`No image is taken from "${address}"`);
  return url;
}

/** The whole image, or a failure: half of one, or a refusal in its place, would leave a dead keyboard. */
export async function fetchFirmware(address: string): Promise<Uint8Array> {
  const url = checkImageAddress(address);
  const silence = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const heard = () => {
    clearTimeout(timer);
    timer = setTimeout(() => silence.abort(), silenceLimit.ms);
  };
  heard();
  try {
    const response = await fetch(url, { signal: silence.signal, cache: 'no-store' });
    if (!response.ok) throw new Error(`status ${response.status}`);
    checkImageAddress(response.url || address);
    return checked(await readAll(response, heard), response.headers);
  } catch (error) {
    throw silence.signal.aborted ? new Error('no answer') : error;
  } finally {
    clearTimeout(timer);
  }
}

async function readAll(response: Response, heard: () => void): Promise<Uint8Array> {
  const pieces: BlobPart[] = [];
  const reader = response.body?.getReader();
  for (let piece = await reader?.read(); piece && !piece.done; piece = await reader!.read()) {
    heard();
    pieces.push(piece.value);
  }
  return new Uint8Array(await new Blob(pieces).arrayBuffer());
}

/** Refusals come with status 200 and any type. No text has these bytes, and any 256 of a program have some. */
const isOfPrograms = (byte: number) => byte < 9 || (byte > 13 && byte < 32) || byte === 0xff;

function checked(image: Uint8Array, headers: Headers): Uint8Array {
  // In UTF-16 each letter has such a byte, but no program begins with its mark.
  const isText = !image.subarray(0, 256).some(isOfPrograms) || /^(255,254|254,255)/.test(image.subarray(0, 2).join());
  const isPacked = headers.has('content-encoding');
  const announced = isPacked ? 0 : Number(headers.get('content-length') ?? 0);
  if (isText || image.length < announced) throw new Error(`${isText ? 'text' : 'cut off'}: ${image.length} bytes`);
  return image;
}
