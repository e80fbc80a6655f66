/** The keyboard took the request but does not hold what was written. */
export class NotTakenError extends Error {
  override name = 'NotTakenError';
}

/** The keyboard does not tell what an area holds, so the area can't be written back. */
export class UnreadableError extends Error {
  override name = 'UnreadableError';
}

/** Another profile was chosen on the keyboard, or it was reset: a change of its old settings must not reach others. */
export class ReplacedError extends Error {
  override name = 'ReplacedError';
}
