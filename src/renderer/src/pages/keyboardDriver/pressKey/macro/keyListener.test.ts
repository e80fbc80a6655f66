/*
 * Sends made-up key events through `listenToKeys` and checks the presses and releases that it adds
 * where none was reported.
 */
import { expect, test, vi } from 'vitest';
import { listenToKeys } from './keyListener';

test('what systems keep to themselves: releases while Command is held, and the press of PrintScreen', () => {
  vi.stubGlobal('window', new EventTarget());
  const heard: string[] = [];
  const stop = listenToKeys(({ key, option }) => heard.push(`${key} ${option}`), () => {});
  const send = (type: string, code: string, metaKey: boolean) =>
    window.dispatchEvent(Object.assign(new Event(type), { code, metaKey, repeat: false }));
  send('keydown', 'MetaLeft', true);
  send('keydown', 'ShiftLeft', true);
  send('keydown', 'KeyV', true);
  // KeyV is still held, so its missing release is heard first.
  send('keydown', 'KeyV', true);
  // Releases KeyV but not ShiftLeft: modifiers wait for their own keyup.
  send('keyup', 'MetaLeft', false);
  send('keyup', 'ShiftLeft', false);
  send('keyup', 'PrintScreen', false);
  expect(heard).toEqual([
    'MetaLeft down',
    'ShiftLeft down',
    'KeyV down',
    'KeyV up',
    'KeyV down',
    'KeyV up',
    'MetaLeft up',
    'ShiftLeft up',
    'PrintScreen down',
    'PrintScreen up',
  ]);
  expect(stop()).toEqual([]);
});
