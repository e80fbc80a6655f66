/*
 * Carries out the command named first on the command line. `carryOut` installs the packages before
 * the command's own function runs, and turns whatever that throws into a message and exit code 1.
 * The functions share `args` and `out`, which are settled when the module loads.
 */
import path from 'node:path';
import { build, buildIfChanged } from './build.mjs';
import { useBuild } from './builds.mjs';
import { runChecks } from './check.mjs';
import { openInElectron } from './desktop.mjs';
import { installForTests, prepareMachine } from './machine.mjs';
import { madeFor, packageApplication } from './package.mjs';
import { installPackages } from './packages.mjs';
import { become, root, Trouble } from './processes.mjs';
import { runOnUsb } from './usb.mjs';

/** Everything that package.json offers. Runs before any package is installed, so it uses Node.js alone. */
const commands = { start, desktop: openInElectron, test, build: buildOnly, package: packageOnly, bench, usb };

const [command, ...args] = process.argv.slice(2);
/**
 * `--out` goes before the environment, and that before `dist`. Taking the option out here, before
 * any command runs, keeps it from being handed on with the remaining `args`.
 */
const out = path.resolve(takeOption('--out') ?? process.env.LUMIVANE_OUT ?? path.join(root, 'dist'));

async function start() {
  // On Linux a window also needs a display, so without `DISPLAY` and `WAYLAND_DISPLAY` no browser
  // is asked for.
  const needsWindow = !args.includes('--no-window')
    && (process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
  const chromium = await prepareMachine({ browser: !!needsWindow });
  const folder = await buildIfChanged(out);
  // Noted before the program starts, so that another start doesn't tidy this build away.
  useBuild(folder);
  const env = { CHROMIUM: chromium ?? undefined, LUMIVANE_RESTARTS: 'yes' };
  // The callback goes through the whole start again, so it takes a new fingerprint and builds if
  // the sources have changed.
  become(['--enable-source-maps', path.join(folder, 'host/main.js'), ...args], env, () => carryOut(start));
}

async function test() {
  const chromium = await prepareMachine({ browser: true });
  await installForTests();
  process.exitCode = await runChecks(args, chromium);
}

async function buildOnly() {
  await build(out);
}

async function packageOnly() {
  const folder = path.join(out, 'package');
  await packageApplication(folder);
  process.stdout.write(`The application for Electron on ${madeFor} is in ${folder}\n`);
}

async function bench() {
  const chromium = await prepareMachine({ browser: true });
  await build(out);
  become([path.join(root, 'scripts/bench.mjs'), ...args], { CHROMIUM: chromium, LUMIVANE_OUT: out });
}

async function usb() {
  const chromium = await prepareMachine({ browser: true });
  process.exitCode = await runOnUsb(args, chromium);
}

/**
 * Changes `args` in place: of `--out x --no-window` it returns `x` and leaves `--no-window`. A
 * name with no value after it is removed too and gives undefined, so the caller's next choice
 * applies.
 */
function takeOption(name) {
  const at = args.indexOf(name);
  return at < 0 ? undefined : args.splice(at, 2)[1];
}

async function carryOut(work) {
  try {
    // Checked first, so a mistyped command installs nothing.
    if (!work) throw new Trouble(`Say one of: ${Object.keys(commands).join(', ')}`);
    await installPackages();
    await work();
  } catch (error) {
    process.stderr.write(`${error instanceof Trouble ? error.message : error.stack}\n`);
    process.exitCode = 1;
  }
}

await carryOut(commands[command]);
