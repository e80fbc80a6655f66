/*
 * Checks which text, second symbol, icon or caption a cap gets for a three-byte action. The
 * helpers take a key from a resolved board layout, move it to index 3 and put the action at that
 * place in a small table. resolveKeyLabel makes a label of the two, and renderKeyButtonContent
 * turns that into the object that is compared. Later tests use a second board, whose caps print
 * legends of their own.
 */
import { AppWindow, Command, Copy, VolumeX, ZoomOut } from 'lucide-react';
import { describe, expect, test } from 'vitest';
import { getResolvedKeyboardLayoutMatrix } from '@/data/deviceConfig';
import { translate } from '@/locales';
import { type CodeName, codeValues } from '@shared/keyboard';
import { toByte } from '@shared/protocol';
import { legendsOf } from '../legend';
import { type LabelContext, type LabelledTable, renderKeyButtonContent, resolveKeyLabel } from './keyLabel';

const K45_TABLE = [0x10, 0, 0x64];
const key = (code: CodeName, { productId = 12924, factory = [] as number[] } = {}) => {
  // Code values are compared as joined text, since === on two arrays would only tell whether they
  // are the same object.
  const found = getResolvedKeyboardLayoutMatrix(productId, factory)!.flat().find((item) =>
    String(item.codeValue) === String(codeValues[code])
  );
  // The layout's own index has to give way: content puts the triplet behind three zeros, so it
  // starts at 3.
  return { ...found!, index: 3 };
};
const iso = (code: CodeName) => key(code, { productId: 12737, factory: K45_TABLE });
const bytes = (code: CodeName) => codeValues[code].map(toByte);

const content = (
  item: ReturnType<typeof key>,
  triplet: readonly number[],
  context: Partial<LabelContext> = {},
  fn: Partial<LabelledTable> = {},
) => {
  // Without a board, legendsOf knows only the usual legends. A test that needs printed ones passes
  // its own, which win because context is spread last.
  const all = { t: translate, legends: legendsOf(), isMac: false, ...context };
  const label = resolveKeyLabel(item, { table: [0, 0, 0, ...triplet], ...fn }, all);
  return renderKeyButtonContent(label, item, '-Long Press');
};
/**
 * As long as the table that content builds. Passing it marks an Fn layer: [0x60, 43, 0] reads
 * "Backlight Off" with it and leaves the cap at "A" without.
 */
const factoryFnTable = [0, 0, 0, 0, 0, 0];

