import { randomUUID } from 'node:crypto';
import type { Chromium } from './chromium';

/** The person before the window chooses in Chromium's own dialogs, and its protocol tells what. Null is nothing. */

interface Evaluated {
  result: { objectId?: string };
}

/** An input outside the document could be forgotten while its dialog is open. */
const askForFile = (accept: string) => `new Promise((choose) => {
  const options = { type: 'file', hidden: true, accept: ${JSON.stringify(accept)} };
  const input = Object.assign(document.createElement('input'), options);
  const end = () => { input.remove(); choose(input.files[0] ?? null); };
  input.addEventListener('change', end);
  input.addEventListener('cancel', end);
  document.documentElement.append(input);
  input.click();
})`;

export async function chooseFile(chromium: Chromium, sessionId: string, accept: string): Promise<string | null> {
  const ask = { expression: askForFile(accept), userGesture: true, awaitPromise: true };
  const { result: { objectId } } = await chromium.send<Evaluated>('Runtime.evaluate', ask, sessionId);
  if (!objectId) return null;
  return (await chromium.send<{ path: string }>('DOM.getFileInfo', { objectId }, sessionId)).path;
}

interface Download {
  guid: string;
  url: string;
  state: 'inProgress' | 'completed' | 'canceled';
  filePath?: string;
}

/** No dialog names a place alone, so a tiny file is downloaded to it, and whoever asked writes over it. */
export async function choosePlace(chromium: Chromium, sessionId: string, name: string): Promise<string | null> {
  await chromium.send('Browser.setDownloadBehavior', { behavior: 'default', eventsEnabled: true });
  const url = `data:application/octet-stream,${randomUUID()}`;
  const place = new Promise<string | null>((resolve) => {
    let own = '';
    const began = (download: Download) => {
      if (download.url === url) own = download.guid;
    };
    const moved = ({ guid, state, filePath }: Download) => {
      if (guid === own && state !== 'inProgress') end(state === 'completed' && filePath ? filePath : null);
    };
    const gone = () => end(null);
    const end = (chosen: string | null) => {
      chromium.off('Browser.downloadWillBegin', began).off('Browser.downloadProgress', moved).off('gone', gone);
      resolve(chosen);
    };
    chromium.on('Browser.downloadWillBegin', began).on('Browser.downloadProgress', moved).on('gone', gone);
  });
  const link = JSON.stringify({ href: url, download: name });
  const expression = `Object.assign(document.createElement('a'), ${link}).click()`;
  await chromium.send('Runtime.evaluate', { expression, userGesture: true }, sessionId);
  return place;
}
