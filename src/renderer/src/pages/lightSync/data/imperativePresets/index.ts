import type { HybridMusicPreset, PresetInfo } from '@/data/presets';
import { cameraAmbiencePreset } from './cameraAmbience';
import { heartBurstPreset } from './heartBurst';
import { magneticFlowPreset } from './magneticFlow';
import { neonAuroraPreset } from './neonAurora';
import { plasmaLightningPreset } from './plasmaLightning';
import { polygonWaveformPreset } from './polygonWaveform';
import { rainbowSpectrumPreset } from './rainbowSpectrum';
import { rainbowSweepPreset } from './rainbowSweep';
import { screenAmbiencePreset } from './screenAmbience';

const drawn = [
  rainbowSpectrumPreset,
  polygonWaveformPreset,
  plasmaLightningPreset,
  rainbowSweepPreset,
  heartBurstPreset,
  neonAuroraPreset,
  magneticFlowPreset,
  screenAmbiencePreset,
] as HybridMusicPreset[];

/** What the preset worker can play by its id. */
export const CANVAS2D_PRESETS: ReadonlyMap<string, HybridMusicPreset> = new Map(
  drawn.map((preset) => [preset.id, preset]),
);

/** All that belong to the system, in display order. */
export const imperativePresets: readonly PresetInfo[] = [...drawn, cameraAmbiencePreset];

const builtInIds: ReadonlySet<string> = new Set(imperativePresets.map(({ id }) => id));

/** Whether an item of a library carries the id of one that belongs to the system. */
export const isSystemBuiltinPreset = (id: string): boolean => builtInIds.has(id);
