import type { MaterialData, MaterialType, NetWorkMaterialStatus, RecordTime } from '@/data/materials';

/** What the service adds to every material of a user. */
interface UserMaterialFields {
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

export interface NetworkMaterialRecord extends Partial<Omit<UserMaterialFields, 'isFromNet' | 'isUpload'>> {
  id: string;
  code?: string;
  /** The author's name. */
  creator?: string;
  isOfficial?: boolean;
  officialScore?: number;
  downloadCount?: number;
  status?: NetWorkMaterialStatus;
  rejectReason?: number;
}

/** What saving and updating a user's material send. */
export interface MaterialDto {
  name?: string;
  userId?: string;
  category?: number;
  code?: string;
  description?: string;
  icon?: string;
  objects?: string;
  timeline?: string;
  thumbnail?: '';
  type?: MaterialType;
  backGround?: string;
  isUpload?: boolean;
}

/** What a submission to the network library sends. */
export interface NetworkMaterialDto {
  name: string;
  userMaterialId: string;
  isOfficial: false;
  status: NetWorkMaterialStatus;
  category: number;
  code: string;
  description: string;
  icon: string;
  type: MaterialType;
  creator: string;
  userId: string;
  backGround: string;
}

export interface PageParams {
  /** From 1. */
  current: number;
  size: number;
}

export interface RecordPage<T> {
  records: T[];
  /** Of all records that match, not of this page. A service may not count them. */
  total: number | undefined;
}

export interface UserMaterialQuery {
  category?: number;
  isFromNet?: true;
}

export interface NetworkMaterialQuery {
  isOfficial?: boolean;
  userId?: string;
  status?: NetWorkMaterialStatus;
}
