export const titleBar = {
  settings: 'Settings',
  minimize: 'Minimize',
  minimizeToTrayAction: 'Minimize to tray',
  maximize: 'Maximize',
  restore: 'Restore',
  close: 'Close',
  closeConfirmTitle: 'Close App',
  closeConfirmDesc: 'Minimize to tray or quit completely?',
  minimizeToTray: 'Minimize to tray',
  exitApp: 'Quit',
  accountMenu: 'Account menu',
};
