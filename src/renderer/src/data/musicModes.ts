/** What the keyboard can show of the music, in the order in which it is offered. */
export const musicModes = [
  'waveform',
  'centralBeatBars',
  'rowBeatColumns',
  'soundWave',
  'heartJumping',
  'sLineJump',
] as const;

export type MusicMode = (typeof musicModes)[number];

export const DEFAULT_MUSIC_MODE: MusicMode = 'centralBeatBars';

/** The keys that form a heart. */
export const heartCodes: ReadonlySet<string> = new Set([
  'Digit8',
  'Digit9',
  'Minus',
  'Equal',
  'KeyU',
  'KeyI',
  'KeyO',
  'KeyP',
  'BracketLeft',
  'BracketRight',
  'KeyJ',
  'KeyK',
  'KeyL',
  'Semicolon',
  'Quote',
  'Comma',
  'Period',
  'KeyM',
  'Slash',
  'AltRight',
]);
