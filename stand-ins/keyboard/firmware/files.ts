import { appendFileSync, existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import type { FlashKeeper, Mode } from './flash';

const MODES: readonly Mode[] = ['keyboard', 'bootloader', 'upgrade'];

/** Keeps the program memory of each keyboard in a file: one byte for what it runs, then the image. */
export const keepIn = (folder: string) => (id: number, productId: number): FlashKeeper => {
  const file = path.join(folder, `${id}-${productId}.firmware`);
  return {
    load() {
      if (!existsSync(file)) return undefined;
      const bytes = readFileSync(file);
      return { mode: MODES[bytes[0] ?? 0] ?? 'keyboard', image: Uint8Array.from(bytes.subarray(1)) };
    },
    save({ mode, image }) {
      mkdirSync(folder, { recursive: true });
      writeFileSync(`${file}.new`, Buffer.concat([Buffer.of(MODES.indexOf(mode)), image]));
      renameSync(`${file}.new`, file);
    },
    append: (bytes) => appendFileSync(file, bytes),
  };
};
