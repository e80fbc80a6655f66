export interface Tick {
  /** Every half millimetre; the ends; every tenth. Only the last have no label. */
  kind: 'major' | 'end' | 'minor';
  /** Percent of the scale's height from its top. */
  at: number;
  label?: string;
}

export interface Scale {
  ticks: readonly Tick[];
  /** Characters of the longest label. */
  labelWidth: number;
}

/** The last tick stands a little above the end of the scale. */
const SPAN = 99;

const labelOf = (value: number, decimals: number) => (value / 10 ** decimals).toFixed(decimals);

export const tickLabelWidthCh = (min: number, max: number, decimals: number) =>
  Math.max(labelOf(min, decimals).length, labelOf(max, decimals).length, decimals + 2);

/** Values are whole numbers, in units of the last decimal; `step` is in millimetres. */
export function generateTicksData(min: number, max: number, decimals: number, step: number): Scale {
  const ticks: Tick[] = [];
  const stride = Math.round(10 ** decimals * step);
  const tenth = 10 ** (decimals - 1);
  for (let value = min; stride > 0 && value <= max; value += stride) {
    const kind = value % (5 * tenth) === 0 ? 'major' : value === min || value === max ? 'end' : 'minor';
    if (kind === 'minor' && value % tenth !== 0) continue;
    const at = max > min ? (SPAN * (value - min)) / (max - min) : 0;
    ticks.push({ kind, at, label: kind === 'minor' ? undefined : labelOf(value, decimals) });
  }
  return { ticks, labelWidth: tickLabelWidthCh(min, max, decimals) };
}

interface Limits {
  inputValueFixed: number;
  rtInputValueFixed: number;
  prMin: number;
  prMax: number;
  fastPrMin: number;
  fastPrMax: number;
  baseDeadZoneMax: number;
  keyStepMarker: number;
  fastKeyStep: number;
}

/** The scales of all travel sliders, from limits in millimetres. */
export function computeAllTicks(limits: Limits) {
  const { inputValueFixed, rtInputValueFixed, keyStepMarker, fastKeyStep } = limits;
  const scale = (min: number, max: number, decimals: number, step: number) =>
    generateTicksData(Math.round(10 ** decimals * min), Math.round(10 ** decimals * max), decimals, step);
  const deadZone = scale(0, limits.baseDeadZoneMax, inputValueFixed, keyStepMarker);
  return {
    standard: scale(limits.prMin, limits.prMax, inputValueFixed, keyStepMarker),
    fast: scale(limits.fastPrMin, limits.fastPrMax, rtInputValueFixed, fastKeyStep),
    baseDeadZone: deadZone,
    topDeadZone: deadZone,
  };
}
