import fs from 'node:fs';
import path from 'node:path';
import { fileLine, type Level } from './format';

const MAX_BYTES = 10 * 1024 * 1024;

/** A full disk or a locked file must not stop the program. */
function quietly(work: () => void): void {
  try {
    work();
  } catch {
    // There is no better place to report it.
  }
}

/**
 * One file of limited size with one predecessor (`name.old.log`). Lines are written at once, so that the last words
 * before a crash are there.
 */
export class LogFile {
  private size = 0;

  constructor(private readonly file: string, private readonly maxBytes = MAX_BYTES) {
    quietly(() => {
      fs.mkdirSync(path.dirname(file), { recursive: true });
      this.size = fs.statSync(file, { throwIfNoEntry: false })?.size ?? 0;
    });
  }

  write(level: Level, text: string): void {
    const bytes = Buffer.from(fileLine(level, text)).subarray(0, this.maxBytes);
    quietly(() => {
      if (this.size + bytes.length > this.maxBytes) this.rotate();
      fs.appendFileSync(this.file, bytes);
      this.size += bytes.length;
    });
  }

  private rotate(): void {
    this.size = 0;
    fs.renameSync(this.file, this.file.replace(/(\.log)?$/, '.old.log'));
  }
}
