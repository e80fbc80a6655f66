/*
 * Checks the shared programs, the seeded library and the access rules of the running service. The
 * first two need only data in memory; the last starts the service twice on one temporary folder,
 * because its secret path has to survive a restart.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { get } from 'node:http';
import os from 'node:os';
import path from 'node:path';
import { expect, test } from 'vitest';
import { startService } from '.';
import { seed } from './seed';
import { fieldOf, sharedPresets } from './sharedPresets';

/** The guide for presets asks for all of it. Nobody else may run a stranger's code like this: these are our own. */
test.each(sharedPresets.map(({ code }) => [fieldOf(code, 'name'), code]))('%s keeps to the guide', (name, code) => {
  // The line break before the bracket keeps a comment at the end of the program from swallowing
  // it.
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
  // Collects fallbacks such as `params.hue ?? 34`. Quotes go, so that colours and numbers both
  // compare as text with the declared defaults. A parameter without a fallback fails as surely as
  // a fallback without a parameter.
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

test('other users of the machine reach nothing, nor does a name that was pointed here', async () => {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'lumivane-service-'));
  const service = await startService(folder);
  const ask = (place: string, host = `localhost:${service.port}`) =>
    new Promise<number | undefined>((resolve, reject) => {
      get({ port: service.port, path: place, headers: { host } }, (response) => {
        // Unread data would hold the connection open, and only the status matters.
        response.resume();
        resolve(response.statusCode);
      }).on('error', reject);
    });
  const place = '/ucenter/wx/config';
  // In order: the right path, no prefix, a wrong prefix, and the right path under a foreign host
  // name. Only the first may pass.
  const answers = [
    ask(service.path + place),
    ask(place),
    ask(`/guess${place}`),
    ask(service.path + place, 'a.example'),
  ];
  expect(await Promise.all(answers)).toEqual([200, 404, 404, 404]);
  await service.close();
  const again = await startService(folder);
  expect(again.path).toBe(service.path);
  await again.close();
  rmSync(folder, { recursive: true });
});
