/** What a stranger's code threw, already as "Name: message". */
export class PresetError extends Error {
  override name = 'PresetError';
}

/** A limit of the sandbox, named as the interpreter names its own: time, memory, stack. */
export class LimitError extends Error {
  override name = 'InternalError';
}

export const breaksLimit = (message: string): boolean => message.startsWith('InternalError');

export const textOf = (error: unknown): string => (error instanceof PresetError ? error.message : String(error));
