import { deviceConfigList } from '@/data/deviceConfig';

/** The colours of a board from left to right. */
type ProductLight = readonly string[];

const warm: ProductLight = [
  'oklch(0.856 0.117 84)',
  'oklch(0.788 0.146 60.8)',
  'oklch(0.709 0.175 36.7)',
  'oklch(0.618 0.188 11.9)',
  'oklch(0.495 0.175 334)',
];
const cool: ProductLight = [
  'oklch(0.9 0.03 210)',
  'oklch(0.87 0.05 217)',
  'oklch(0.83 0.07 224)',
  'oklch(0.79 0.09 231)',
  'oklch(0.75 0.11 238)',
];

/** Neighbours in the catalogue are told apart by their light, and each model keeps its own. */
export const lightOf = (productId: number): ProductLight =>
  deviceConfigList.findIndex(({ identity }) => identity.productId === productId) % 2 ? warm : cool;

/** How the light fades with the distance, so that no edge shows. */
const fading = [[1, 0], [0.85, 25], [0.52, 50], [0.18, 75], [0, 100]];

const wash = (colour: string, place: number) => {
  const stops = fading.map(([share, at]) => `oklch(from ${colour} l c h / calc(var(--wash) * ${share})) ${at}%`);
  return `radial-gradient(36% 46% at ${place}% 54%, ${stops.join(', ')})`;
};

/** The same light on the desk, in three pools. */
export const washes = ([, left, middle, right, far]: ProductLight) => ({
  '--left': wash(left, 36),
  '--middle': wash(middle, 50),
  '--right': wash(`color-mix(in oklab, ${right}, ${far})`, 64),
});
