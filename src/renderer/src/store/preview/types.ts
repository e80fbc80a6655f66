import type { Material } from '@/apis/service';
import type { PresetParams } from '@/data/presets';

interface LastMaterial {
  id: 'last_material';
  materialId: string;
  updatedAt: number;
}

/** What the preview played last. A keyframe material is kept whole, of a preset only its id. */
export type LastMaterialRow = LastMaterial & (
  | { materialType: 'declarative'; materialData: Material }
  | { materialType: 'imperative'; presetId: string; params: PresetParams }
);

export interface PresetParamsRow {
  presetId: string;
  params: PresetParams;
  updatedAt: number;
}

/** Where a keyboard lies on the preview's stage. */
export interface DevicePosition {
  x: number;
  y: number;
  scaleX: number;
  scaleY: number;
}

export interface DevicePositionRow extends DevicePosition {
  deviceId: string;
  updatedAt: number;
}
