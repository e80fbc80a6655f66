import type { MusicMode } from '@/data/musicModes';

/** A lit key: its column in the music grid, the place of its red value in a light frame, and its name. */
export interface KeyPosition {
  col: number;
  index: number;
  code: string;
}

/** Percentages; 100 changes nothing. */
export interface LightParams {
  lowAmplitude: number;
  midAmplitude: number;
  highAmplitude: number;
  brightness: number;
  /** Higher values follow the music faster. */
  smoothness: number;
}

export interface MusicWorkerConfig {
  /** Row by row from the top. */
  keyPosition: readonly (readonly KeyPosition[])[];
  totalColumns: number;
  totalRows: number;
  musicMode: MusicMode;
  themeColor: string;
  /** "#" and six digits. */
  heartColor: string;
  lightParams: LightParams;
  /** The length of a light frame. */
  keyPositionMaxIndex: number;
}

export type MusicRequest =
  | { type: 'start' }
  | { type: 'stop' }
  /** One spectrum: a byte for each frequency bin. The buffer is handed over. */
  | { type: 'audio-data'; frequencyData: ArrayBuffer }
  /** The first one must be complete. */
  | { type: 'update-config'; config: Partial<MusicWorkerConfig> };

/** A tick asks for one spectrum; each spectrum is answered by one light frame. */
export type MusicReply = { type: 'tick' } | { type: 'light-data'; data: number[] };
