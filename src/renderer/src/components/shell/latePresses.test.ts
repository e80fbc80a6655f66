/*
 * Drives refuseLatePresses with made-up presses on a bare EventTarget, with no DOM. Each row lists
 * presses and the verdict on each: "yes" if its pointerdown, mousedown and click all pass, "no" if
 * all are refused, "half" if only some are. The presses of a row run in order through one set of
 * listeners, because the verdict on a later press depends on what the first one left behind.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { refuseLatePresses } from './latePresses';

afterEach(() => {
  vi.unstubAllGlobals();
});

/** `under`: a page or float, and what the button there reads, or says to those who listen. Both may be others when the press ends. */
type Press = [at: number, x: number, under: string, underAtItsEnd?: string];

test.each<[string, Press[], string]>([
  ['a double-click on a card that opens another page', [[0, 9, 'hub/Open'], [120, 10, 'lighting/']], 'yes no'],
  ['a third press behind it', [[0, 9, 'hub/Open'], [300, 9, 'lighting/'], [600, 9, 'lighting/']], 'yes no no'],
  ['one whose page changes while it is down', [[0, 9, 'hub/Open'], [120, 9, 'hub/Open', 'lighting/']], 'yes half'],
  ['one on a button that another one replaces', [[0, 9, 'switches/Begin'], [120, 9, 'switches/End']], 'yes half'],
  [
    'one on what has opened a list',
    [[0, 9, 'editor/ariaExpanded=false'], [120, 9, 'editor/ariaExpanded=true']],
    'yes half',
  ],
  [
    'one on a bin that the next row has moved up to',
    [[0, 9, 'a/ariaLabel=Bin 1'], [120, 9, 'a/ariaLabel=Bin 2']],
    'yes half',
  ],
  ['one on a button that stays', [[0, 9, 'question/Next'], [120, 9, 'question/Next']], 'yes yes'],
  ['a quick hand elsewhere', [[0, 9, 'hub/Open'], [120, 300, 'lighting/Wave']], 'yes yes'],
  ['a press some time later', [[0, 9, 'switches/Begin'], [900, 9, 'question/End']], 'yes yes'],
])('%s', (_name, presses, expected) => {
  // This has to stand in for the window before refuseLatePresses runs, which adds its listeners
  // through the global function.
  const page = new EventTarget();
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
  const layers = new Map<string, object>();
  const send = (type: string, timeStamp: number, clientX: number, under: string, detail = 0) => {
    const [layer, textContent] = under.split('/');
    // One object for each layer name: the code under test compares layers by identity.
    if (!layers.has(layer)) layers.set(layer, {});
    const [says, words] = textContent.split('=');
    // "a/ariaLabel=Bin 1" gives { ariaLabel: 'Bin 1' }, "hub/Open" gives { textContent: 'Open' },
    // and "lighting/" gives no button.
    const button = textContent && (words ? { [says]: words } : { textContent });
    const closest = (selector: string) => (selector === 'button' ? button : layers.get(layer));
    const event = new Event(type, { cancelable: true });
    const about = { timeStamp, clientX, clientY: 0, detail, target: { closest } };
    // Own properties hide the getters of Event, so dispatching can't put the page in place of the
    // target.
    for (const [name, value] of Object.entries(about)) Object.defineProperty(event, name, { value });
    // False once a listener has called preventDefault.
    return page.dispatchEvent(event);
  };
  const end = refuseLatePresses();
  let [count, last] = [0, { at: -Infinity, x: 0 }];
  const heard = presses.map(([at, x, under, underAtItsEnd = under]) => {
    // Counts clicks as a system would: presses at 0, 300 and 600 give 1, 2 and 3, while one at 900
    // after 0 gives 1 again.
    count = at - last.at < 500 && x - last.x < 5 ? count + 1 : 1;
    last = { at, x };
    const parts = [
      send('pointerdown', at, x, under),
      send('mousedown', at, x, under, count),
      send('click', at + 60, x, underAtItsEnd, count),
    ];
    return parts.every(Boolean) ? 'yes' : parts.some(Boolean) ? 'half' : 'no';
  });
  end();
  expect(heard.join(' ')).toBe(expected);
});
