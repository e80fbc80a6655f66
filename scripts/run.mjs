import { readFileSync } from 'node:fs';

/** Runs what package.json offers. An older Node.js must understand this file, because it tells what is missing. */
const description = JSON.parse(readFileSync(new URL('../package.json', import.meta.url), 'utf8'));
const needed = description.engines.node.replace('>=', '');
const [major, minor] = needed.split('.').map(Number);
const [ownMajor, ownMinor] = process.versions.node.split('.').map(Number);

if (ownMajor > major || (ownMajor === major && ownMinor >= minor)) import('./commands.mjs');
else {
  const found = process.versions.node;
  console.error(
    `Lumivane needs Node.js ${needed} or newer, and this is ${found}. A newer one is at https://nodejs.org.`,
  );
  process.exitCode = 1;
}
