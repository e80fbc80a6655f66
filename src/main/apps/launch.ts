import { shell } from 'electron';
import type { Outcome } from '@shared/channels';
import { messageOf } from '@shared/messageOf';
import { isProgram, startProgram } from './program';

const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';

const failed = (error: unknown): Outcome => ({ success: false, error: messageOf(error) });

/** Opens a web address in the browser; whatever names no web scheme is taken for a bare host. */
export async function launchUrl(url: unknown): Promise<Outcome> {
  if (!isText(url)) return failed('invalid url');
  try {
    await shell.openExternal(/^https?:\/\//i.test(url) ? url : `https://${url}`);
    return { success: true };
  } catch (error) {
    console.error('[apps-service] launch-url failed:', error);
    return failed(error);
  }
}

/** Opens a file as a double-click would. */
export async function launchPath(targetPath: unknown): Promise<Outcome> {
  if (!isText(targetPath)) return failed('invalid path');
  try {
    if (await isProgram(targetPath)) await startProgram(targetPath);
    else {
      const error = await shell.openPath(targetPath);
      if (error) throw new Error(error);
    }
    return { success: true };
  } catch (error) {
    console.error('[apps-service] launch-path failed:', error);
    return failed(error);
  }
}
