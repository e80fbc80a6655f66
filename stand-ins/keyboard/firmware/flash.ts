import { makeImage, releaseOf, type Release } from './image';

/** What the keyboard runs: its firmware, the bootloader of an 8K keyboard, or the upgrade mode of a mechanical one. */
export type Mode = 'keyboard' | 'bootloader' | 'upgrade';

interface FlashContents {
  mode: Mode;
  image: Uint8Array;
}

export interface FlashKeeper {
  load(): FlashContents | undefined;
  save(contents: FlashContents): void;
  append(bytes: Uint8Array): void;
}

const FACTORY_SIZE = 4096;

/** The keyboard's program memory. */
export class Flash {
  private contents: FlashContents;

  constructor(private readonly release: Release, private readonly keeper?: FlashKeeper) {
    this.contents = keeper?.load() ?? { mode: 'keyboard', image: makeImage(release, FACTORY_SIZE) };
  }

  get mode(): Mode {
    return this.contents.mode;
  }

  get image(): Uint8Array {
    return this.contents.image;
  }

  /** Of the firmware that the keyboard runs. */
  get running(): Release {
    return releaseOf(this.image) ?? this.release;
  }

  change(contents: Partial<FlashContents>): void {
    this.contents = { ...this.contents, ...contents };
    this.keeper?.save(this.contents);
  }

  /** Empties the memory for an image of this size. */
  erase(size: number): void {
    this.change({ image: new Uint8Array(size).subarray(0, 0) });
  }

  /** More of the image, up to the size for which the memory was emptied. */
  append(bytes: Uint8Array): void {
    const { buffer, length } = this.image;
    const image = new Uint8Array(buffer, 0, length + bytes.length);
    image.set(bytes, length);
    this.contents = { ...this.contents, image };
    this.keeper?.append(bytes);
  }
}
