import { expect, test } from 'vitest';
import type { AudioBandData, AudioResponseConfig } from '@shared/lightScene';
import { extractAudioData } from './audioBands';
import { AudioResponder } from './AudioResponder';

const loud = (from: number, to: number) => new Uint8Array(1024).map((_, at) => (at >= from && at < to ? 255 : 0));

test.each<[number, number, number, Partial<AudioBandData>]>([
  [48_000, 0, 10, { bass: 1, mid: 0, treble: 0, peakDetected: true }],
  [48_000, 10, 85, { bass: 0, mid: 1, treble: 0 }],
  [48_000, 85, 853, { mid: 0, treble: 1, peakValue: 1, average: 0.75 }],
  [44_100, 0, 11, { bass: 1, mid: 0 }],
  [48_000, 900, 1024, { bass: 0, mid: 0, treble: 0, peakDetected: false, average: 124 / 1024 }],
])('at %i Hz the frequencies %i to %i are %j', (sampleRate, from, to, bands) => {
  expect(extractAudioData(loud(from, to), sampleRate)).toMatchObject(bands);
});

const config = (changes: Partial<AudioResponseConfig>): AudioResponseConfig => ({
  enabled: true,
  type: 'scale',
  frequencyBand: 'bass',
  sensitivity: 1,
  minValue: 1,
  maxValue: 2,
  ...changes,
});
const hears = (bass: number) => ({ bass, average: 0.1 }) as AudioBandData;
const red = { lowColor: '#000000', highColor: 'FF0000' };

test.each<[Partial<AudioResponseConfig>, object]>([
  [{}, { scaleX: 1.5, scaleY: 1.5 }],
  [{ scaleDirection: 'y' }, { scaleY: 1.5 }],
  [{ scaleDirection: 'horizontal' }, { scaleX: 1.5 }],
  [{ sensitivity: 3 }, { scaleX: 2.5, scaleY: 2.5 }],
  [{ threshold: 0.6 }, { scaleX: 1, scaleY: 1 }],
  [{ frequencyBand: 'any' as never }, { scaleX: 1.1, scaleY: 1.1 }],
  [{ type: 'opacity' }, { opacity: 1 }],
  [{ type: 'position', minValue: 0, maxValue: 40 }, { y: 20 }],
  [{ type: 'color', minValue: 0, maxValue: 1, colorMapping: red }, { fill: 'rgb(128, 0, 0)' }],
  [{ type: 'color', minValue: 0, maxValue: 1, colorMapping: { ...red, highColor: '#f00' } }, { fill: 'rgb(0, 0, 0)' }],
  [{ type: 'color' }, {}],
  [{ type: 'none' }, {}],
  [{ enabled: false }, {}],
])('a shape that responds by %j becomes %j', (changes, updates) => {
  expect(new AudioResponder().respond({}, config(changes), hears(0.5))).toEqual(updates);
});

test('each shape follows smoothly from where it was', () => {
  const responder = new AudioResponder();
  const [one, other] = [{}, {}];
  const smooth = config({ type: 'position', smoothing: 0.5, minValue: 0, maxValue: 1 });
  const heights = (element: object, ...energies: number[]) =>
    energies.map((bass) => responder.respond(element, smooth, hears(bass)).y);
  expect([heights(one, 0.8, 0, 0), heights(other, 0.4)]).toEqual([[0.8, 0.4, 0.2], [0.4]]);
  responder.forget();
  expect([heights(one, 1), responder.respond(one, smooth, null)]).toEqual([[1], {}]);
});
