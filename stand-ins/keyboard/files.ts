import { appendFileSync, existsSync, mkdirSync, readFileSync, renameSync, truncateSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import type { Mode } from './firmware';
import type { Keeper } from './keyboard';

const MODES: readonly Mode[] = ['keyboard', 'bootloader', 'upgrade'];

const read = (file: string) => (existsSync(file) ? readFileSync(file) : undefined);

/** Keeps what each keyboard knows in two files: its settings, and its firmware behind one byte for what it runs. */
export const keepIn = (folder: string) => (nth: number, productId: number): Keeper => {
  const fileOf = (kind: string) => path.join(folder, `${nth}-${productId}.${kind}`);
  const memory = fileOf('memory');
  const firmware = fileOf('firmware');
  return {
    memory: {
      load: () => read(memory),
      save(areas) {
        const bytes = Buffer.concat(areas);
        try {
          mkdirSync(folder, { recursive: true });
          // In place: that is quick, and whoever kills the program meanwhile finds a whole file.
          writeFileSync(memory, bytes, { flag: existsSync(memory) ? 'r+' : 'w' });
          truncateSync(memory, bytes.length);
        } catch (error) {
          console.warn('The virtual keyboard will have forgotten this at the next start:', error);
        }
      },
    },
    firmware: {
      load() {
        const bytes = read(firmware);
        return bytes && { mode: MODES[bytes[0] ?? 0] ?? 'keyboard', image: Uint8Array.from(bytes.subarray(1)) };
      },
      save({ mode, image }) {
        mkdirSync(folder, { recursive: true });
        writeFileSync(`${firmware}.new`, Buffer.concat([Buffer.of(MODES.indexOf(mode)), image]));
        renameSync(`${firmware}.new`, firmware);
      },
      append: (bytes) => appendFileSync(firmware, bytes),
    },
  };
};
