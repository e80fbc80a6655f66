/** What the user set for one music mode. Numbers are percentages. */
export interface MusicParams {
  lowAmplitude: number;
  midAmplitude: number;
  highAmplitude: number;
  brightness: number;
  smoothness: number;
  themeColor: string;
  heartColor: string;
}

export type ParamName = keyof MusicParams;
export type StoredParams = Partial<MusicParams>;

/** One record for each keyboard model. */
export interface MusicSettingsRow {
  productId: number;
  musicMode: string;
  musicModeSettings: Record<string, StoredParams | undefined>;
  updatedAt: number;
}
