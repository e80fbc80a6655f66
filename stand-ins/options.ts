import { parseArgs } from 'node:util';
import { PRODUCTS } from './keyboard/products';

export interface KeyboardChoice {
  productId: number;
  behindReceiver: boolean;
}

export interface StartOptions {
  /** Null leaves the choice to the start: one, when no real keyboard is attached. */
  keyboards: KeyboardChoice[] | null;
  window: boolean;
  dataFolder: string | null;
  /** Whether the made-up online service runs too. */
  service: boolean;
  /** Whether it offers made-up firmware. Real keyboards are then out of reach, whatever else is said. */
  firmware: boolean;
  /** Keeps real keyboards out of reach, for tests. */
  virtualOnly: boolean;
  /** The virtual keyboards are plugged into this computer's own USB ports, and no other keyboard is reached. */
  usb: boolean;
  /** The window captures what Chromium makes up, where there is nothing real to capture. */
  madeUpMedia: boolean;
  /** Opens at the way into the light studio, which no button shows yet. */
  studio: boolean;
}

const RECEIVER = 49271;

export const usage = `Options of "npm start --":
  --keyboard ID     plugs in a virtual keyboard (${Object.keys(PRODUCTS).join(', ')}); can be repeated.
                    ${RECEIVER}:ID puts it behind a receiver, "none" plugs in nothing
  --studio          opens the window at the light studio: a click on the code there leads on
  --no-window       opens no window and prints where the page is
  --data DIR        keeps the program's data in this folder
  --no-service      starts no online service
  --firmware        offers new firmware to virtual keyboards, and leaves real ones alone
  --made-up-media   gives the window a made-up screen with sound, and a made-up camera
  --virtual-only    leaves real keyboards alone
  --usb             plugs the virtual keyboards into the kernel's USB ports, in the machine of "npm run usb"`;

export function readOptions(args: string[]): StartOptions {
  const { values } = parseArgs({
    args,
    options: {
      keyboard: { type: 'string', multiple: true },
      studio: { type: 'boolean' },
      'no-window': { type: 'boolean' },
      data: { type: 'string' },
      'no-service': { type: 'boolean' },
      firmware: { type: 'boolean' },
      'made-up-media': { type: 'boolean' },
      'virtual-only': { type: 'boolean' },
      usb: { type: 'boolean' },
    },
  });
  const { firmware = false } = values;
  return {
    keyboards: values.keyboard?.filter((id) => id !== 'none').map(readKeyboard) ?? null,
    window: !values['no-window'],
    dataFolder: values.data ?? null,
    service: firmware || !values['no-service'],
    firmware,
    virtualOnly: firmware || !!values['virtual-only'],
    usb: values.usb ?? false,
    madeUpMedia: values['made-up-media'] ?? false,
    studio: values.studio ?? false,
  };
}

function readKeyboard(text: string): KeyboardChoice {
  const [, receiver, id] = /^(?:(\d+):)?(\d+)$/.exec(text) ?? [];
  if (!id || (receiver && Number(receiver) !== RECEIVER)) throw new Error(`"${text}" is no keyboard`);
  return { productId: Number(id), behindReceiver: receiver !== undefined };
}
