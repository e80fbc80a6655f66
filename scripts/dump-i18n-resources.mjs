import { readTrees } from './i18n/resources.mjs';

/** Prints the Chinese and the English texts as JSON. */
process.stdout.write(`${JSON.stringify(await readTrees())}\n`);
