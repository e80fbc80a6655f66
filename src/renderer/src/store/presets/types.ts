import type { MaterialType, RecordTime } from '@/data/materials';
import type { PresetInfo } from '@/data/presets';

/** A preset made from a record's code, which `_sourceCode` holds. */
export interface CodePreset extends PresetInfo {
  type?: MaterialType;
  createTime?: RecordTime;
  /** Address of the card's picture. */
  backGround?: string;
}

export interface UserPreset extends CodePreset {
  updateTime?: RecordTime;
  isFromNet?: boolean;
}

export interface NetworkPreset extends CodePreset {
  creator?: string;
  isOfficial?: boolean;
  officialScore?: number;
  downloadCount?: number;
}

interface PresetRecord {
  id: string;
  code: string;
  name: string;
  icon: string;
  description: string;
  /** A `PresetType` value, 0 for none. */
  category: number;
  userId: string;
  type: MaterialType;
  createTime?: RecordTime;
  updateTime?: RecordTime;
  backGround: string;
}

/** What is kept of a user's preset, here and in the page's storage. */
export interface StoredPresetRecord extends PresetRecord {
  isUpload?: boolean;
  isFromNet?: boolean;
}

export interface StoredNetworkRecord extends PresetRecord {
  officialScore?: number;
}
