import type { MaterialData, MaterialType, RecordTime } from '@/data/materials';

/** What the service adds to every material of a user. */
export interface UserMaterialFields {
  id: string;
  name: string;
  userId: string;
  type: MaterialType;
  /** A `PresetType` value. */
  category: number;
  icon: string;
  description: string;
  /** Address of the card's picture, or empty. */
  backGround: string;
  createTime: RecordTime;
  updateTime: RecordTime;
  /** Copied from the network library. */
  isFromNet: boolean;
  /** Submitted to the network library. */
  isUpload: boolean;
}

/** A user's material as it crosses the wire: anything but its id may be missing. */
export interface UserMaterialRecord extends Partial<UserMaterialFields> {
  id: string;
  /** Code presets. */
  code?: string;
  /** Keyframe materials: JSON texts. */
  objects?: unknown;
  timeline?: unknown;
}

/** A keyframe material with what the service knows about it. */
export type Material = MaterialData & Partial<UserMaterialFields>;
