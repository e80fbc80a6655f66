/**
 * English texts for the window's buttons, the question asked on closing and the account menu;
 * `closeConfirmDesc` names both ways out.
 */
export const titleBar = {
  settings: 'Settings',
  minimize: 'Minimize',
  minimizeToTrayAction: 'Minimize to tray',
  maximize: 'Maximize',
  restore: 'Restore',
  close: 'Close',
  closeConfirmTitle: 'Close App',
  closeConfirmDesc: 'Minimize to tray or quit completely?',
  drawingUnsaved: 'The drawing in the light studio is not saved: quitting loses it.',
  minimizeToTray: 'Minimize to tray',
  exitApp: 'Quit',
  accountMenu: 'Account menu',
};
