import path from 'node:path';
import { build, type Rolldown } from 'vite';
import type { PlugInOptions } from '../../stand-ins/keyboard/keyboard';
import { aliases } from '../../vite.common';

/** A script for a page without the host: it finds these keyboards behind `navigator.hid`, allowed before. */
export async function browserKeyboards(keyboards: PlugInOptions[]): Promise<string> {
  const entry = path.resolve(import.meta.dirname, '../../stand-ins/keyboard/browser.ts');
  const built = await build({
    configFile: false,
    logLevel: 'error',
    resolve: { alias: aliases },
    build: { write: false, minify: false, lib: { entry, name: 'virtualKeyboards', formats: ['iife'] } },
  });
  const [{ code }] = (built as Rolldown.RolldownOutput[])[0]!.output;
  return `${code}; virtualKeyboards.installKeyboards(${JSON.stringify(keyboards)}, { granted: true });`;
}
