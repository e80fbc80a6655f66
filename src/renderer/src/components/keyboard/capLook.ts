import type { LucideIcon } from 'lucide-react';
import type { ComponentType } from 'react';
import type { AdvancedMode } from '@shared/keyboard';
import type { Rgb } from './ink';

/** How sensitive rapid trigger is set: the colour of its bar. */
export type SensitivityTier = 'alarm' | 'middle' | 'calm';

/** Press and release sensitivity, small under the value. */
interface QuickTravel {
  press: string;
  release: string;
  tier: SensitivityTier;
  pressTitle?: string;
  releaseTitle?: string;
}

/** One light under a cap. Without a colour it is dark. */
export interface CapLight {
  color?: Rgb;
  selected?: boolean;
  /** Has the check mark, which a frame alone does not bring. */
  checked?: boolean;
  title?: string;
}

/** What is printed on a cap: letters, a picture, or the cover of a custom key, which is null when it has none. */
export type KeyFace =
  /** `second` is the second symbol, small above the text. */
  | { text: string; second?: string }
  | { icon: LucideIcon; caption?: string }
  | { cover: string | null; caption: string };

/**
 * Everything that one cap shows. The parts add up: a selected key keeps its badge, its value and its colour.
 * Caps are compared by value, so a page may build these records anew each time.
 */
export interface CapLook {
  /** The accessible name, with the state in words. */
  name: string;
  title?: string;
  /** Lines of a tooltip above the cap. */
  tip?: string;
  face?: KeyFace;

  /** Missing on a key that cannot be selected. */
  selected?: boolean;
  /** Drawn only: no focus, no press, no drop. */
  passive?: boolean;
  /** Refused: passive, and says so. */
  inert?: boolean;
  advanced?: AdvancedMode;
  /** Does something else than from the factory. */
  modified?: boolean;
  /** The next click asks for a restore. */
  armed?: boolean;
  /** What it shows was chosen, but is not on the keyboard yet. */
  onItsWay?: boolean;

  /** A figure at the bottom left. */
  value?: string;
  rapidTrigger?: SensitivityTier;
  quick?: QuickTravel;
  calibration?: 'todo' | 'done';
  /** A small picture at the bottom right, on the ground that a class gives it. */
  corner?: { icon: ComponentType; ground?: string };

  paint?: Rgb;
  lights?: readonly CapLight[];
}

/** What stands at the top right, beside the legend. */
export const markOf = ({ modified, calibration, rapidTrigger }: CapLook) =>
  calibration === 'done' ? 'tick' : rapidTrigger ? 'bar' : modified ? 'dot' : undefined;

/** What is printed on a cap and painted there, for whoever hears its name alone. */
export function describe({ name, title, face, advanced, lights, paint = lights?.[0]?.color }: CapLook): string {
  const printed = face && ('text' in face ? face.text : face.caption);
  const colour = paint && `R ${paint[0]} G ${paint[1]} B ${paint[2]}`;
  const parts = new Set([printed, advanced?.toUpperCase(), colour, title]);
  return [...parts].filter((part) => part && part !== name).join(', ');
}

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null;

export function sameData(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (!isRecord(one) || !isRecord(other)) return false;
  const names = Object.keys(one);
  return names.length === Object.keys(other).length && names.every((name) => sameData(one[name], other[name]));
}
