import { constants } from 'node:fs';
import { access, copyFile } from 'node:fs/promises';
import path from 'node:path';
import { app, dialog, shell } from 'electron';
import { handle } from './channels';
import { presetGuide } from './paths';
import { setTrayLanguage } from './tray/tray';

export function setupSettingsHandlers(): void {
  handle('settings:set-auto-launch', (enabled) => {
    try {
      setAutoLaunch(enabled);
      return { success: true };
    } catch (error) {
      console.error('设置开机自启失败:', error);
      throw error;
    }
  });
  handle('settings:get-auto-launch', () => {
    try {
      return app.getLoginItemSettings().openAtLogin;
    } catch (error) {
      console.error('获取开机自启状态失败:', error);
      return false;
    }
  });
  handle('settings:set-language', (language) => {
    setTrayLanguage(language);
    return { success: true };
  });
  handle('docs:open-canvas2d-guide', saveGuide);
}

/** Where a system has no login items, Electron ignores the call without a word. */
function setAutoLaunch(enabled: boolean): void {
  app.setLoginItemSettings({ openAtLogin: enabled });
  if (app.getLoginItemSettings().openAtLogin !== enabled) throw new Error('The system did not take the login item');
}

async function saveGuide() {
  const guide = presetGuide();
  await access(guide, constants.R_OK);
  const { canceled, filePath } = await dialog.showSaveDialog({
    title: '保存 AI 预设生成指南',
    defaultPath: path.basename(guide),
    filters: [{ name: 'Markdown', extensions: ['md'] }],
  });
  if (canceled || !filePath) return { success: false };
  await copyFile(guide, filePath);
  shell.showItemInFolder(filePath);
  return { success: true };
}
