import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useLegends } from '@/components/keyboard';
import { useTranslateLayerLabel } from '@/components/keyboard/keyLabels';
import { useOwnCode } from '@/components/keyboard/useTypedTable';
import { ConfirmDialog } from '@/components/ui';
import type { LayoutKey } from '@/data/deviceConfig';
import type { Question } from '@/hooks/useQuestion';
import { useKeyboardStore } from '@/store/device';
import { layerTables } from '@/store/keymap';
import { isAdvancedKeyTriplet, PAIR_MODES } from '@shared/keyboard';

/** Asks before a key of the shown layer gets its factory function back, and so does the other one of a pair. */
export function RestoreKeyDialog({ item, ...question }: Question & { item: LayoutKey }) {
  const { t } = useTranslation();
  const { keyLegend } = useLegends();
  const ownCode = useOwnCode();
  const currentLayer = useKeyboardStore((state) => state.currentLayer);
  const layer = useTranslateLayerLabel()(currentLayer);
  // As it was asked: with a yes an advanced function is gone.
  const [table] = useState(() => useKeyboardStore.getState()[layerTables[currentLayer].current]);
  return (
    <ConfirmDialog
      {...question}
      danger={isAdvancedKeyTriplet(table, item.index!)}
      title={t('keyboardDriver.pressKey.restoreKey.title')}
      about={PAIR_MODES.includes(table[item.index!])
        ? t('keyboardDriver.advancedKey.deleteDialog.descriptionMultiple')
        : t('keyboardDriver.pressKey.restoreKey.description', {
          key: keyLegend(ownCode(item.index!) ?? item.code ?? ''),
          layer,
        })}
      cancel={t('keyboardDriver.pressKey.restoreKey.cancel')}
      act={t('keyboardDriver.pressKey.restoreKey.confirm')}
    />
  );
}
