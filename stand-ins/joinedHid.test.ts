/*
 * Checks that two HID facilities joined into one list both sets of keyboards, open each at its
 * source and pass on a failure only when nothing is left to list. The fakes have fixed paths and
 * never open anything.
 */
import { expect, test } from 'vitest';
import type { HidFacility } from '../src/main/hid/facility';
import { joinHid } from './joinedHid';

const ignore = () => () => {};

const facility = (paths: string[] | Error): HidFacility => ({
  list: async () => {
    if (paths instanceof Error) throw paths;
    return paths.map((path) => ({ path, vendorId: 0x28e9, productId: 12924 }));
  },
  // The error names the facility's own paths, so a rejected open tells which of the two got the
  // call.
  open: async (path) => Promise.reject(new Error(`${String(paths)} opens ${path}`)),
  onAttach: ignore,
  onDetach: ignore,
});

test('real and virtual keyboards are listed together, and each is opened where it is', async () => {
  const joined = joinHid(facility(['real']), facility(['virtual']));
  expect((await joined.list()).map(({ path }) => path)).toEqual(['real', 'virtual']);
  await expect(joined.open('virtual')).rejects.toThrow('virtual opens virtual');
  await expect(joined.open('real')).rejects.toThrow('real opens real');
});

test('without HID access virtual keyboards still work, and only their lack shows the reason', async () => {
  const none = facility(new Error('no access'));
  expect(await joinHid(none, facility(['virtual'])).list()).toHaveLength(1);
  await expect(joinHid(none, facility([])).list()).rejects.toThrow('no access');
});
