/*
 * Shows the presets as a group of radio cards, each of which can be tried out on the keyboard
 * before it is applied. Resting the mouse on a card calls `tryOut` with its type, and leaving it
 * calls `tryOut` with `null`. A press opens a question; confirming hands the preset to
 * `changeToPreset`, cancelling ends the preview. Which card is checked follows from
 * `currentPresetType` alone, not from the press.
 */
import { Check, Gamepad2, type LucideIcon, Scale, Zap } from 'lucide-react';
import { type KeyboardEvent, useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { usesMouse } from '@/components/shell';
import { ConfirmDialog } from '@/components/ui';
import { useMedia } from '@/hooks/useMedia';
import { useQuestion } from '@/hooks/useQuestion';
import { changeToPreset } from '@/store/device';
import { tell } from '@/store/edits';
import { CurrentPresetType } from '@shared/keyboard';
import { useKeyTravelData } from '../state/KeyTravelData';
import './keyTravelPreset.css';

/**
 * The cards stand in this order, which is also the order of the arrow keys. `as const` keeps each
 * `key` a literal, so the translation keys built from it can be checked by type.
 */
const PRESET_DEFS = [
  { type: CurrentPresetType.BALANCE, key: 'balanced', icon: Scale },
  { type: CurrentPresetType.GAME, key: 'esports', icon: Gamepad2 },
  { type: CurrentPresetType.LIMIT, key: 'extreme', icon: Zap },
] as const;

interface PresetCardProps {
  title: string;
  desc: string;
  icon: LucideIcon;
  selected: boolean;
  onPreview: () => void;
  onPreviewLeave: () => void;
  onCommit: () => void;
}

/**
 * Holds no state of its own: a press only reports, and the check mark moves when `selected`
 * changes. Without a fine pointer the hover handlers are left out, so a tap does not start a
 * preview.
 */
function PresetCard({ title, desc, icon: Icon, selected, onPreview, onPreviewLeave, onCommit }: PresetCardProps) {
  const { t } = useTranslation();
  // A mouse can rest on something without pressing it.
  const isPointerFine = useMedia('(pointer: fine)');
  return (
    <button
      type="button"
      role="radio"
      aria-checked={selected}
      aria-label={t('keyboardDriver.keyTravel.presets.cardAriaTemplate', { title, desc })}
      onMouseEnter={isPointerFine ? onPreview : undefined}
      onMouseLeave={isPointerFine ? onPreviewLeave : undefined}
      onClick={onCommit}
    >
      <Icon strokeWidth={1.5} />
      <span>
        <b>{title}</b>
        <small>{desc}</small>
      </span>
      {selected && (
        <i className="check">
          <Check size={12} strokeWidth={3.5} />
        </i>
      )}
    </button>
  );
}

/**
 * Maps the arrows to siblings in the document, so the cards must stay direct neighbours within the
 * group.
 */
const neighbours: Record<string, 'nextElementSibling' | 'previousElementSibling'> = {
  ArrowRight: 'nextElementSibling',
  ArrowDown: 'nextElementSibling',
  ArrowLeft: 'previousElementSibling',
  ArrowUp: 'previousElementSibling',
};

/** The arrows only lead to a card: choosing one asks a question. */
function moveFocus(event: KeyboardEvent) {
  // Other keys keep their usual effect, such as Enter and Space pressing the card.
  if (!(event.key in neighbours)) return;
  // Keeps the arrows from scrolling the page as well.
  event.preventDefault();
  // There is no wrapping around: where no sibling follows in that direction, the focus stays.
  ((event.target as Element)[neighbours[event.key]] as HTMLElement | null)?.focus();
}

interface KeyTravelPresetProps {
  /** What the keyboard says that its travel is. */
  currentPresetType: number;
  /** Shows a preset on the keyboard; `null` shows the one in force. */
  tryOut: (type: number | null) => void;
}

/** Three setups for all keys at once. Resting on one shows it on the keyboard; a press asks before it is applied. */
export function KeyTravelPreset({ currentPresetType, tryOut }: KeyTravelPresetProps) {
  const { t } = useTranslation();
  const { typed } = useKeyTravelData();
  // Ends a preview when the presets go away, as no mouse leave can be counted on then.
  useEffect(() => () => tryOut(null), [tryOut]);
  // The first function applies the preset and has `tell` report a failure; the second runs on
  // cancelling and puts the travel in force back on show.
  const { ask, about, dialog } = useQuestion<{ type: CurrentPresetType; title: string }>(
    ({ type }) =>
      tell(changeToPreset(type, typed), {
        log: '应用预设失败:',
        failure: 'toast.applyPresetFailed',
      }),
    () => tryOut(null),
  );
  return (
    <div
      className="travel-presets"
      role="radiogroup"
      aria-label={t('keyboardDriver.keyTravel.presets.ariaLabel')}
      onKeyDown={moveFocus}
    >
      {PRESET_DEFS.map(({ type, key, icon }) => {
        const title = t(`keyboardDriver.keyTravel.presets.${key}.title`);
        // Opening the dialog can take the mouse off the card, so leaving it then must not end the
        // preview: the keyboard goes on showing the preset that is being asked about.
        return (
          <PresetCard
            key={type}
            title={title}
            desc={t(`keyboardDriver.keyTravel.presets.${key}.desc`)}
            icon={icon}
            selected={type === currentPresetType}
            onPreview={() => tryOut(type)}
            onPreviewLeave={() => dialog.open || tryOut(null)}
            onCommit={() => {
              // By keys: the mouse may still rest on another one.
              if (!usesMouse()) tryOut(null);
              // The title goes along with the type, so the dialog can name the preset without
              // looking it up.
              ask({ type, title });
            }}
          />
        );
      })}
      <ConfirmDialog
        danger
        {...dialog}
        title={t('keyboardDriver.keyTravel.presetConfirm.title')}
        about={t('keyboardDriver.keyTravel.presetConfirm.question', { presetTitle: about?.title })}
        cancel={t('keyboardDriver.keyTravel.presetConfirm.cancel')}
        act={t('keyboardDriver.keyTravel.presetConfirm.confirm')}
        working={t('keyboardDriver.keyTravel.presetConfirm.applying')}
      >
        <p className="text-destructive">{t('keyboardDriver.keyTravel.presetConfirm.warning')}</p>
      </ConfirmDialog>
    </div>
  );
}
