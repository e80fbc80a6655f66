/** A call that began in an ended session, or has ended it: nobody may use its answer, and its user knows. */
export class SessionEnded extends Error {
  constructor(message = '登录已失效') {
    super(message);
  }
}

let current = 0;
const endings = new Set<() => void>();

export const session = {
  /** Taken at the start of each call and compared when its answer comes. */
  get current() {
    return current;
  },
  end(): void {
    current++;
    for (const ending of endings) ending();
  },
  onEnd: (ending: () => void) => void endings.add(ending),
  /** Throws for what began in an ended session. */
  check(began: number): void {
    if (began !== current) throw new SessionEnded();
  },
};
