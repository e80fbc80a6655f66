import path from 'node:path';
import { ESLint } from 'eslint';
import ts from 'typescript';
import { rulesOfTypes } from '../eslint.rules.js';

/**
 * Checks one side with its own tsconfig.json: the page and the host lack what only the other one has. The rules that need
 * types run on the same program, which costs little; ESLint alone would have to build it again.
 */
const root = path.resolve(import.meta.dirname, '..');
const [side] = process.argv.slice(2);
const host = {
  ...ts.sys,
  onUnRecoverableConfigFileDiagnostic: (fault) => {
    throw new Error(String(fault.messageText));
  },
};
// What was right the last time is only looked at again where something that it uses has changed.
const known = {
  incremental: true,
  tsBuildInfoFile: path.join(root, `node_modules/.types/${path.basename(side)}.tsbuildinfo`),
};
const { fileNames, options } = ts.getParsedCommandLineOfConfigFile(path.join(root, side, 'tsconfig.json'), known, host);
const builder = ts.createIncrementalProgram({ rootNames: fileNames, options });
const faults = [
  ...builder.getOptionsDiagnostics(),
  ...builder.getGlobalDiagnostics(),
  ...builder.getSyntacticDiagnostics(),
  ...builder.getSemanticDiagnostics(),
];
builder.emit();
if (faults.length) {
  process.stdout.write(ts.formatDiagnostics(faults, {
    getCanonicalFileName: (name) => name,
    getCurrentDirectory: () => root,
    getNewLine: () => '\n',
  }));
}
const eslint = new ESLint({ cwd: root, overrideConfigFile: true, overrideConfig: rulesOfTypes(builder.getProgram()) });
const results = await eslint.lintFiles(fileNames.filter((name) => !name.endsWith('.d.ts')));
process.stdout.write((await eslint.loadFormatter()).format(results));
process.exitCode = faults.length || results.some(({ errorCount }) => errorCount) ? 1 : 0;
