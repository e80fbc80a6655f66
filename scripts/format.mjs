import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { createFromBuffer } from '@dprint/formatter';
import { getPath } from '@dprint/typescript';

/** "npm run format" writes every source as the house writes it; with `--check` it only names those that are not. */
const root = path.resolve(import.meta.dirname, '..');
const isCheck = process.argv.includes('--check');
const formatter = createFromBuffer(readFileSync(getPath()));
formatter.setConfig(
  { lineWidth: 120, indentWidth: 2, newLineKind: 'lf' },
  {
    quoteStyle: 'preferSingle',
    'jsx.quoteStyle': 'preferDouble',
    quoteProps: 'preserve',
    useBraces: 'maintain',
    'arrowFunction.useParentheses': 'force',
    singleBodyPosition: 'maintain',
    nextControlFlowPosition: 'sameLine',
    operatorPosition: 'nextLine',
    trailingCommas: 'onlyMultiLine',
    // What does not fit on a line is laid out one item a line; only alternatives of a type fill theirs.
    preferHanging: false,
    'unionAndIntersectionType.preferHanging': true,
    'jsx.bracketPosition': 'nextLine',
    'module.sortImportDeclarations': 'maintain',
    'module.sortExportDeclarations': 'maintain',
    'importDeclaration.sortNamedImports': 'maintain',
    'exportDeclaration.sortNamedExports': 'maintain',
  },
);

function sources() {
  const asked = [
    'ls-files',
    '--cached',
    '--others',
    '--exclude-standard',
    '--',
    '*.ts',
    '*.tsx',
    '*.mts',
    '*.mjs',
    '*.js',
  ];
  try {
    return execFileSync('git', asked, { cwd: root, encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] })
      .split('\n').filter(Boolean);
  } catch {
    // An unpacked archive has no history, and whoever runs its tests changes nothing.
    return [];
  }
}

const others = sources().filter((file) => {
  let text;
  try {
    text = readFileSync(path.join(root, file), 'utf8');
  } catch {
    return false;
  }
  const formatted = formatter.formatText({ filePath: file, fileText: text });
  if (formatted === text) return false;
  if (!isCheck) writeFileSync(path.join(root, file), formatted);
  return true;
});
if (isCheck && others.length) {
  process.stderr.write(`Not formatted ("npm run format" does it):\n${others.map((file) => `  ${file}\n`).join('')}`);
  process.exitCode = 1;
}
