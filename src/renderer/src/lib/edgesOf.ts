/** Where a part of a row begins and ends, on whole pixels: between two that share a pixel the ground shines through. */
export const edgesOf = (index: number, size: number): [start: number, end: number] => [
  Math.round(index * size),
  Math.round((index + 1) * size),
];
