import { expect, test, vi } from 'vitest';
import { drawPower, drift, start, timeOf } from './useTelemetry';

test('readings stay whole and within their bands, also when chance pushes one way for long', () => {
  const chance = vi.spyOn(Math, 'random');
  for (const [push, end] of [[0.999, { poll: 8005, lat: 0.92 }], [0, { poll: 7960, lat: 0.42 }]] as const) {
    chance.mockReturnValue(push);
    let reading = start();
    for (let i = 0; i < 100; i++) {
      reading = drawPower(drift(reading));
      expect(Number.isInteger(reading.poll)).toBe(true);
      expect(Number(reading.lat.toFixed(2))).toBe(reading.lat);
    }
    expect(reading).toMatchObject({ ...end, pwr: push ? 73 : 76 });
  }
  chance.mockRestore();
});

test('midnight has all its zeros', () => {
  expect(timeOf(new Date(2026, 0, 1))).toBe('00:00:00');
});
