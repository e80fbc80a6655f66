/** The colour at a place from 0 to 1: red, yellow, green, cyan, blue, magenta. */
export function spectrum(place: number): number[] {
  const channel = (shift: number) => {
    const distance = Math.abs(((place * 5 + shift) % 6) - 3);
    return Math.round(255 * Math.min(1, Math.max(0, distance - 1)));
  };
  return [channel(0), channel(4), channel(2)];
}
