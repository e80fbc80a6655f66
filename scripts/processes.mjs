import { spawn } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import path from 'node:path';

export const root = path.resolve(import.meta.dirname, '..');

/** A problem that a person can solve: its text is all that they need to see. */
export class Trouble extends Error {}

/** Packages and builds lie in this folder. */
export function needToWrite() {
  try {
    accessSync(root, constants.W_OK);
  } catch {
    throw new Trouble(
      `${root} has to be prepared, and you may not write there. `
        + 'Copy it to a folder of your own, or let its owner start it once.',
    );
  }
}

const children = new Set();
process.on('exit', () => children.forEach((child) => child.kill()));
for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP']) process.on(signal, () => end(signal));

/** The shell between npm and this script passes no signals on: it just goes. */
const parent = process.ppid;
setInterval(() => {
  if (process.ppid !== parent) end('SIGTERM');
}, 500).unref();

const leave = () => process.exit(143);
let end = leave;

/**
 * Runs a program to its end. Quiet programs show what they said only when they fail.
 * @param {string} command
 * @param {string[]} args
 * @param {{ env?: Record<string, string | undefined>; quiet?: boolean }} [options]
 * @returns {Promise<number>} the exit code
 */
export function run(command, args, { env = {}, quiet = false } = {}) {
  const output = quiet ? 'pipe' : process.stderr;
  const child = spawn(command, args, { cwd: root, env: { ...process.env, ...env }, stdio: ['ignore', output, output] });
  children.add(child);
  /** @type {Buffer[]} */
  const said = [];
  for (const stream of [child.stdout, child.stderr]) stream?.on('data', (text) => said.push(text));
  return new Promise((resolve, reject) => {
    child.on('error', reject);
    child.on('close', (code) => {
      children.delete(child);
      if (code !== 0) process.stderr.write(Buffer.concat(said));
      resolve(code ?? 1);
    });
  });
}

/** Runs a Node.js program of the installed packages. */
export const runTool = (tool, args, options) =>
  run(process.execPath, [path.join(root, 'node_modules', tool), ...args], options);

/** A program that was asked to end and hangs is ended after this time. */
const END_WITHIN = 10_000;

/**
 * Hands the terminal to a program, passes signals on to it and ends as it ends.
 * @param {string[]} args
 * @param {Record<string, string | undefined>} env
 * @param {() => void} [again] starts the program anew when it asks for that as its last word
 */
export function become(args, env, again) {
  const stdio = /** @type {const} */ (['inherit', 'inherit', 'inherit', 'ipc']);
  const child = spawn(process.execPath, args, { env: { ...process.env, ...env }, stdio });
  end = (signal) => {
    child.kill(signal);
    setTimeout(() => child.kill('SIGKILL'), END_WITHIN).unref();
  };
  let restarts = false;
  child.on('message', (message) => {
    restarts = message === 'restart';
  });
  child.on('exit', (code, signal) => {
    if (restarts && again) {
      end = leave;
      return again();
    }
    if (signal) process.stderr.write(`The program was ended by ${signal}.\n`);
    process.exit(code ?? 1);
  });
}
