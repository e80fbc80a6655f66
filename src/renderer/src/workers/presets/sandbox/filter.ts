import { limits } from './limits';

const allowed =
  /^(blur|brightness|contrast|drop-shadow|grayscale|hue-rotate|invert|opacity|saturate|sepia|rgba?|hsla?)$/i;
const lengths = /([\d.]+(?:e[+-]?\d+)?)([a-z]*)/gi;

/** Ten blurs cost five seconds, and a filter can name an address: one blur of a sound size goes through. */
export function isSoundFilter(filter: string): boolean {
  if (/[\\/]/.test(filter)) return false;
  const functions = [...filter.matchAll(/([^\s(),]*)\(/g)].map(([, name]) => name);
  if (functions.length > limits.filters || !functions.every((name) => allowed.test(name))) return false;
  if (functions.filter((name) => /^(blur|drop-shadow)$/i.test(name)).length > 1) return false;
  return [...filter.replace(/#[\da-f]+/gi, '').matchAll(lengths)].every(([, value, unit]) =>
    /^(|deg|rad|turn|grad)$/i.test(unit) || (/^px$/i.test(unit) && Number(value) <= limits.blur)
  );
}
