import type { ProfileArea } from '@shared/keyboard';

/** The key tables of the four layers. */
interface Keymap {
  currentKeyRect: number[];
  macCurrentKeyRect: number[];
  currentFnKeyRect: number[];
  macCurrentFnKeyRect: number[];
}

/** Bytes as the keyboard holds them. An empty list is not held and is passed over when the profile is applied. */
export interface ProfileData {
  keymap: Keymap;
  functionalArea: number[];
  keyTravelArea: number[];
  advancedKeyMatrix: number[];
  customLightData: number[];
}

/** Parts of a profile by their areas; what is missing there stays. */
export type ProfilePatch = Partial<Record<ProfileArea, number[]>>;

export interface DeviceProfileRecord {
  id: string;
  scopeKey: string;
  name: string;
  data: ProfileData;
  createdAt: number;
  updatedAt: number;
}

export interface DeviceProfileMeta {
  scopeKey: string;
  activeProfileId: string;
  order: string[];
  updatedAt: number;
}
