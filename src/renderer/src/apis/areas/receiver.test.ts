/*
 * Checks how a receiver's answer becomes a boolean, with a fake device whose request gives a fixed
 * report or fails. Only a link byte of 1 counts as online, whatever the result code, and an error
 * gives false instead of a rejection.
 */
import { expect, test, vi } from 'vitest';
import type { IHIDDevice } from '@/apis/hid';
import { GamingKeyboard2 } from '@shared/protocol';
import { getDongleAndKeyboardStatus } from './commands';

const answer = (result: number, linked: number) => [
  6,
  0x55,
  0,
  0,
  1,
  0x56,
  0,
  result,
  linked,
  ...new Array(23).fill(0),
];

test.each([
  ['linked', answer(0x55, 1), true],
  ['linked, though the request was refused', answer(0x0f, 1), true],
  ['not linked', answer(0x55, 0), false],
  ['unclear', answer(0x55, 2), false],
  ['silent', new Error('等待响应超时'), false],
])('a receiver that is %s', async (_, said, isOnline) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const sendDataAndWaitResponse = () => (said instanceof Error ? Promise.reject(said) : Promise.resolve(said));
  // Has just these two methods; code under test that calls another one fails with a TypeError.
  const receiver = { getProtocol: () => GamingKeyboard2, sendDataAndWaitResponse } as unknown as IHIDDevice;
  expect(await getDongleAndKeyboardStatus(receiver)).toBe(isOnline);
});
