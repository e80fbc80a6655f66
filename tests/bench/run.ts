/*
 * Finds the measures by their file names and runs the chosen ones in turn, so that no two compete
 * for the machine. Each gets the same print function to report to.
 */
import { readdirSync } from 'node:fs';
import { prepareScenarios } from '../browser';
import { print, type Report } from './report';

type Bench = { default: (report: Report) => Promise<void> };

const helpers = ['ownWindow', 'report', 'run'];
const benches = readdirSync(import.meta.dirname)
  .map((file) => file.replace('.ts', ''))
  .filter((name) => !helpers.includes(name));

/** Runs the measures of this folder one after another, or only those that are named. */
export async function runBenches(names: string[]): Promise<void> {
  // Checked before anything is prepared: one wrong name stops the whole run.
  const unknown = names.filter((name) => !benches.includes(name));
  if (unknown.length) {
    process.stderr.write(`There is no measure "${unknown.join('", "')}". Choose from: ${benches.join(', ')}\n`);
    process.exitCode = 1;
    return;
  }
  const end = await prepareScenarios();
  try {
    // The folder sets the order, and a name given twice runs once.
    for (const name of benches) {
      if (names.length && !names.includes(name)) continue;
      await ((await import(`./${name}.ts`)) as Bench).default(print);
    }
  } finally {
    await end();
  }
}
