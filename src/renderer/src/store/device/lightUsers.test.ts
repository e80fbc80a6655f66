/*
 * Checks that playing music counts as a light user, and is ended by `stopLightUsers`, on a model
 * that shows music, and is left running on one that does not.
 */
import { expect, test, vi } from 'vitest';
import { open, plugIn } from '../../../../../tests/support/deviceLayer';
import { lightUsers, stopLightUsers, useLightStore } from '.';

test.each([[12913, true], [12737, false]])('music that plays concerns %i: %s', async (productId, isShown) => {
  for (const level of ['log', 'info', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  await open(plugIn({ productId }));
  useLightStore.getState().setOpenMusicService(true);
  expect(lightUsers().music).toBe(isShown);
  await stopLightUsers();
  expect(useLightStore.getState().openMusicService).toBe(!isShown);
});
