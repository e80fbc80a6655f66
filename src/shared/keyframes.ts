interface KeyframeOf<Properties> {
  /** In ms; a list ascends. */
  time: number;
  properties: Properties;
}

export const easeInOutCubic = (t: number) => (t < 0.5 ? 4 * t ** 3 : 1 - (-2 * t + 2) ** 3 / 2);

const channels = (colour: string) => [1, 3, 5].map((at) => parseInt(colour.slice(at, at + 2), 16));

/** Both are "#" and six digits. */
export function interpolateColor(from: string, to: string, progress: number): string {
  const end = channels(to);
  return `#${
    channels(from)
      .map((start, at) => Math.round(start + (end[at] - start) * progress).toString(16).padStart(2, '0'))
      .join('')
  }`;
}

function between(from: unknown, to: unknown, progress: number): unknown {
  const later = progress < 0.5 ? from : to;
  if (typeof from === 'number' && typeof to === 'number') return from + (to - from) * progress;
  if (typeof from === 'string' && typeof to === 'string') {
    return from.startsWith('#') && to.startsWith('#') ? interpolateColor(from, to, progress) : later;
  }
  return Array.isArray(from) && Array.isArray(to) ? later : from;
}

/** Has the fields of `from`; what only `to` has is left out. */
export const interpolateProperties = <Properties extends object>(from: Properties, to: Properties, progress: number) =>
  Object.fromEntries(
    Object.entries(from).map(([name, value]) => [name, between(value, to[name as keyof Properties], progress)]),
  ) as Properties;

/** The properties of a shape at a moment of its timeline; nothing without keyframes. */
export function resolveKeyframeAt<Properties extends object>(
  keyframes: readonly KeyframeOf<Properties>[],
  currentTime: number,
): Properties | undefined {
  const last = keyframes.at(-1);
  if (!last) return undefined;
  if (currentTime >= last.time) return { ...last.properties };
  const previous = keyframes.findLast(({ time }) => time <= currentTime) ?? keyframes[0];
  const next = keyframes.find(({ time }) => time >= currentTime)!;
  if (previous.time === next.time) return { ...previous.properties };
  const progress = (currentTime - previous.time) / (next.time - previous.time);
  return interpolateProperties(previous.properties, next.properties, easeInOutCubic(progress));
}
