import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import path from 'node:path';
import { build } from './build.mjs';
import { root, runTool } from './processes.mjs';
import { checkStandInTypes } from './standInTypes.mjs';

const quiet = { quiet: true };

/** The page and the host lack what only the other one has; the whole holds the tests and scripts too. */
const programs = { everything: '.', 'the host': 'src/main', 'the page': 'src/renderer' };

/** The build and then every test; types and lint rules beside them. The last line counts the tests. */
export async function runChecks(args, chromium) {
  const folder = mkdtempSync(path.join(root, 'node_modules/.test-'));
  const failed = [];
  const step = async (name, work) => {
    const isWell = await work.then((code) => !code, (error) => void process.stderr.write(`${error.message}\n`));
    if (!isWell) failed.push(name);
  };
  try {
    const beside = [
      ...Object.entries(programs).map(([name, place]) => step(`types of ${name}`, checkTypes(name, place))),
      step('types of the stand-in', checkStandInTypes(folder)),
      step('lint', runTool('eslint/bin/eslint.js', ['.'], quiet)),
    ];
    await step('build', build(folder));
    const results = path.join(folder, 'results.json');
    const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${results}`];
    const env = { CHROMIUM: chromium, LUMIVANE_OUT: folder };
    await step('tests', runTool('vitest/vitest.mjs', ['run', ...reporters, ...args], { env }));
    await Promise.all(beside);
    const { passed, failures } = count(results);
    if (failed.length) process.stdout.write(`Failed: ${failed.join(', ')}\n`);
    process.stdout.write(`${passed} passed, ${failures} failed\n`);
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
  return failed.length ? 1 : 0;
}

/** What was right the last time is only looked at again where something that it uses has changed. */
function checkTypes(name, place) {
  const known = path.join(root, `node_modules/.types/${name}.tsbuildinfo`);
  return runTool('typescript/bin/tsc', ['-p', place, '--incremental', '--tsBuildInfoFile', known], quiet);
}

function count(file) {
  try {
    const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(file, 'utf8'));
    return { passed: numPassedTests, failures: numFailedTests };
  } catch {
    return { passed: 0, failures: 0 };
  }
}
