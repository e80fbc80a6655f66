import type { ProductItems } from '@/store/database';

/** What a record calls a key: a code, and the list of codes that it belongs to. */
export type RecordCode = readonly [code: number, kind: number];

/** One key that a macro presses or releases. */
export interface HongMacroAction {
  /** A name of `codeValues`, empty when that list does not have the key. */
  key: string;
  option: 'down' | 'up';
  /** Milliseconds until the next action. */
  time: number;
  /** Only where the name alone would not lead back to the same record. */
  code?: RecordCode;
}

export interface HongMacroItem {
  key: string;
  name: string;
  /** Nothing for a macro that is not recorded. */
  option: HongMacroAction[];
  /** The two places in the macro area where the keyboard looks up the macro's actions. */
  indexArray: number[];
  index: number;
  /** Has no tile, but keeps its place. */
  isDelete: boolean;
}

export interface HongMacrosRow extends ProductItems<HongMacroItem> {
  /** The keyboard that holds these macros; older lists only know the model. */
  scopeKey?: string;
}
