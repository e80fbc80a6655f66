import { readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { root, runTool } from './processes.mjs';

const standIn = 'stand-ins/electron';

/**
 * Checks the host against what the stand-in offers. Electron's own module has to be out of the way for that, so a copy
 * of its types without the module is put into `folder`.
 */
export async function checkStandInTypes(folder) {
  const types = readFileSync(path.join(root, 'node_modules/electron/electron.d.ts'), 'utf8');
  const withoutModule = types.replace(/^declare module 'electron(\/\w+)?' \{[^]*?^\}/gm, '');
  if (withoutModule === types) throw new Error("The stand-in cannot be checked: Electron's types look different");
  const from = (file) => path.relative(folder, path.join(root, file));
  const write = (file, text) => writeFileSync(path.join(folder, file), text);
  write('electron.d.ts', withoutModule);
  write('offered.ts', `export * from '${from(standIn)}/index';\nexport * from '${from(standIn)}/page/index';\n`);
  write(
    'tsconfig.json',
    JSON.stringify({
      extends: from('tsconfig.json'),
      compilerOptions: {
        types: ['node', 'vite/client', './electron'],
        paths: { '@shared/*': [from('src/shared/*')], '@/*': [from('src/renderer/src/*')], electron: ['./offered.ts'] },
      },
      include: [from('src/main'), from('src/bridge'), './offered.ts', './electron.d.ts'],
      // Electron's own entry, which the stand-in replaces.
      exclude: [from('src/main/index.ts')],
    }),
  );
  return runTool('typescript/bin/tsc', ['-p', folder], { quiet: true });
}
