/*
 * Checks what is made of a shortcut and how the file dialog is labelled, with the process posing
 * as Windows. Shortcuts come from the `links` map, and the mocked icon is the path it was asked
 * for, so the result shows which file was chosen. The same shortcut goes through both
 * `readShortcutEntry` and `pickEntry`, which must agree on the target but not on the icon.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { state } from '../state';
import { pickEntry, readShortcutEntry } from './entries';

const { links, dialog } = vi.hoisted(() => {
  // Has to run before the imports, because the module looks at the platform once, while loading.
  // The environment holds a single variable, so `%odd%` stays as it is.
  vi.stubGlobal('process', { ...process, platform: 'win32', env: { SystemRoot: 'C:\\Windows' } });
  return { links: new Map<string, Partial<Electron.ShortcutDetails>>(), dialog: { showOpenDialog: vi.fn() } };
});
vi.mock('electron', () => ({
  BrowserWindow: { getAllWindows: () => [] },
  dialog,
  shell: { readShortcutLink: (file: string) => links.get(file) },
}));
vi.mock('./icon', () => ({ tryGetIconDataUrl: async (file: string) => `icon of ${file}` }));
afterAll(() => vi.unstubAllGlobals());

// After the link come the expected target path and the file of the icon. With arguments the two
// part: the shortcut itself is to be started, but the icon is still that of `Update.exe`.
test.each<[string, Partial<Electron.ShortcutDetails>, string, string]>([
  ['a plain program', { target: 'C:\\a.exe', icon: '' }, 'C:\\a.exe', 'C:\\a.exe'],
  ['one that needs its arguments', { target: 'C:\\Update.exe', args: '--start b' }, '/menu/x.lnk', 'C:\\Update.exe'],
  [
    'one that its installer looks after',
    { target: 'C:\\Windows\\Installer\\{9016-1C}\\d.exe' },
    '/menu/x.lnk',
    'C:\\Windows\\Installer\\{9016-1C}\\d.exe',
  ],
  ['no target', { target: '' }, '/menu/x.lnk', '/menu/x.lnk'],
  [
    'an icon at a place with a variable',
    { target: 'C:\\c.exe', icon: '%SystemRoot%\\%odd%\\c.dll' },
    'C:\\c.exe',
    'C:\\Windows\\%odd%\\c.dll',
  ],
])('a shortcut to %s', async (_name, link, targetPath, icon) => {
  links.set('/menu/x.lnk', link);
  const entry = { id: '/menu/x.lnk', name: 'x', shortcutPath: '/menu/x.lnk', targetPath };
  expect(await readShortcutEntry('/menu/x.lnk')).toEqual({ ...entry, icon: `icon of ${icon}` });
  dialog.showOpenDialog.mockResolvedValue({ canceled: false, filePaths: ['/menu/x.lnk'] });
  // For a picked file the icon is asked of the file itself, so it is the same in every row.
  expect(await pickEntry()).toEqual({ ...entry, icon: 'icon of /menu/x.lnk' });
});

test('the file dialog speaks the language of its user', async () => {
  // The language is read at each call, so no reload is needed.
  state.trayLanguage = 'es-ES';
  dialog.showOpenDialog.mockResolvedValue({ canceled: true, filePaths: [] });
  await pickEntry();
  const [, { title, filters }] = dialog.showOpenDialog.mock.lastCall!;
  const names = filters.map(({ name }: Electron.FileFilter) => name);
  expect([title, ...names]).toEqual(['Seleccionar una app', 'Apps / Accesos directos', 'Todos los archivos']);
});
