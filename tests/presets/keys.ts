/** The keys of an 87-key keyboard, row by row: how wide each is, and below 0 how wide a gap. */
const rows: [top: number, ...widths: number[]][] = [
  [0, 1, -1, 1, 1, 1, 1, -0.5, 1, 1, 1, 1, -0.5, 1, 1, 1, 1, -0.25, 1, 1, 1],
  [1.25, ...Array<number>(13).fill(1), 2, -0.25, 1, 1, 1],
  [2.25, 1.5, ...Array<number>(12).fill(1), 1.5, -0.25, 1, 1, 1],
  [3.25, 1.75, ...Array<number>(11).fill(1), 2.25],
  [4.25, 2.25, ...Array<number>(10).fill(1), 2.75, -1.25, 1],
  [5.25, 1.25, 1.25, 1.25, 6.25, 1.25, 1.25, 1.25, 1.25, -0.25, 1, 1, 1],
];

const UNIT = 40;
const LEFT = (800 - 18.25 * UNIT) / 2;
const TOP = (500 - 6.25 * UNIT) / 2;

/** As large as the preview shows a keyboard on its stage. */
export const keys = rows.flatMap(([top, ...widths]) => {
  let left = 0;
  return widths.flatMap((width) => {
    const x = left;
    left += Math.abs(width);
    return width < 0 ? [] : [{ x: LEFT + x * UNIT, y: TOP + top * UNIT, width: width * UNIT, height: UNIT }];
  });
});
