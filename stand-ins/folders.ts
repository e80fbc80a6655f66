/*
 * Works out once, at import, where the program's data lives for the current user. Platforms
 * missing from the table fall back to the configuration folder, and Linux alone gets an autostart
 * folder.
 */
import os from 'node:os';
import path from 'node:path';

const home = os.homedir();
const configFolder = process.env.XDG_CONFIG_HOME || path.join(home, '.config');

/** Where each system keeps what programs store for their user. */
const applicationData: Partial<Record<NodeJS.Platform, string>> = {
  darwin: path.join(home, 'Library/Application Support'),
  win32: process.env.APPDATA || path.join(home, 'AppData/Roaming'),
};

export const usersDataFolder = path.join(applicationData[process.platform] ?? configFolder, 'lumivane');
export const usersAutostartFolder = process.platform === 'linux' ? path.join(configFolder, 'autostart') : undefined;
