import path from 'node:path';
import { BrowserWindow, dialog, shell } from 'electron';
import type { AppEntry } from '@shared/channels';
import { state } from '../state';
import { tryGetIconDataUrl } from './icon';

const onWindows = process.platform === 'win32';
const nameOf = (file: string) => path.basename(file, path.extname(file));

/**
 * The bare target of a shortcut with arguments is another program, often none at all; that of a program which its
 * installer looks after is an icon. The system follows both whole.
 */
const isFollowedWhole = ({ target, args }: Electron.ShortcutDetails) => !!args || /\\Installer\\\{/i.test(target);

/** What a shortcut of the Start menu starts; null when it cannot be read. */
export async function readShortcutEntry(shortcutPath: string): Promise<AppEntry | null> {
  try {
    const shortcut = shell.readShortcutLink(shortcutPath);
    const target = shortcut.target.trim() || shortcutPath;
    const icon = await tryGetIconDataUrl(withVariables(shortcut.icon ?? '') || target);
    const targetPath = isFollowedWhole(shortcut) ? shortcutPath : target;
    return { id: shortcutPath, name: nameOf(shortcutPath), shortcutPath, targetPath, icon };
  } catch (error) {
    console.warn('[apps-service] readShortcutLink failed:', shortcutPath, error);
    return null;
  }
}

const DIALOG_TEXTS = {
  'zh-CN': { title: '选择应用', programs: '应用 / 快捷方式', allFiles: '所有文件' },
  'en-US': { title: 'Select an app', programs: 'Apps / Shortcuts', allFiles: 'All files' },
  'es-ES': { title: 'Seleccionar una app', programs: 'Apps / Accesos directos', allFiles: 'Todos los archivos' },
};

/** Asks the user for a program, a shortcut or any other file; null when cancelled. */
export async function pickEntry(): Promise<AppEntry | null> {
  const texts = DIALOG_TEXTS[state.trayLanguage];
  const allFiles = { name: texts.allFiles, extensions: ['*'] };
  const programs = { name: texts.programs, extensions: ['exe', 'lnk', 'bat', 'cmd'] };
  const { canceled, filePaths: [file] } = await dialog.showOpenDialog(BrowserWindow.getAllWindows()[0], {
    title: texts.title,
    properties: ['openFile'],
    filters: onWindows ? [programs, allFiles] : [allFiles],
  });
  if (canceled || !file) return null;
  const icon = await tryGetIconDataUrl(file);
  return { id: file, name: nameOf(file), shortcutPath: file, targetPath: targetOf(file), icon };
}

/** Shortcuts name places as "%SystemRoot%\system32", which only the system's own shell understands. */
const withVariables = (file: string) => file.replace(/%([^%]+)%/g, (all, name: string) => process.env[name] ?? all);

function targetOf(file: string): string {
  if (!onWindows || path.extname(file).toLowerCase() !== '.lnk') return file;
  try {
    const shortcut = shell.readShortcutLink(file);
    return isFollowedWhole(shortcut) ? file : shortcut.target || file;
  } catch {
    return file;
  }
}
