/*
 * Plays the bootloader's side of an upgrade as a table of commands that share three variables. An
 * image is announced with its size and checksum, the flash is erased, the pieces are appended in
 * order, the whole is checked, and then the keyboard restarts. A step that comes without its
 * forerunner is refused, and a new announcement starts everything over.
 */
import type { Command, Outcome } from '../commands';
import { REFUSED, SUCCESS, type Request } from '../packet';
import { checksumOf } from './checksum';
import type { Flash, Mode } from './flash';
import { releaseOf } from './image';

const done: Outcome = { result: SUCCESS };
const refused: Outcome = { result: REFUSED };
/**
 * Refuses like `refused`, but also says what the host did wrong.
 */
const wrong = (violation: string): Outcome => ({ ...refused, violation });

interface Announced {
  size: number;
  checksum: number;
}

/**
 * Lowest byte first: 00 10 00 00 is 4096.
 */
const dword = (bytes: readonly number[], at: number) =>
  new DataView(Uint8Array.from(bytes.slice(at, at + 4)).buffer).getUint32(0, true);

/** What the bootloader of an 8K keyboard does: it takes one whole image, and starts it only if it is sound. */
export function bootloaderCommands(
  productId: number,
  flash: Flash,
  isReady: () => boolean,
  restart: (mode: Mode) => void,
): Map<number, Command> {
  let announced: Announced | undefined;
  let isWriting = false;
  let isSound = false;

  const announce = ({ payload }: Request): Outcome => {
    if (!isReady()) return wrong('an image is announced to a bootloader that is not ready');
    announced = { size: dword(payload, 6), checksum: dword(payload, 10) };
    isWriting = isSound = false;
    return announced.size === 0 ? wrong('an empty image is announced') : done;
  };

  const begin = (): Outcome => {
    // Also catches an announced size of 0.
    if (!announced?.size) return wrong('a write begins that was not announced');
    flash.erase(announced.size);
    isWriting = true;
    return done;
  };

  const take = ({ address, length, payload }: Request): Outcome => {
    if (!isWriting || !announced) return wrong('a piece of an image comes before its write began');
    // The length so far is the only address accepted: after 56 bytes the next piece must be for
    // byte 56, so gaps and repeated pieces are refused.
    if (address !== flash.image.length) return wrong(`a piece for byte ${address} comes at byte ${flash.image.length}`);
    // Keeps the append within the room that `erase` reserved.
    if (length === 0 || address + length > announced.size)
      return wrong(`${length} bytes at ${address} of ${announced.size}`);
    flash.append(Uint8Array.from(payload.slice(0, length)));
    return done;
  };

  const check = (): Outcome => {
    isSound = isWriting && flash.image.length === announced?.size && checksumOf(flash.image) === announced.checksum;
    // More pieces now need a new begin, and a second check in a row fails.
    isWriting = false;
    // An image without the mark has no release, and is judged by size and checksum alone.
    const release = releaseOf(flash.image);
    if (isSound && release && release.productId !== productId) {
      return wrong(`firmware for ${release.productId} was written to ${productId}`);
    }
    return isSound ? done : refused;
  };

  const leave = (): Outcome =>
    isSound ? { ...done, then: () => restart('keyboard') } : wrong('the bootloader is left without a firmware');

  return new Map<number, Command>([
    [0xb2, { writes: false, run: () => isReady() ? done : refused }],
    [0xb3, { writes: true, run: announce }],
    [0xb4, { writes: false, run: begin }],
    [0xb5, { writes: true, run: take }],
    [0xb6, { writes: false, run: check }],
    [0xb7, { writes: false, run: leave }],
  ]);
}
