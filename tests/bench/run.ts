import { readdirSync } from 'node:fs';
import { prepareScenarios } from '../browser';
import { print, type Report } from './report';

type Bench = { default: (report: Report) => Promise<void> };

const helpers = ['report.ts', 'run.ts'];

/** Runs the measures of this folder one after another, or only those that are named. */
export async function runBenches(names: string[]): Promise<void> {
  const end = await prepareScenarios();
  try {
    for (const file of readdirSync(import.meta.dirname).filter((name) => !helpers.includes(name))) {
      const name = file.replace('.ts', '');
      if (names.length && !names.includes(name)) continue;
      await ((await import(`./${name}.ts`)) as Bench).default(print);
    }
  } finally {
    await end();
  }
}
