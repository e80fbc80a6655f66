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

/** Whoever has no mouse ends the recording by it: every other key is recorded. */
const END_KEY = 'Escape';
const HELD_FOR = 2000;

const isModifier = (key: string) => /^(Control|Shift|Alt|Meta)/.test(key);
/** A question may come up over the recording: whether the window shall close. Its answer is no part of a macro. */
const isAnswer = ({ target }: Event) => !!(target as Element).closest?.('[role=alertdialog]');
const canBePlayed = (key: string) => isPlayable({ key, option: 'up', time: 0 });

function take(event: KeyboardEvent) {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** The key that ended the recording is still down: it shall not close the drawer too. */
function takeUntilReleased(code: string) {
  const swallow = (event: KeyboardEvent) => {
    if (event.code !== code) return;
    if (!event.repeat) stop();
    if (event.repeat || event.type === 'keyup') take(event);
  };
  const stop = () => {
    window.removeEventListener('keydown', swallow, true);
    window.removeEventListener('keyup', swallow, true);
  };
  window.addEventListener('keydown', swallow, true);
  window.addEventListener('keyup', swallow, true);
}

/**
 * Takes every key of the page until the returned function is called: nothing else hears them, neither a field nor
 * the drawer that Escape would close. That function gives the releases of the keys that are still held: a macro without
 * them would never let these keys go. `onEnd` is told when Escape alone was held for long; its press was heard.
 */
export function listenToKeys(hear: (key: HeardKey) => void, onEnd: () => void): () => HeardKey[] {
  const held = new Set<string>();
  let last: number | undefined;
  let ending: ReturnType<typeof setTimeout> | undefined;

  const heard = (key: string, option: HeardKey['option'], at: number): HeardKey => {
    const after = last === undefined ? undefined : at - last;
    last = at;
    return { key, option, after };
  };
  const letGo = (keys: readonly string[], at: number) =>
    keys.filter((key) => held.delete(key)).map((key) => heard(key, 'up', at));
  /** A Mac tells no release while Command is held: then the key's next press does, or the release of Command. */
  const untold = (key: string, { type, metaKey }: KeyboardEvent) => {
    if (type === 'keydown') return metaKey ? [key] : [];
    return key.startsWith('Meta') ? [...held].filter((other) => !isModifier(other)) : [];
  };
  const end = () => {
    held.delete(END_KEY);
    takeUntilReleased(END_KEY);
    onEnd();
  };
  const listen = (event: KeyboardEvent) => {
    if (isAnswer(event)) return;
    take(event);
    const { code, timeStamp, repeat } = event;
    const key = browserNames[code] ?? code;
    const isPress = event.type === 'keydown';
    if (!canBePlayed(key) || repeat) return;
    letGo(untold(key, event), timeStamp).forEach(hear);
    // Windows only tells that it was released.
    if (key === 'PrintScreen' && !isPress && !held.has(key)) {
      held.add(key);
      hear(heard(key, 'down', timeStamp));
    }
    // One that was held before, as the one that pressed the button, is no part of this.
    if (isPress === held.has(key)) return;
    clearTimeout(ending);
    if (isPress) held.add(key);
    else held.delete(key);
    if (isPress && key === END_KEY) ending = setTimeout(end, HELD_FOR);
    hear(heard(key, isPress ? 'down' : 'up', timeStamp));
  };
  const release = () => {
    clearTimeout(ending);
    return letGo([...held], performance.now());
  };
  // Another window hears the release, or a question.
  const leave = () => release().forEach(hear);
  const move = (event: FocusEvent) => isAnswer(event) && leave();

  window.addEventListener('keydown', listen, true);
  window.addEventListener('keyup', listen, true);
  window.addEventListener('blur', leave);
  window.addEventListener('focusin', move);
  return () => {
    window.removeEventListener('keydown', listen, true);
    window.removeEventListener('keyup', listen, true);
    window.removeEventListener('blur', leave);
    window.removeEventListener('focusin', move);
    return release();
  };
}
