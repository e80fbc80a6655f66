import { useStore } from 'zustand';
import type { TextKey } from '@/locales';
import { useLightPage } from '../lightPage';
import { quickColors } from '../lightTables';
import { EffectColorPanel } from './EffectColorPanel';

interface LightColourProps {
  /** What gets the colour, as the page's drafts name it. */
  lights: readonly string[];
  stored?: string;
  disabled: boolean;
  /** Why it is, where the user can change that. */
  why?: string | false;
  /** Told of every colour, before it is saved. */
  onChoose?: (colour: string) => void;
  save: (colour: string) => Promise<unknown>;
}

/** Why the colour of an effect can't be chosen, if it can't. */
export function whyNoColour(t: (key: TextKey) => string, hasColour: boolean, isRainbow: boolean) {
  if (!hasColour) return t('keyboardDriver.lightEffect.params.colorNeedsOtherEffect');
  return isRainbow && t('keyboardDriver.lightEffect.params.colorNeedsCustomMode');
}

const quick = quickColors.map(({ color }) => color);

/** Chooses the colour of a light: shown at once, saved when the picker rests. */
export function LightColour({ lights, stored, disabled, why, onChoose, save }: LightColourProps) {
  const { drafts, waiting } = useLightPage();
  const draft = useStore(drafts.shown, ({ chosen }) => chosen.get(lights[0] ?? '')?.value);
  const show = (colour: string, change: Promise<unknown>) => {
    onChoose?.(colour);
    drafts.show(lights, colour, change);
  };
  return (
    <EffectColorPanel
      disabled={disabled}
      why={why}
      displayColor={onChoose ? stored : draft ?? stored}
      quickColors={quick}
      onColorChange={(colour) => show(colour, waiting.colour.run(() => save(colour)))}
      onColorChoose={(colour) => {
        waiting.colour.cancel();
        show(colour, save(colour));
      }}
    />
  );
}
