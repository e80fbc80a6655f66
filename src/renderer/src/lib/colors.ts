/** Hue in degrees, saturation and lightness in percent; not rounded. */
export interface Hsl {
  h: number;
  s: number;
  l: number;
}

/** A colour of the form #rrggbb. */
export function hexToHsl(hex: string): Hsl {
  const [r, g, b] = [1, 3, 5].map((at) => parseInt(hex.slice(at, at + 2), 16) / 255);
  const max = Math.max(r, g, b);
  const min = Math.min(r, g, b);
  const l = (max + min) / 2;
  if (max === min) return { h: 0, s: 0, l: l * 100 };
  const d = max - min;
  const s = l > 0.5 ? d / (2 - max - min) : d / (max + min);
  const sector = max === r ? (g - b) / d + (g < b ? 6 : 0) : max === g ? (b - r) / d + 2 : (r - g) / d + 4;
  return { h: sector * 60, s: s * 100, l: l * 100 };
}

/** Red, green and blue as whole numbers from 0 to 255. */
export function hslToRgb(h: number, s: number, l: number): [number, number, number] {
  const light = l / 100;
  const a = (s / 100) * Math.min(light, 1 - light);
  const channel = (n: number) => {
    const k = (n + h / 30) % 12;
    return Math.round((light - a * Math.max(-1, Math.min(k - 3, 9 - k, 1))) * 255);
  };
  return [channel(0), channel(8), channel(4)];
}

/** Spares the drawing context a colour that fades to nothing: it reads hsla texts as they come. */
export const hsla = (h: number, s: number, l: number, a: number) => `hsla(${h}, ${s}%, ${l}%, ${a})`;
