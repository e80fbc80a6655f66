/*
 * Draws the modes as a radio group in which no choice is ever marked as checked: a click on a
 * button asks the page model to open a new editor of that mode. Arrow keys, Home and End only move
 * the focus. The focused button then reports its position to the state, which keeps a single
 * button in the tab order.
 */
import { type KeyboardEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AdvancedMode } from '@shared/keyboard';
import { useAdvancedKeyPage } from '../state/page';
import { openerName } from '../useFocusOnOpening';
import { modeIcons } from './modeIcons';
import './modePicker.css';

const modes = Object.keys(modeIcons) as AdvancedMode[];

/** Where a key leads from one of the choices; nothing for keys that move nothing. */
const steps: Readonly<Record<string, ((at: number) => number) | undefined>> = {
  ArrowRight: (at) => at + 1,
  ArrowDown: (at) => at + 1,
  ArrowLeft: (at) => at - 1,
  ArrowUp: (at) => at - 1,
  Home: () => 0,
  // Minus one means the last choice, as it wraps round in move.
  End: () => -1,
};

/** The six things that an advanced key can be. Choosing one opens its editor. */
export function AdvancedKeyModePicker() {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  const [stop, setStop] = useState(0);
  const title = t('keyboardDriver.advancedKey.addMode');

  const move = (event: KeyboardEvent) => {
    // Home gives 0, so the result is compared with undefined and not tested for being falsy.
    const next = steps[event.key]?.(stop);
    if (next === undefined) return;
    // Keeps the page from scrolling. Tab, Enter and Space have returned by now and act as usual.
    event.preventDefault();
    // With six modes, right of the last is 6 % 6 = 0, and left of the first is (-1 + 6) % 6 = 5.
    event.currentTarget.querySelectorAll<HTMLElement>('[role=radio]')[(next + modes.length) % modes.length].focus();
  };
  return (
    <section className="mode-picker">
      <h2>{title}</h2>
      <div role="radiogroup" aria-label={title} onKeyDown={move}>
        {modes.map((mode, at) => {
          const label = t(`keyboardDriver.advancedKey.modes.${mode}.label`);
          const about = t(`keyboardDriver.advancedKey.modes.${mode}.description`);
          return (
            <button
              key={mode}
              type="button"
              role="radio"
              aria-checked="false"
              aria-label={`${label}。${about}`}
              data-opens={openerName(mode)}
              tabIndex={at === stop ? 0 : -1}
              onFocus={() => setStop(at)}
              onClick={() => page.open(mode)}
            >
              {modeIcons[mode]}
              <span>
                <b>{label}</b>
                <small>{about}</small>
              </span>
            </button>
          );
        })}
      </div>
    </section>
  );
}
