import { afterEach, expect, test, vi } from 'vitest';
import { refuseLatePresses } from './latePresses';

afterEach(() => {
  vi.unstubAllGlobals();
});

type Press = [at: number, x: number, hash: string, hashAtItsEnd?: string];
/** What floats over the page, by the end of its address. */
const overlays = { list: {}, question: {} };

test.each<[string, Press[], string]>([
  [
    'a double-click on a card that opens another page',
    [[0, 9, '#/hub'], [120, 10, '#/keyboard-driver/axis']],
    'yes no',
  ],
  ['a third press behind it', [[0, 9, '#/hub'], [300, 9, '#/settings'], [600, 9, '#/settings']], 'yes no no'],
  ['one whose page changes while it is down', [[0, 9, '#/hub'], [120, 9, '#/hub', '#/settings']], 'yes half'],
  ['one on a choice that closes its list', [[0, 9, '#/hub/list'], [120, 9, '#/hub']], 'yes no'],
  ['one on a button that opens a question there', [[0, 9, '#/hub'], [120, 9, '#/hub/question']], 'yes no'],
  ['one on a question', [[0, 9, '#/hub/question'], [120, 9, '#/hub/question']], 'yes yes'],
  ['one within a page', [[0, 9, '#/hub'], [120, 9, '#/hub']], 'yes yes'],
  ['a quick hand elsewhere', [[0, 9, '#/hub'], [120, 300, '#/settings']], 'yes yes'],
  ['a press some time later', [[0, 9, '#/hub'], [900, 9, '#/settings']], 'yes yes'],
])('%s', (_name, presses, expected) => {
  const page = new EventTarget();
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
  vi.stubGlobal('removeEventListener', page.removeEventListener.bind(page));
  const send = (type: string, timeStamp: number, clientX: number, hash: string) => {
    vi.stubGlobal('location', { hash });
    const event = new Event(type, { cancelable: true });
    const target = { closest: () => overlays[hash.split('/')[2] as keyof typeof overlays] ?? null };
    const about = { timeStamp, clientX, clientY: 0, detail: type === 'click' ? 1 : 0, target };
    for (const [name, value] of Object.entries(about)) Object.defineProperty(event, name, { value });
    return page.dispatchEvent(event);
  };
  vi.stubGlobal('location', { hash: '#/hub' });
  const end = refuseLatePresses();
  const heard = presses.map(([at, x, hash, hashAtItsEnd = hash]) => {
    const parts = [send('pointerdown', at, x, hash), send('click', at + 60, x, hashAtItsEnd)];
    return parts.every(Boolean) ? 'yes' : parts.some(Boolean) ? 'half' : 'no';
  });
  end();
  expect(heard.join(' ')).toBe(expected);
});
