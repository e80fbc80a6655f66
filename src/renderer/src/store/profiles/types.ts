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
  /** Missing in profiles that were never in use, or only in that of an older program. */
  macroArea?: number[];
}

export interface ProfilePatch extends Partial<Omit<ProfileData, 'keymap'>> {
  keymap?: Partial<Keymap>;
}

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
  /** "Reset" was clicked since that profile was applied, and nothing has been changed after it. */
  wasReset?: boolean;
  order: string[];
  updatedAt: number;
}
