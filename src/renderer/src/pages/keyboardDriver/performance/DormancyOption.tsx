/*
 * Sets one inactivity timer, either by a preset button or by a number typed into a field. Both
 * ways end in `apply`, which drops the typed draft, clamps the minutes and hands them to `choose`,
 * whose callback saves them. Typing alone changes only local state, so nothing is saved before
 * Enter or the apply button.
 */
import type { LucideIcon } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button, TextField, useChoice } from '@/components/ui';
import { useKeyboardSetting } from '@/store/device';
import type { SettingName } from '@shared/keyboard';
import { save } from './save';

/**
 * Only settings whose names end in `Minutes` fit, so a timer named otherwise is refused at compile
 * time.
 */
export type Timer = Extract<SettingName, `${string}Minutes`>;

/**
 * Matched by position with the translated `presets` list, so both need the same order.
 */
const PRESET_MINUTES = [2, 5, 10, 30];
const [AT_LEAST, AT_MOST] = [1, 1000];
const texts = 'keyboardDriver.performance.dormancy';

/**
 * Zero and NaN are both falsy and give an empty field, which covers a field that was just cleared.
 */
const withoutZero = (minutes: number) => (minutes ? String(minutes) : '');

interface DormancyOptionProps {
  timer: Timer;
  title: string;
  icon: LucideIcon;
}

/** After how many minutes something is switched off. */
export function DormancyOption({ timer, title, icon: Icon }: DormancyOptionProps) {
  const { t } = useTranslation();
  const held = useKeyboardSetting(timer);
  const { shown, mark, choose } = useChoice(held, (minutes: number) => save({ [timer]: minutes }));
  // `over` keeps the value that was shown while typing. With 45 typed over 10, the field says 45
  // until `shown` is no longer 10.
  const [typed, setTyped] = useState<{ text: string; over: number } | null>(null);
  // What was typed is gone as soon as the keyboard has another time than the user last chose.
  const text = typed?.over === shown ? typed.text : withoutZero(shown);
  // Empty text parses to NaN and becomes 0, which disables the button and makes Enter do nothing.
  const minutes = Number.parseInt(text, 10) || 0;

  const apply = (next: number) => {
    setTyped(null);
    // The field's `min` and `max` do not stop typed numbers, so the limits are enforced here: 5000
    // becomes 1000 and -3 becomes 1.
    choose(Math.min(AT_MOST, Math.max(AT_LEAST, next)));
  };
  const presets = t(`${texts}.presets`, { returnObjects: true });
  return (
    <div className="sleep-timer" role="group" aria-label={title}>
      <Icon />
      <span>{title}</span>
      <div className="ui-segment">
        {PRESET_MINUTES.map((preset, at) => (
          <button
            key={preset}
            type="button"
            aria-pressed={preset === shown}
            {...(preset === shown && mark)}
            onClick={() => apply(preset)}
          >
            {presets[at] ?? preset}
          </button>
        ))}
      </div>
      <TextField
        size="sm"
        type="number"
        min={AT_LEAST}
        max={AT_MOST}
        step={1}
        name={t(`${texts}.customLabel`)}
        value={text}
        onValueChange={(value) => setTyped({ text: withoutZero(Number.parseInt(value, 10)), over: shown })}
        // Whoever scrolls the page means the page.
        onWheel={({ currentTarget }) => currentTarget.blur()}
        onKeyDown={({ key }) => key === 'Enter' && minutes && apply(minutes)}
        {...mark}
      />
      <Button size="sm" disabled={!minutes} onClick={() => apply(minutes)}>{t(`${texts}.apply`)}</Button>
    </div>
  );
}
