import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { SlotState } from './useSlotState';

type Hint = 'reserved' | 'advancedKey' | 'restoreArmed' | 'restoreHint';

/** What a click on a key would do, or why it does nothing. */
export function useHint(): (slot: SlotState, keyLabel: string, isArmed: boolean) => string {
  const { t } = useTranslation();

  // Ninety keys ask at each change of one of them.
  const textFor = useMemo(() => {
    const told = new Map<string, string>();
    return (hint: Hint, keyLabel: string) => {
      const id = `${hint} ${keyLabel}`;
      if (!told.has(id)) told.set(id, t(`keyboardDriver.pressKey.keyHints.${hint}`, { keyLabel }));
      return told.get(id)!;
    };
  }, [t]);

  return (slot, keyLabel, isArmed) => {
    switch (slot) {
      case 'reserved':
        return textFor('reserved', keyLabel);
      case 'locked':
        return t('toast.fnLayerLocked');
      case 'advanced':
        return textFor('advancedKey', keyLabel);
      case 'free':
        return textFor(isArmed ? 'restoreArmed' : 'restoreHint', keyLabel);
      default:
        return keyLabel;
    }
  };
}
