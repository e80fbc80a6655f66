import { evalPresetCodes as evaluate, type Evaluated } from '@/workers/presets';

/** The same lists come again and again, and a text stays the same preset, or the same trouble. */
const known = new Map<string, Evaluated>();
const MOST_KNOWN = 1000;

function remember(code: string, result: Evaluated): void {
  if (!result.isUnread) known.set(code, result);
  if (known.size > MOST_KNOWN) known.delete(known.keys().next().value!);
}

/** One answer for each code, in their order; a record may lack its code. */
export async function evalPresetCodes(codes: readonly unknown[]): Promise<Evaluated[]> {
  const texts = codes.map((code) => (typeof code === 'string' ? code : ''));
  const results = texts.map((code) => known.get(code));
  const open = [...texts.keys()].filter((at) => !results[at]);
  const found = open.length ? await evaluate(open.map((at) => texts[at])) : [];
  open.forEach((at, i) => {
    results[at] = found[i];
    remember(texts[at], found[i]);
  });
  return results as Evaluated[];
}

export const evalPresetCode = async (code: string): Promise<Evaluated> => (await evalPresetCodes([code]))[0];
