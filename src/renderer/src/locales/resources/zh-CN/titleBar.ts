import type { Resources } from '../shape';

export const titleBar: Resources['titleBar'] = {
  settings: '设置',
  minimize: '最小化',
  minimizeToTrayAction: '最小化到托盘',
  maximize: '最大化',
  restore: '还原',
  close: '关闭',
  closeConfirmTitle: '关闭应用',
  closeConfirmDesc: '要最小化到托盘，还是完全退出？',
  drawingUnsaved: '灯光工坊中的作品尚未保存，退出后将会丢失。',
  workUnsaved: '“{{name}}”中有尚未保存的更改，退出后将会丢失。',
  firmwareUnfinished: '键盘正在升级固件，退出后须完成升级才能继续使用。',
  minimizeToTray: '最小化到托盘',
  exitApp: '退出',
  accountMenu: '账号菜单',
};
