/*
 * Brings up the whole program in a plain Node process. `start` chooses the folders, prepares the
 * launch, gives the host its keyboards, opens the control server and the online service, and only
 * then calls `begin`, when everything a page depends on is there. What it opens on the way is
 * handed to `atEnd` for closing. The output has two forms: sentences for a person at a window, or
 * a single JSON object for a script. A failing online service is logged and left out, while other
 * failures end the process with code 1.
 */
import { Console } from 'node:console';
import { mkdtempSync, rmSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import type { HidFacility } from '../src/main/hid/facility';
import { nativeHid } from '../src/main/hid/nativeHid';
import { startHost } from '../src/main/host';
import { standardUsage, standardUsagePage, standardVendorId } from '../src/shared/protocol/identities';
import { adaptPages, atEnd, begin, desktop, isFirst, pageAddress, prepare, quit } from './electron/launch';
import { usersAutostartFolder, usersDataFolder } from './folders';
import { joinHid } from './joinedHid';
import { KeyboardRack, startControl } from './keyboard';
import { keepIn } from './keyboard/files';
import { onUsb } from './keyboard/usbPorts';
import { type KeyboardChoice, readOptions, type StartOptions, usage } from './options';
import { type OnlineService, startService } from './service';
import { withService } from './service/pageSettings';

/**
 * Only Linux is asked, for X11 or Wayland; other platforms count as having a display.
 */
const noDisplay = process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY;
const isHeadless = /--headless/.test(process.env.CHROMIUM_ARGS ?? '');

/** Runs the program without Electron: the real host, the real page, and virtual keyboards beside the real ones. */
async function start(options: StartOptions): Promise<void> {
  // A headless browser needs no display. If a window is wanted but cannot open, this is false
  // while `isWatched` stays true, and the person gets an address to open instead.
  const opensWindow = options.window && (!noDisplay || isHeadless);
  // Where nobody sees a window, the output has one reader: whoever waits for the addresses.
  const isWatched = options.window && !isHeadless;
  if (isWatched) keepTerminalCalm();
  else globalThis.console = new Console(process.stderr);
  const places = folders(options);
  await prepare({
    ...places,
    chromium: opensWindow ? chromium(options) : undefined,
    route: options.studio ? '/login' : undefined,
  });

  const rack = new KeyboardRack(keepIn(path.join(places.dataFolder, 'virtual-keyboards')));
  // With `usb` the virtual keyboards arrive through the native facility themselves, so it is not
  // joined in a second time.
  const real = options.virtualOnly || options.usb ? null : nativeHid();
  const virtual = options.usb ? onUsb(rack, nativeHid()) : rack.facility;
  startHost({ hid: real ? joinHid(real, virtual) : virtual });
  // Any other start ends here, before it plugs in keyboards or opens servers.
  if (!isFirst()) return;

  const usual = { productId: options.firmware ? 12913 : 12924, behindReceiver: false };
  // A given list wins, even an empty one. Otherwise one virtual keyboard steps in where no real
  // one is found.
  const keyboards = options.keyboards ?? (await hasKeyboard(real) ? [] : [usual]);
  // `map` plugs in every keyboard before the search begins. Searching with `some` would stop at
  // the first one in its bootloader and leave the rest unplugged.
  const isDead = keyboards.map((keyboard) => rack.plugIn(keyboard).firmware.flash.mode).includes('bootloader');
  const control = await startControl(rack, desktop);
  atEnd(() => control.close());
  // Must come before `begin`, because `openService` also adapts the pages that are then served.
  const service = options.service ? await openService(path.join(places.dataFolder, 'service'), options.firmware) : null;
  if (options.madeUpMedia) desktop.act({ screen: MADE_UP_SCREEN });
  await begin();
  if (!isWatched)
    return void print(JSON.stringify({
      page: pageAddress(),
      keyboards: control.url,
      token: control.token,
      service: service && { url: `http://127.0.0.1:${service.port}${service.path}`, token: service.token },
    }));
  if (keyboards.length)
    print(`${plugged(keyboards)} To press keys and see their light, open\n  ${control.pageAddress()}`);
  if (isDead && !options.firmware)
    print(
      'An upgrade was cut short, and its keyboard does not work until that is finished: add --firmware to this start.',
    );
  if (!opensWindow)
    print(
      `There is no display, so no window opens. Open the program in a Chromium browser on this machine:\n  ${pageAddress()}`,
    );
}

/** Everything else works without it. */
async function openService(folder: string, withFirmware: boolean): Promise<OnlineService | null> {
  try {
    const service = await startService(folder, { withFirmware });
    atEnd(() => service.close());
    adaptPages((html, file, host) => withService(html, file, host, service));
    return service;
  } catch (error) {
    console.error('There is no online service in this run:', error);
    return null;
  }
}

/** The addresses stay in sight: what needs no attention goes into the log file alone. */
function keepTerminalCalm(): void {
  // Warnings and errors are left alone and still reach the terminal.
  console.log = console.info = console.debug = () => {};
}

const print = (text: string) => process.stdout.write(`${text}\n`);

const plugged = ({ length }: KeyboardChoice[]) =>
  length === 1 ? 'A virtual keyboard is plugged in.' : `${length} virtual keyboards are plugged in.`;

function folders({ window, dataFolder }: StartOptions): { dataFolder: string; autostartFolder?: string } {
  // Only the run with a window and no folder of its own touches the user's usual data and
  // autostart folders.
  if (dataFolder) return { dataFolder: path.resolve(dataFolder) };
  if (window) return { dataFolder: usersDataFolder, autostartFolder: usersAutostartFolder };
  const temporary = mkdtempSync(path.join(os.tmpdir(), 'lumivane-'));
  // Exit listeners cannot wait for anything, so the removal has to be synchronous.
  process.on('exit', () => rmSync(temporary, { recursive: true, force: true }));
  return { dataFolder: temporary };
}

const MADE_UP_SCREEN = ['#ff2d55', '#ffb020', '#34e07a', '#32b8ff', '#a05cff'];
const MADE_UP_MEDIA = ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'];

function chromium({ madeUpMedia }: StartOptions) {
  const executable = process.env.CHROMIUM ?? 'chromium';
  // The filter drops the empty pieces that an unset variable or a double space leaves.
  const switches = (process.env.CHROMIUM_ARGS ?? '').split(' ').filter(Boolean);
  return { executable, switches: [...switches, ...(madeUpMedia ? MADE_UP_MEDIA : [])], headless: isHeadless };
}

async function hasKeyboard(real: HidFacility | null): Promise<boolean> {
  const vendors: number[] = Object.values(standardVendorId);
  // No facility and a failed listing both count as no keyboard, so a virtual one takes its place.
  const entries = await real?.list().catch(() => []) ?? [];
  return entries.some(({ vendorId, usagePage, usage: use }) =>
    vendors.includes(vendorId) && usagePage === standardUsagePage.STANDARD && use === standardUsage.STANDARD
  );
}

for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP'] as const) process.on(signal, quit);
// Started by a script, the program ends with it.
process.on('disconnect', quit);

// Stands at the end because `start` uses constants declared below it, such as `print` and
// `MADE_UP_SCREEN`, which must have their values by then.
try {
  if (process.argv.includes('--help')) {
    process.stdout.write(`${usage}\n`);
    process.exit();
  }
  await start(readOptions(process.argv.slice(2)));
} catch (error) {
  // Node's argument parser marks its errors with codes that begin like this; only those get the
  // usage text as well.
  const { message, code } = error as NodeJS.ErrnoException;
  process.stderr.write(
    `Lumivane could not start: ${message}\n${code?.startsWith('ERR_PARSE_ARGS') ? `${usage}\n` : ''}`,
  );
  process.exit(1);
}
