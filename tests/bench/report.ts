/** One figure beside what the machine could do at best in the same run. */
export interface Measure {
  what: string;
  ours: number;
  /** The empty page, the bare loop, the bare socket. */
  bare: number;
  unit: string;
  /** Where the budget is an amount on top of the bare figure, not a multiple of it. */
  added?: boolean;
  /** What we allow ourselves, in words. */
  budget: string;
}

export type Report = (measure: Measure) => void;

export function median(values: number[]): number {
  const sorted = [...values].sort((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)]!;
}

/** The mean of the middle half: nearer than the median where the clock shows only tenths of a millisecond. */
export function middle(values: number[]): number {
  const sorted = [...values].sort((a, b) => a - b);
  const half = sorted.slice(Math.floor(sorted.length / 4), Math.ceil((3 * sorted.length) / 4));
  return half.reduce((sum, value) => sum + value, 0) / half.length;
}

const figure = (value: number) => (value < 10 ? value.toFixed(2) : Math.round(value).toString());

export const print: Report = ({ what, ours, bare, unit, added, budget }) => {
  const compared = added ? `${figure(ours - bare)} more` : `${(ours / bare).toFixed(2)} times`;
  process.stdout.write(
    `${what}: ${figure(ours)} ${unit}, bare ${figure(bare)} ${unit}: ${compared} (budget: ${budget})\n`,
  );
};
