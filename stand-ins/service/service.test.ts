import { expect, test } from 'vitest';
import { seed } from './seed';
import { fieldOf, sharedPresets } from './sharedPresets';

/** The guide for presets asks for all of it. Nobody else may run a stranger's code like this: these are our own. */
test.each(sharedPresets.map(({ code }) => [fieldOf(code, 'name'), code]))('%s keeps to the guide', (name, code) => {
  const preset = new Function(`return (${code}\n)`)();
  expect(preset).toMatchObject({
    name,
    mode: 'imperative',
    canvas2d: true,
    setup: expect.any(Function),
    render: expect.any(Function),
  });
  expect(preset.params.slice(-2)).toMatchObject([
    { key: 'bgColor', default: '#000000' },
    { key: 'brightness', default: 100 },
  ]);
  const fallbacks = [...code.matchAll(/params\.(\w+) \?\? ('.*?'|[\d.]+)/g)].map(([, key, value]) => [
    key,
    value.replaceAll("'", ''),
  ]);
  expect(Object.fromEntries(fallbacks)).toEqual(Object.fromEntries(
    preset.params.map((param: { key: string; default: unknown }) => [param.key, String(param.default)]),
  ));
  expect(code).not.toMatch(/\/\/|\/\*|shadowBlur|ImageData|Gradient|console|\b(800|500)\b/);
});

test('the library holds something of every kind, and ids that nobody shares', () => {
  const { network, materials } = seed();
  expect(new Set(network.map(({ status }) => status))).toEqual(new Set([0, 1, 2, 3, 4]));
  expect(new Set(network.map(({ officialScore }) => officialScore))).toEqual(new Set([0, 1, 2, 2.5, 3]));
  expect(network.filter(({ status }) => status === 3).length).toBeGreaterThan(50);
  const ids = [...network, ...materials].map(({ id }) => id);
  expect(new Set(ids).size).toBe(ids.length);
});
