import { existsSync, mkdirSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';

/** Sources that change all the time are run as they are. */
const MOST_TRIES = 3;
const ownName = /^(?:build-[0-9a-f]+|unfinished-\d+)$/;
const users = (folder) => path.join(folder, 'users');

/**
 * The folder with a build of the present sources. Each build has a folder of its own, named by what it was made of, so
 * no file's date matters, and a program that still runs from an older one keeps its files.
 * @param {string} out
 * @param {() => string} fingerprint of the sources
 * @param {(folder: string) => Promise<void>} make
 */
export async function currentBuild(out, fingerprint, make) {
  const unfinished = path.join(out, `unfinished-${process.pid}`);
  for (let tries = 1;; tries++) {
    const sources = fingerprint();
    const folder = path.join(out, `build-${sources}`);
    if (existsSync(folder)) return folder;
    await make(unfinished);
    // Something was saved meanwhile, and nobody knows whether it is in there.
    if (fingerprint() !== sources) {
      if (tries < MOST_TRIES) continue;
      return unfinished;
    }
    try {
      renameSync(unfinished, folder);
    } catch (error) {
      // Another start was quicker.
      if (!existsSync(folder)) throw error;
    }
    return folder;
  }
}

/** Notes that this process runs from `folder`, and removes the builds beside it that nobody uses. */
export function useBuild(folder) {
  try {
    mkdirSync(users(folder), { recursive: true });
    writeFileSync(path.join(users(folder), String(process.pid)), '');
    const out = path.dirname(folder);
    const others = readdirSync(out).filter((name) => ownName.test(name) && name !== path.basename(folder));
    for (const name of others) {
      if (!isUsed(path.join(out, name))) rmSync(path.join(out, name), { recursive: true, force: true });
    }
  } catch {
    // Whoever may not write there leaves the tidying to the folder's owner.
  }
}

function isUsed(folder) {
  const maker = /unfinished-(\d+)$/.exec(folder)?.[1];
  const pids = existsSync(users(folder)) ? readdirSync(users(folder)) : [];
  return [...pids, ...(maker ? [maker] : [])].some((pid) => isAlive(Number(pid)));
}

function isAlive(pid) {
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return error.code === 'EPERM';
  }
}
