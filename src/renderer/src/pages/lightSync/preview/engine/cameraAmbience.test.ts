/*
 * Checks that the rounding done per cell is equal for a grid of 100 cells and one of 560, so the
 * blur's cost grows only with the cell count.
 */
import { expect, test, vi } from 'vitest';
import { cameraCapturerService } from '@/apis/capture';
import { cameraAmbience } from './cameraAmbience';

vi.mock('@/components/stage', () => ({}));

test('a blurred picture costs each of its cells the same, however many they are', () => {
  const frame = { data: new Uint8ClampedArray(4 * 64 * 40), width: 64, height: 40 };
  vi.spyOn(cameraCapturerService, 'getLatestFrame').mockReturnValue(frame as never);
  const round = vi.spyOn(Math, 'round');
  const costs = [[10, 10], [20, 28]].map(([rows, cols]) => {
    const cells = Array.from({ length: rows * cols }, () => ({}));
    round.mockClear();
    // Rows and cols match the grid's, so these plain objects stay in place as cells.
    cameraAmbience.render({ rows, cols, cells } as never, { rows, cols, blur: true });
    return round.mock.calls.length / cells.length;
  });
  expect(costs[1]).toBe(costs[0]);
});
