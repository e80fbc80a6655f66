/** What a stranger's code threw, already as "Name: message". */
export class PresetError extends Error {
  override name = 'PresetError';
}

export const textOf = (error: unknown): string => (error instanceof PresetError ? error.message : String(error));