describe('what a cap shows', () => {
  // In a combination the second byte adds up modifier bits and the third is the main key: 0x43 is
  // 0x40 + 2 + 1, so RAlt, Shift and Ctrl, and 4 is A. The shown values are computed while tests
  // are collected, so an exception there is not confined to its case.
  test.each<[string, ReturnType<typeof content>, ReturnType<typeof content>]>([
    ['its own two symbols', content(key('Digit1'), bytes('Digit1')), { text: '1', second: '!' }],
    ['another key on one line', content(key('KeyA'), bytes('Digit1')), { text: '1!' }],
    ['a media key', content(key('KeyA'), bytes('Mute')), { icon: VolumeX, caption: 'Mute' }],
    ['a window', content(key('KeyA'), bytes('MAC_CONTROL')), { icon: AppWindow, caption: 'Mac Mission Control' }],
    ['a key of other countries', content(key('KeyA'), bytes('K42')), { text: 'K42' }],
    ['one whose legend is Chinese', content(key('KeyA'), bytes('K150')), { text: 'Kanji' }],
    ['a combination', content(key('KeyA'), [0x70, 0x43, 4]), { text: 'Ctrl +\u00a0Shift +\u00a0RAlt +\u00a0A' }],
    ['one without a main key', content(key('KeyA'), [0x70, 3, 0xfe]), { text: 'Ctrl +\u00a0Shift' }],
    ['the Windows key', content(key('KeyA'), [0x70, 8, 4]), { text: 'Win +\u00a0A' }],
    ['Command on a Mac', content(key('KeyA'), [0x70, 8, 4], { isMac: true }), { icon: Command, caption: 'A' }],
    ['Control on a Mac', content(key('KeyA'), [0x70, 1, 7], { isMac: true }), { text: 'Ctrl +\u00a0D' }],
    ['a shortcut by what it does', content(key('KeyA'), bytes('OFFICE_COPY')), { icon: Copy, caption: 'Copy' }],
    ['zoom by the main keys', content(key('KeyA'), [0x70, 1, 0x2d]), { icon: ZoomOut, caption: 'Zoom Out' }],
    ['on a Mac by its keys', content(key('KeyA'), bytes('OFFICE_COPY'), { isMac: true }), { text: 'Ctrl +\u00a0C' }],
    ['a macro', content(key('KeyA'), [0x50, 4, 2]), { text: 'M5' }],
    ['nothing known: its own name', content(key('KeyA'), bytes('MS_DPI_UP')), { text: 'A' }],
    ['a key without a slot', content({ ...key('KeyA'), index: undefined } as never, bytes('KeyB')), { text: 'A' }],
  ])('%s', (_, shown, expected) => expect(shown).toEqual(expected));

  test.each<[string, ReturnType<typeof content>, string]>([
    ['by name on an Fn layer', content(key('KeyA'), [0x60, 43, 0], {}, { factoryFnTable }), 'Backlight Off'],
    ['long press', content(key('KeyA'), [0x62, 43, 0], {}, { factoryFnTable }), 'Backlight Off-Long Press'],
    ['unknown number', content(key('KeyA'), [0x60, 200, 0], {}, { factoryFnTable }), 'A'],
    ['on other layers', content(key('KeyA'), [0x60, 43, 0]), 'A'],
    ['the Fn key on an Fn layer', content(key('KeyA'), bytes('WakeUp'), {}, { factoryFnTable }), 'FN Key'],
    ['the Fn key elsewhere', content(key('KeyA'), bytes('WakeUp')), 'FN'],
  ])("the keyboard's own functions: %s", (_, shown, text) => expect(shown).toEqual({ text }));

  test("a printed legend of this keyboard's own, until the key is changed", () => {
    expect(content(iso('Delete'), bytes('Delete'))).toEqual({ text: 'Supr' });
    expect(content(iso('Delete'), bytes('KeyA'))).toEqual({ text: 'A' });
    // K45 is one of HORIZONTAL_KEY_CODES, so both symbols stay in one text even on its own cap.
    expect(content(iso('K45'), bytes('K45'))).toEqual({ text: '<>' });
    expect(content(iso('Digit2'), bytes('Digit2'))).toEqual({ text: '2', second: '"@' });
    expect(content(iso('Escape'), bytes('Escape'))).toEqual({ text: 'Esc', second: 'ºª\\' });
  });

  test('on other caps and in words, a key is called as this keyboard prints it', () => {
    const legends = legendsOf(getResolvedKeyboardLayoutMatrix(12737, K45_TABLE));
    const [onA, named] = [(code: CodeName) => content(key('KeyA'), bytes(code), { legends }), legends.keyLegend];
    // Other caps join the lines of a legend, while keyLegend gives only the first: "2\"" against
    // "2". Backslash takes over what K42 prints. Backquote gets the second and third symbols of
    // Esc, and Esc itself is cut to its usual number of lines.
    expect(
      (['Semicolon', 'K42', 'Backslash', 'K45', 'Escape', 'Backquote', 'Digit2'] as const).map((
        code,
      ) => [onA(code), named(code)]),
    ).toEqual([
      [{ text: 'Ñ' }, 'Ñ'],
      [{ text: 'Ç' }, 'Ç'],
      [{ text: 'Ç' }, 'Ç'],
      [{ text: '<' }, '<'],
      [{ text: 'Esc' }, 'Esc'],
      [{ text: 'ºª' }, 'º'],
      [{ text: '2"' }, '2'],
    ]);
    expect(legendsOf(getResolvedKeyboardLayoutMatrix(12913, [])).keyLegend('App')).toBe('App');
  });
});
