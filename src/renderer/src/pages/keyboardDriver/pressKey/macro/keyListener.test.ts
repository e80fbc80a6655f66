import { expect, test, vi } from 'vitest';
import { listenToKeys } from './keyListener';

test('a macro lets go of the keys whose release a Mac does not tell, as Command is held', () => {
  vi.stubGlobal('window', new EventTarget());
  const heard: string[] = [];
  const stop = listenToKeys(({ key, option }) => heard.push(`${key} ${option}`), () => {});
  const send = (type: string, code: string, metaKey: boolean) =>
    window.dispatchEvent(Object.assign(new Event(type), { code, metaKey, repeat: false }));
  send('keydown', 'MetaLeft', true);
  send('keydown', 'ShiftLeft', true);
  send('keydown', 'KeyV', true);
  send('keydown', 'KeyV', true);
  send('keyup', 'MetaLeft', false);
  send('keyup', 'ShiftLeft', false);
  expect(heard).toEqual([
    'MetaLeft down',
    'ShiftLeft down',
    'KeyV down',
    'KeyV up',
    'KeyV down',
    'KeyV up',
    'MetaLeft up',
    'ShiftLeft up',
  ]);
  expect(stop()).toEqual([]);
});
