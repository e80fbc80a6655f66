/** The keyboard took the request but does not hold what was written. */
export class NotTakenError extends Error {
  override name = 'NotTakenError';
}

/** The keyboard does not tell what an area holds, so the area can't be written back. */
export class UnreadableError extends Error {
  override name = 'UnreadableError';
}

/** The keyboard got another profile, was reset or opened anew: a change of its old settings must not reach the new ones. */
export class OutdatedError extends Error {
  override name = 'OutdatedError';
}
