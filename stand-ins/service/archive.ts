import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { Refused } from './calls';
import type { ServiceData } from './records';

const kinds = [
  { extension: 'png', type: 'image/png', start: '89504e47' },
  { extension: 'jpg', type: 'image/jpeg', start: 'ffd8ff' },
];

/** What the service was given, in a folder of its own: it is there again at the next start. */
export class Archive {
  readonly data: ServiceData;

  constructor(private readonly folder: string, seed: () => ServiceData) {
    mkdirSync(path.join(folder, 'pictures'), { recursive: true });
    this.data = this.read() ?? seed();
  }

  newId = () => String(++this.data.lastId);

  save(): void {
    const file = path.join(this.folder, 'data.json');
    writeFileSync(`${file}.new`, JSON.stringify(this.data));
    renameSync(`${file}.new`, file);
  }

  /** Gives the path under which the picture is served. */
  async keepPicture(file: File | null): Promise<string> {
    const bytes = Buffer.from(await file?.arrayBuffer() ?? new ArrayBuffer(0));
    const kind = kinds.find(({ start }) => bytes.toString('hex', 0, start.length / 2) === start);
    if (!kind) throw new Refused('图片格式不正确');
    const name = `${this.newId()}.${kind.extension}`;
    writeFileSync(path.join(this.folder, 'pictures', name), bytes);
    return `/pictures/${name}`;
  }

  picture(name: string): { type: string; data: Buffer } | null {
    const kind = kinds.find(({ extension }) => name.endsWith(`.${extension}`));
    if (!kind || !/^\w+\.\w+$/.test(name)) return null;
    try {
      return { type: kind.type, data: readFileSync(path.join(this.folder, 'pictures', name)) };
    } catch {
      return null;
    }
  }

  private read(): ServiceData | null {
    try {
      return JSON.parse(readFileSync(path.join(this.folder, 'data.json'), 'utf8')) as ServiceData;
    } catch {
      return null;
    }
  }
}

/** Pictures are kept by their path and told with the address that the caller uses. */
export const withAddress = (picture: string | undefined, address: string) =>
  picture?.startsWith('/') ? address + picture : picture ?? '';
export const withoutAddress = (picture: unknown) =>
  String(picture ?? '').replace(/^https?:\/\/[^/]+(\/\w+)?(?=\/pictures\/)/, '');
