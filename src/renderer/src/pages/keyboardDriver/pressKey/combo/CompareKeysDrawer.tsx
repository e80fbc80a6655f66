/*
 * Edits one combination in a bottom sheet, for a new item as well as an existing one. Modifiers
 * and main key are kept as a local draft, and the caller hears of them only on saving. The draft
 * is filled once on mount, so showing another combination needs a new instance.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BoardKeys, KeyName, modifiers } from '@/components/keyboard';
import { Button, cn, Sheet } from '@/components/ui';
import { appToast } from '@/locales/appToast';
import type { ComboKeyItem } from '@/store/comboKeys';

/**
 * Codes refused as the main key: `pick` answers them with a toast and keeps the earlier choice.
 * They belong in the row of toggles instead.
 */
const IGNORE_MAIN_KEY_PICK_CODES: readonly string[] = [
  'ControlLeft',
  'ControlRight',
  'ShiftLeft',
  'ShiftRight',
  'AltLeft',
  'AltRight',
  'MetaLeft',
  'MetaRight',
];

interface ModifierTogglesProps {
  chosen: string[];
  onChange: (chosen: string[]) => void;
}

/**
 * Holds no state of its own. Each click passes on a new array, without the code or with it at the
 * end, so the order is that of the clicks.
 */
function ModifierToggles({ chosen, onChange }: ModifierTogglesProps) {
  const { t } = useTranslation();
  return (
    <div className="modifiers">
      {modifiers.map(({ code, legend }) => {
        const isChosen = chosen.includes(code);
        const act = isChosen ? 'modifierAriaDeselect' : 'modifierAriaSelect';
        return (
          <Button
            key={code}
            aria-pressed={isChosen}
            aria-label={t(`keyboardDriver.pressKey.combo.${act}`, { name: legend })}
            onClick={() => onChange(isChosen ? chosen.filter((other) => other !== code) : [...chosen, code])}
          >
            {legend}
          </Button>
        );
      })}
    </div>
  );
}

interface CompareKeysDrawerProps {
  /** The combination to change; a new one without it. */
  edited?: ComboKeyItem;
  open: boolean;
  onClose: () => void;
  onSave: (item: ComboKeyItem) => void;
}

/** Puts a combination together: modifiers above, the main key from a whole keyboard below. */
export function CompareKeysDrawer({ edited, open, onClose, onSave }: CompareKeysDrawerProps) {
  const { t } = useTranslation();
  // `useState` takes its start value only at the first render, so a later change of `edited` is
  // not picked up here.
  const [currentKey, setCurrentKey] = useState(edited?.currentKey ?? []);
  const [keydownCode, setKeydownCode] = useState(edited?.keydownCode);

  // Sorted first, because the order of clicks does not matter: Shift then Control equals Control
  // then Shift. `toSorted` copies, which leaves state and item untouched. For a new combination
  // both sides start as an empty string, so an untouched sheet counts as unchanged.
  const isChanged = keydownCode !== edited?.keydownCode
    || String(currentKey.toSorted()) !== String(edited?.currentKey.toSorted() ?? []);
  const pick = (code: string) => {
    if (IGNORE_MAIN_KEY_PICK_CODES.includes(code)) appToast.error('toast.selectMainKey');
    else setKeydownCode(code);
  };
  // Runs only from a button that is disabled until there is a main key and at least one modifier,
  // which is what the `!` relies on. The sheet closes at once, without waiting to learn whether
  // saving worked.
  const save = () => {
    onSave({ keydownCode: keydownCode!, currentKey });
    onClose();
  };
  return (
    <Sheet
      side="bottom"
      open={open}
      onOpenChange={onClose}
      close={t('common.close')}
      keeps={isChanged}
      className="combo-sheet"
      title={t(`keyboardDriver.pressKey.combo.${edited ? 'editTitle' : 'createTitle'}`)}
      about={t('keyboardDriver.pressKey.combo.description')}
    >
      <div className="combo-parts">
        <ModifierToggles chosen={currentKey} onChange={setCurrentKey} />
        <Plus />
        <output className={cn('target', keydownCode && 'is-chosen')}>
          {keydownCode ? <KeyName code={keydownCode} /> : t('keyboardDriver.pressKey.combo.mainKeyPlaceholder')}
        </output>
        <Button look="primary" disabled={!keydownCode || !currentKey.length} onClick={save}>
          {t('keyboardDriver.pressKey.combo.save')}
        </Button>
      </div>
      <div className="keys">
        <BoardKeys maxWidthPx={null} draggable={false} picked={keydownCode} onKeyClick={pick} />
      </div>
    </Sheet>
  );
}
