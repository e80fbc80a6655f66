import { readFileSync } from 'node:fs';
import path from 'node:path';
import type { HtmlTagDescriptor, Plugin } from 'vite';
import { FIRMWARE_CRC_ROWS } from './src/renderer/src/data/firmware.ts';

/** Hosts beside the page's own origin, each a list parted by blanks. A deployment sets them; by default there are none. */
export const more = (setting: string) => (process.env[setting] ? ` ${process.env[setting]}` : '');

/** Where the maker's online service is: also set by a deployment. Without them the service counts as away. */
const addresses: Record<string, string | undefined> = {
  'user-api': process.env.LUMIVANE_USER_API,
  'login-socket': process.env.LUMIVANE_LOGIN_SOCKET,
  'login-script': process.env.LUMIVANE_LOGIN_SCRIPT,
  'device-service': process.env.LUMIVANE_DEVICE_SERVICE,
};

// Otherwise real keyboards would be emptied, and then refuse the firmware that they are given.
if (addresses['device-service'] && FIRMWARE_CRC_ROWS.every((row, at) => row === at)) {
  throw new Error(
    "Before firmware is offered, the order of the bootloaders' checksum table must stand in data/firmware.ts",
  );
}

const origin = (address?: string) => (address ? ` ${new URL(address).origin}` : '');
export const serviceOrigins = ['user-api', 'login-socket', 'device-service'].map((name) => origin(addresses[name]))
  .join('');

export const serviceSettings: HtmlTagDescriptor[] = Object.entries(addresses).flatMap(([name, content]) =>
  content ? [{ tag: 'meta', attrs: { name, content }, injectTo: 'head' }] : []
);

const framePolicy = [
  "default-src 'none'",
  `script-src 'unsafe-inline'${origin(addresses['login-script'])}`,
  `frame-src${more('LUMIVANE_FRAME_HOSTS') || " 'none'"}`,
  "style-src 'unsafe-inline'",
].join('; ');

/**
 * The login script is not ours: it runs in a page of its own, which knows nothing and reaches nothing. It lies among the
 * built assets because their addresses hold no secret.
 */
export const signInFrame: Plugin = {
  name: 'sign-in-frame',
  generateBundle() {
    const page = readFileSync(path.resolve(import.meta.dirname, 'src/renderer/signInFrame.html'), 'utf8');
    this.emitFile({
      type: 'asset',
      fileName: 'assets/signInFrame.html',
      source: page.replace('%POLICY%', framePolicy),
    });
  },
};
