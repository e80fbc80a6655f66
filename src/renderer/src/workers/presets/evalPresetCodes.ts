import type { PresetInfo } from '@/data/presets';

export type Evaluated =
  | { preset: PresetInfo; error?: undefined; isUnread?: undefined }
  /** `isUnread`: it was not the code that failed, and another try may go well. */
  | { preset?: undefined; error: string; isUnread?: boolean };

/** Steps, not time: a computer that sleeps stops the count as well. */
const STEP = 250;
const QUIET_STEPS = 4;
/** The reader itself loads, and no stranger's code has run. */
const START_STEPS = 40;

/**
 * Reads the code of presets, one after another and away from the page: it could run for ever. One that hangs costs a
 * second and stops none of the others.
 */
export async function evalPresetCodes(codes: string[]): Promise<Evaluated[]> {
  const results = codes.map((code): Evaluated | null => {
    if (!code.trim()) return { error: '代码为空' };
    return code.trim().startsWith('{') ? null : { error: '请粘贴以 { 开头的纯对象字面量' };
  });
  const open = codes.map((_, i) => i).filter((i) => !results[i]);
  while (open.length) {
    for (const answer of await readUntilSilence(open.map((i) => codes[i]))) {
      results[open.shift()!] = answer;
    }
  }
  return results as Evaluated[];
}

interface Reader {
  worker: Worker;
  isReady: boolean;
}

/** One that waits for the next list: a reader takes longer to start than to read a preset. */
let spare: Reader | null = null;

const openReader = (): Reader => ({
  worker: new Worker(new URL('./presetReader.worker.ts', import.meta.url), { type: 'module' }),
  isReady: false,
});

/** The answers as far as they came; the last one stands for the record that hung. */
function readUntilSilence(codes: string[]): Promise<Evaluated[]> {
  const reader = spare ?? openReader();
  const { worker } = reader;
  spare = null;
  const answers: Evaluated[] = [];
  return new Promise((resolve) => {
    let quiet = 0;
    const end = () => {
      clearInterval(watch);
      resolve(answers);
    };
    const fail = (reason: string) => {
      worker.terminate();
      answers.push({ error: `语法错误：${reason}`, isUnread: !reader.isReady });
      end();
    };
    const watch = setInterval(() => {
      if (++quiet > (reader.isReady ? QUIET_STEPS : START_STEPS)) fail('代码运行超时');
    }, STEP);
    worker.onerror = () => fail('代码无法运行');
    worker.onmessage = ({ data }: MessageEvent<PresetInfo | string>) => {
      quiet = 0;
      reader.isReady = true;
      if (data !== 'ready') answers.push(typeof data === 'string' ? { error: data } : { preset: data });
      if (answers.length < codes.length) return;
      if (spare) worker.terminate();
      else spare = reader;
      end();
    };
    for (const code of codes) worker.postMessage(code);
  });
}
