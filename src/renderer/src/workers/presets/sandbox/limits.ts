/** What a stranger's preset may use. Beyond these, one frame could hold up the computer or fill its memory. */
export const limits = {
  /** Milliseconds. */
  time: { load: 1000, setup: 10_000, render: 250, afterwards: 50 },
  /** An endless loop goes through them in a tenth of a second. */
  stepsToRead: 500,
  /** Of one array or text; the interpreter does not count their sum. */
  allocation: 64 * 2 ** 20,
  /** Of the interpreter as a whole. The rest above `busy` is for what this side puts into it. */
  memory: { most: 256 * 2 ** 20, busy: 192 * 2 ** 20 },
  /** From 128 KiB on the browser's own stack overflows first. */
  stack: 64 * 2 ** 10,
  jobs: 100,
  code: 1_000_000,
  /** Of a path. */
  points: 20_000,
  /** So many may lie anywhere. */
  fewPoints: 5000,
  /** Pixels that more of them may lead up and down in all, with the width of their line at each. */
  height: 500_000,
  dashes: 5000,
  /** Numbers in a list of dashes, which the browser doubles when they are odd. */
  dashList: 20,
  /** So many cost as much as drawing anything. */
  pointsOfWork: 50,
  /** Pixels that a curve may lie away, its line's width included. */
  reach: 100_000,
  /** The same by its own matrix, which may have moved it far away or squash it, times its points. */
  far: 8e9,
  saves: 1000,
  /** Drawings that clips may cost as much as. */
  clips: 20_000,
  text: 1000,
  /** All texts that are handed over at once. */
  texts: 1_000_000,
  error: 500,
  blur: 100,
  /** Functions of one filter: each goes over the whole surface. */
  filters: 10,
  surfaces: { count: 1000, side: 4096, pixels: 16_000_000 },
  read: 4_000_000,
  /** Of what it puts on the page's own stage. */
  stage: {
    shapes: 5000,
    /** Groups in groups: each can need a picture of its own. */
    levels: 20,
    /** Of one shape: lines, and dashes. */
    pieces: 2000,
    /** Its kit goes through them turn by turn. */
    angle: 1e6,
    /** Shadows, fills, or colours of a gradient. */
    parts: 20,
    /** Milliseconds that the page may be busy before it looks after its user. */
    slice: 40,
    /** Milliseconds that a frame may take. */
    frame: 50,
    /** So much later than that a preset may be in all, and so long may one drawing take. */
    patience: 600,
  },
} as const;
