import path from 'node:path';
import { runnerImport } from 'vite';

export const root = path.resolve(import.meta.dirname, '../..');
export const resources = path.join(root, 'src/renderer/src/locales/resources');

/**
 * The Chinese and the English texts as the program has them.
 * @returns {Promise<{ zh: import('./trees.mjs').Tree; en: import('./trees.mjs').Tree }>}
 */
export async function readTrees() {
  const load = async (language) => {
    const { module } = await runnerImport(path.join(resources, language, 'index.ts'), {
      root,
      configFile: false,
      logLevel: 'error',
    });
    return Object.values(module)[0];
  };
  return { zh: await load('zh-CN'), en: await load('en-US') };
}
