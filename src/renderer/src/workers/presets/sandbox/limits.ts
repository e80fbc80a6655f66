/** What a stranger's preset may use. Beyond these, one frame could hold up the computer or fill its memory. */
export const limits = {
  /** Milliseconds. */
  time: { load: 1000, read: 300, render: 250, afterwards: 50 },
  memory: 64 * 2 ** 20,
  /** Pixels that a preset reads lie beside its own memory. */
  wholeMemory: { most: 512 * 2 ** 20, reading: 384 * 2 ** 20 },
  /** From 128 KiB on the browser's own stack overflows first. */
  stack: 64 * 2 ** 10,
  jobs: 100,
  code: 1_000_000,
  points: 5000,
  saves: 1000,
  text: 1000,
  /** All texts that are handed over at once. */
  texts: 1_000_000,
  error: 500,
  blur: 100,
  surfaces: { count: 1000, side: 4096, pixels: 16_000_000 },
  read: 4_000_000,
} as const;
