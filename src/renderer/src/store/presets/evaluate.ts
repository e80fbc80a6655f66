import type { Evaluated } from './types';

/** Presets are read in a worker of their own. Until it is here, no code is one. */
let evaluate: (codes: string[]) => Promise<Evaluated[]> = async (codes) => codes.map(() => ({ error: '' }));
export const readPresetsWith = (reader: typeof evaluate) => void (evaluate = reader);

/** One answer for each code, in their order; a record may lack its code. */
export const evalPresetCodes = (codes: readonly unknown[]): Promise<Evaluated[]> =>
  evaluate(codes.map((code) => (typeof code === 'string' ? code : '')));

export const evalPresetCode = async (code: string): Promise<Evaluated> => (await evalPresetCodes([code]))[0];
