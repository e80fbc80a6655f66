/** Begins every made-up image. No real keyboard starts from it. */
const MARK = [...'MOCK'].map((letter) => letter.charCodeAt(0));
const HEADER = 8;

export interface Release {
  productId: number;
  major: number;
  minor: number;
}

/** A firmware for virtual keyboards: its mark, what it is, then bytes that differ from release to release. */
export function makeImage({ productId, major, minor }: Release, size: number): Uint8Array<ArrayBuffer> {
  let state = productId << 8 ^ major << 7 ^ minor;
  const image = Uint8Array.from({ length: size }, () => {
    state = Math.imul(state, 1664525) + 1013904223 | 0;
    return state >>> 24;
  });
  image.set([...MARK, minor, major, productId & 0xff, productId >> 8]);
  return image;
}

/** Nothing for bytes that are no firmware of a virtual keyboard. */
export function releaseOf(image: Uint8Array): Release | undefined {
  if (image.length < HEADER || MARK.some((byte, at) => image[at] !== byte)) return undefined;
  return { productId: image[6]! | image[7]! << 8, major: image[5]!, minor: image[4]! };
}
