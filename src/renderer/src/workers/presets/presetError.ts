/** What a stranger's code threw, already as "Name: message". */
export class PresetError extends Error {
  override name = 'PresetError';
}

/** A limit of the sandbox, named as the interpreter names its own: time, memory, stack. */
export class LimitError extends Error {
  override name = 'InternalError';
}

export const breaksLimit = (message: string): boolean => message.startsWith('InternalError');

/** For what is missing in a picture that is drawn all the same. */
export const leftOut = (what: string): string => `RangeError: left out, beyond a limit: ${what}`;

/** A busy computer can make a good preset late, too. */
export const isLate = (message: string): boolean => breaksLimit(message) && /interrupted|took too long/.test(message);

export const textOf = (error: unknown): string => (error instanceof PresetError ? error.message : String(error));
