import type { AudioBandData } from '@shared/lightScene';

const bands = { bass: [20, 250], mid: [250, 2000], treble: [2000, 20_000] } as const;
const PEAK = 0.7;

/** How loud the sound is in each band, of one byte for each frequency. */
export function extractAudioData(magnitudes: Uint8Array, sampleRate: number): AudioBandData {
  const { length } = magnitudes;
  const bin = (frequency: number) => Math.min(length, Math.floor((frequency / (sampleRate / 2)) * length));
  const energy = (first: number, end: number) => {
    let sum = 0;
    for (let at = first; at < end; at++) sum += magnitudes[at];
    return end > first ? sum / (end - first) / 255 : 0;
  };
  const [bass, mid, treble] = [bands.bass, bands.mid, bands.treble].map(([from, to]) => energy(bin(from), bin(to)));
  const peakValue = Math.max(bass, mid, treble);
  return {
    timestamp: Date.now(),
    bass,
    mid,
    treble,
    average: energy(0, length),
    peakDetected: peakValue > PEAK,
    peakValue,
    spectrum: Float32Array.from(magnitudes),
  };
}
