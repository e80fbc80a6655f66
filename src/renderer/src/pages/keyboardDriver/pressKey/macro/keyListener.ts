import { type HongMacroAction, isPlayable } from '@shared/keyboard';

export interface HeardKey extends Pick<HongMacroAction, 'key' | 'option'> {
  /** Milliseconds since the last one; nothing for the first. */
  after?: number;
}

/** Keys that browsers call otherwise. */
const browserNames: Readonly<Record<string, string>> = {
  ContextMenu: 'App',
  IntlBackslash: 'K45',
  IntlRo: 'K56',
  IntlYen: 'K14',
  NumpadComma: 'K107',
  NonConvert: 'K131',
  Convert: 'K132',
  KanaMode: 'K133',
  Lang1: 'K151',
  Lang2: 'K150',
};

const canBePlayed = (key: string) => isPlayable({ key, option: 'up', time: 0 });

/**
 * Takes every key of the page until the returned function is called: nothing else hears them, neither a field nor
 * the drawer that Escape would close. That function gives the releases of the keys that are still held: a macro without
 * them would never let these keys go.
 */
export function listenToKeys(hear: (key: HeardKey) => void): () => HeardKey[] {
  const held = new Set<string>();
  let last: number | undefined;

  const heard = (key: string, option: HeardKey['option'], at: number): HeardKey => {
    const after = last === undefined ? undefined : at - last;
    last = at;
    return { key, option, after };
  };
  const take = (event: KeyboardEvent) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    const { code, timeStamp } = event;
    const key = browserNames[code] ?? code;
    const isPress = event.type === 'keydown';
    // A held key repeats itself.
    if (!canBePlayed(key) || (isPress && held.has(key))) return;
    if (isPress) held.add(key);
    else held.delete(key);
    hear(heard(key, isPress ? 'down' : 'up', timeStamp));
  };
  const release = () => {
    const releases = [...held].map((key) => heard(key, 'up', performance.now()));
    held.clear();
    return releases;
  };
  // Another window hears the release.
  const letGo = () => release().forEach(hear);

  window.addEventListener('keydown', take, true);
  window.addEventListener('keyup', take, true);
  window.addEventListener('blur', letGo);
  return () => {
    window.removeEventListener('keydown', take, true);
    window.removeEventListener('keyup', take, true);
    window.removeEventListener('blur', letGo);
    return release();
  };
}
