/*
 * Plays the preset for 100 frames of 16 ms on a canvas that swallows its calls, then inspects the
 * hearts in the state.
 */
import { expect, test, vi } from 'vitest';
import { heartBurstPreset } from './heartBurst';

test('without gravity and rotation hearts neither fall nor turn', () => {
  vi.stubGlobal('Path2D', class {});
  const canvas2d = new Proxy({}, { get: () => () => {}, set: () => true });
  const context = { width: 800, height: 500, canvas2d } as never;
  // One burst within this time
  const values = { gravity: 0, rotationSpeed: 0, intervalVariation: 0 };
  const state = heartBurstPreset.setup(context, values);
  for (let elapsedTime = 0; elapsedTime < 1600; elapsedTime += 16)
    heartBurstPreset.render(context, state, { deltaTime: 16, elapsedTime } as never, values);
  expect(state.hearts.length).toBeGreaterThan(0);
  // Friction alone slows the fastest start, 3 × 1.3 = 3.9, to about 0.52 after 100 frames, well
  // below 1.
  expect(state.hearts.filter(({ vy, rotationSpeed }) => Math.abs(vy) > 1 || rotationSpeed !== 0)).toEqual([]);
});
