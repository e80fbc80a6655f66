import { shell, type WebContents } from 'electron';

const externalSchemes = ['http:', 'https:', 'mailto:'];

/** The page holds the bridge, so no other page may take its place, and it opens no window of its own. */
export function keepToPage(contents: WebContents): void {
  contents.setWindowOpenHandler(({ url }) => {
    openExternally(url);
    return { action: 'deny' };
  });
  contents.on('will-navigate', (event) => {
    if (withoutHash(event.url) !== withoutHash(contents.getURL())) event.preventDefault();
  });
}

function openExternally(address: string): void {
  if (!URL.canParse(address) || !externalSchemes.includes(new URL(address).protocol)) {
    console.warn('A link was refused:', address.split(':', 1)[0]);
    return;
  }
  shell.openExternal(address).catch((error) => console.error('A link could not be opened:', error));
}

const withoutHash = (address: string) => address.split('#', 1)[0];
