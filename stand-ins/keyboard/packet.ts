export const COMMAND_REPORT = 6;
/** Report id, command, address, length, checksum and result stand before the data. */
const HEADER = 8;
export const SUCCESS = 0x55;
export const REFUSED = 0x0f;

export interface Request {
  command: number;
  address: number;
  length: number;
  payload: number[];
}

/** A piece of a firmware. Its address has four bytes, and it carries no checksum. */
export const FIRMWARE_DATA = 0xb5;

export function parseRequest(report: readonly number[]): Request {
  const [, command = 0, low = 0, high = 0, next = 0, top = 0, count = 0] = report;
  const payload = report.slice(HEADER);
  if (command !== FIRMWARE_DATA) return { command, address: low | high << 8, length: next, payload };
  return { command, address: (low | high << 8 | next << 16 | top << 24) >>> 0, length: count, payload };
}

function checksum(report: ArrayLike<number>): number {
  let sum = 0;
  for (let at = 1; at < report.length; at++) if (at < 5 || at >= HEADER) sum += report[at]!;
  return sum & 0xffff;
}

/** Why a real keyboard would not understand this request; empty when it would. */
export function findMistakes(report: readonly number[], writes: boolean, limit: number): string[] {
  const length = report[4] ?? 0;
  const wanted = HEADER + (writes ? length : 0);
  const mistakes: string[] = [];
  if (report.length !== wanted) mistakes.push(`${report.length} bytes long instead of ${wanted}`);
  if (HEADER + length > limit) mistakes.push(`asks for ${length} bytes where ${limit - HEADER} fit`);
  if (((report[5] ?? 0) | (report[6] ?? 0) << 8) !== checksum(report)) mistakes.push('wrong checksum');
  if (report[7]) mistakes.push('result byte is not 0');
  return mistakes;
}

/** The keyboard's answer repeats command, address and length, and always fills its report. */
export function buildAnswer(request: Request, result: number, data: ArrayLike<number>, size: number): Uint8Array {
  const answer = new Uint8Array(size);
  answer.set([COMMAND_REPORT, request.command, request.address & 0xff, request.address >> 8, request.length]);
  answer.set(Array.from(data).slice(0, size - HEADER), HEADER);
  const sum = checksum(answer);
  answer.set([sum & 0xff, sum >> 8, result], 5);
  return answer;
}
