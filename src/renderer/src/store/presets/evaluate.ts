import { evalPresetCodes as evaluate, type Evaluated } from '@/workers/presets';

/** One answer for each code, in their order; a record may lack its code. */
export const evalPresetCodes = (codes: readonly unknown[]): Promise<Evaluated[]> =>
  evaluate(codes.map((code) => (typeof code === 'string' ? code : '')));

export const evalPresetCode = async (code: string): Promise<Evaluated> => (await evalPresetCodes([code]))[0];
