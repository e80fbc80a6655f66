import type { Resources } from '../shape';

export const update: Resources['update'] = {
  downloadFailed: '下载失败',
  unavailable: '无法更新',
  envUnsupported: '当前环境不支持自动更新',
  checkFailed: '检查更新失败',
  readyTitle: '更新已就绪',
  readyTitleWithVersion: '更新已就绪 (v{{version}})',
  readyDescription: '版本 {{version}} 已下载。重启应用即可完成安装。',
  restartNow: '立即重启',
  later: '稍后',
  downloadingTitle: '正在下载更新…',
  downloadingWithProgress: '正在下载… ({{progress}}%)',
  versionLabel: '版本 {{version}}',
  availableTitle: '有新版本可用',
  availableWithVersion: '有新版本可用 (v{{version}})',
  downloadUpdate: '下载更新',
  dismiss: '忽略',
  checking: '正在检查…',
  checkForUpdates: '检查更新',
};
