interface TravelDefaults {
  defaultPressMarker: number;
  defaultReleaseMarker: number;
  defaultFastTiggerEn: number;
  defaultFastPressMarker: number;
  defaultFastReleaseMarker: number;
  defaultAxis: number;
  defaultBaseDeadZone: number;
  defaultTopDeadZone: number;
  keyTravelStep: number;
  keyTraveSize: number;
}

const RAPID_TRIGGER_BIT = 14;
const LONGEST_RECORD = 12;

/**
 * The record of `words` (press, release, rapid trigger on, its press and release, switch type over dead zone, and for
 * long records the top dead zone) for every key of an area of `n` bytes.
 */
export function repeatArray(words: readonly number[], n: number, keyTravelStep: number): number[] {
  const [press, release, rapid, rapidPress, rapidRelease, axis, topDeadZone] = words;
  const flagged = (rapidPress & ~(1 << RAPID_TRIGGER_BIT)) | (rapid << RAPID_TRIGGER_BIT);
  const record = [press, release, flagged, rapidRelease, axis, ...(keyTravelStep > 10 ? [topDeadZone] : [])]
    .flatMap((word) => [word & 0xff, (word >> 8) & 0xff]);
  return Array.from({ length: Math.ceil(n / keyTravelStep) }, () => record).flat();
}

/** The whole travel area as it left the factory. Records of unknown length give none: a guess would scramble it. */
export function buildDefaultKeyTravelTemplate(info: TravelDefaults): number[] {
  if (info.keyTravelStep > LONGEST_RECORD) return [];
  const words = [
    info.defaultPressMarker, info.defaultReleaseMarker, info.defaultFastTiggerEn, info.defaultFastPressMarker,
    info.defaultFastReleaseMarker, (info.defaultAxis << 12) | info.defaultBaseDeadZone, info.defaultTopDeadZone,
  ];
  return repeatArray(words, info.keyTraveSize, info.keyTravelStep);
}

/** The grid point nearest to `value`, the lower one from halfway, within the limits. */
export function snap(value: number, min: number, max: number, step: number): number {
  const steps = Math.ceil((value - min) / step - 0.5);
  return Math.min(max, Math.max(min, Number((min + steps * step).toFixed(10))));
}
