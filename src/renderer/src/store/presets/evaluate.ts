import type { PresetInfo } from '@/data/presets';
import type { Evaluated } from './types';

/** Describes presets without running them on this thread; a text tells why a code gives none. */
export type ReadRecords = (codes: readonly string[]) => Promise<(PresetInfo | string)[]>;

let readRecords: ReadRecords = async (codes) => codes.map(() => '');
export const readPresetsWith = (reader: ReadRecords) => void (readRecords = reader);

function refusal(code: string): string | null {
  if (!code) return '代码为空';
  return code.startsWith('{') ? null : '请粘贴以 { 开头的纯对象字面量';
}

/** One answer for each code, in their order. */
export async function evalPresetCodes(texts: readonly unknown[]): Promise<Evaluated[]> {
  const codes = texts.map((text) => (typeof text === 'string' ? text.trim() : ''));
  const sound = codes.filter((code) => !refusal(code));
  const answers = sound.length ? await readRecords(sound) : [];
  return codes.map((code) => {
    const answer = refusal(code) ?? answers.shift()!;
    return typeof answer === 'string' ? { error: answer } : { preset: { ...answer, _sourceCode: code } };
  });
}

export const evalPresetCode = async (code: string): Promise<Evaluated> => (await evalPresetCodes([code]))[0];
