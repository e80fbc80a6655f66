/*
 * Checks which ticks a scale gets, where they stand and how they are labelled, including scales
 * that get none.
 */
import { expect, test } from 'vitest';
import { generateTicksData } from './ticks';

/**
 * Gives a tick's label, or its kind if it has none, so a whole scale can be compared as a short
 * list.
 */
const shown = (...scale: Parameters<typeof generateTicksData>) =>
  generateTicksData(...scale).ticks.map(({ kind, label }) => label ?? kind);

test('a scale has its ends, every half millimetre and every tenth', () => {
  const { ticks, labelWidth } = generateTicksData(10, 400, 2, 0.01);
  expect([ticks.length, labelWidth]).toEqual([40, 4]);
  expect(ticks.filter(({ label }) => label).map(({ label }) => label))
    .toEqual(['0.10', '0.50', '1.00', '1.50', '2.00', '2.50', '3.00', '3.50', '4.00']);
  expect([ticks[0], ticks.at(-1)]).toEqual([
    { kind: 'end', at: 0, label: '0.10' },
    { kind: 'major', at: 99, label: '4.00' },
  ]);
});

// In the first case the stride is 3 and a tenth is 10, so only multiples of 30 remain; 150 is also
// a half millimetre and gets a label, while 160 is never met.
test.each<[string, Parameters<typeof shown>, string[]]>([
  ['steps that rarely meet a tenth', [0, 160, 2, 0.03], ['0.00', 'minor', 'minor', 'minor', 'minor', '1.50']],
  ['an end that the steps miss', [0, 25, 2, 0.02], ['0.00', 'minor', 'minor']],
  ['three decimals', [1, 200, 3, 0.001], ['0.001', 'minor', '0.200']],
  ['no step', [0, 400, 2, 0], []],
  ['no room', [10, 5, 2, 0.01], []],
])('%s', (_name, scale, expected) => expect(shown(...scale)).toEqual(expected));
