/*
 * Runs the static checks and a build at the same time, then the tests against that build, and sums
 * up what failed. Steps don't stop one another: `step` collects the names of those that fail, and
 * these names alone decide the exit code. The counts in the last line come from the report that
 * Vitest writes beside the build.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import path from 'node:path';
import { build } from './build.mjs';
import { canOpenVirtualDesktop } from './machine.mjs';
import { needToWrite, root, run, runTool } from './processes.mjs';
import { checkStandInTypes } from './standInTypes.mjs';

const quiet = { quiet: true };
/**
 * Lies outside the temporary folder, so the compiler can reuse what it learned in the run before.
 */
const known = path.join(root, 'node_modules/.types/all.tsbuildinfo');

/** Types, lint rules and the build side by side, then every test. The last line counts the tests. */
export async function runChecks(args, chromium) {
  needToWrite();
  // Inside the repository the build finds `node_modules` above itself and needs no link to it.
  const folder = mkdtempSync(path.join(root, 'node_modules/.test-'));
  // An exit handler can't wait for anything, hence the synchronous removal.
  process.on('exit', () => rmSync(folder, { recursive: true, force: true }));
  const failed = [];
  const step = async (name, work) => {
    // Tools resolve to an exit code and `build` to nothing, so 0 and undefined both count as well.
    // A rejection prints its message and becomes undefined before the negation can see it, which
    // marks the step as failed.
    const isWell = await work.then((code) => !code, (error) => void process.stderr.write(`${error.message}\n`));
    if (!isWell) failed.push(name);
  };
  await Promise.all([
    step('types', runTool('typescript/bin/tsc', ['-p', '.', '--incremental', '--tsBuildInfoFile', known], quiet)),
    ...['src/main', 'src/renderer'].map((side) =>
      step(`types of ${side}`, run(process.execPath, ['scripts/types.mjs', side], quiet))
    ),
    step('types of the stand-in', checkStandInTypes(folder)),
    step('format', run(process.execPath, ['scripts/format.mjs', '--check'], quiet)),
    step('lint', runTool('eslint/bin/eslint.js', ['.'], quiet)),
    step('build', build(folder)),
  ]);
  const results = path.join(folder, 'results.json');
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${results}`];
  const env = { CHROMIUM: chromium, LUMIVANE_OUT: folder };
  // Has to wait for the steps above, because the tests get the finished build through
  // `LUMIVANE_OUT`.
  await step('tests', runTool('vitest/vitest.mjs', ['run', ...reporters, ...args], { env }));
  const { passed, failures, unsteady } = count(results);
  if (!canOpenVirtualDesktop())
    process.stdout.write('Skipped: the window on a real desktop, which needs xvfb, openbox and xdotool\n');
  for (const { fullName, failureMessages } of unsteady) {
    const reasons = failureMessages.join('\n').replaceAll('STACK_TRACE_ERROR', 'It took too long');
    process.stdout.write(`Needed its second try: ${fullName}\n${reasons}\n`);
  }
  if (failed.length) process.stdout.write(`Failed: ${failed.join(', ')}\n`);
  process.stdout.write(`${passed} passed, ${failures} failed\n`);
  return failed.length ? 1 : 0;
}

/** What a run of the tests has left in this file. */
export function count(file) {
  // A report that is missing or broken, as after a crash of the test run, gives zeros and `isWell:
  // false` instead of an error.
  try {
    const { numPassedTests, numFailedTests, success, testResults } = JSON.parse(readFileSync(file, 'utf8'));
    const tests = testResults.flatMap(({ assertionResults }) => assertionResults);
    // A test that passed and still has failure messages failed first and passed when it was
    // repeated.
    const unsteady = tests.filter(({ status, failureMessages }) => status === 'passed' && failureMessages.length);
    return { passed: numPassedTests, failures: numFailedTests, isWell: success, unsteady };
  } catch {
    return { passed: 0, failures: 0, isWell: false, unsteady: [] };
  }
}
