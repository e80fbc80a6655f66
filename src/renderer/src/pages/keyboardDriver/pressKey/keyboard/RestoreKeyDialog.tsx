import { useTranslation } from 'react-i18next';
import { useLegends } from '@/components/keyboard';
import { useTranslateLayerLabel } from '@/components/keyboard/keyLabels';
import { ConfirmDialog } from '@/components/ui';
import type { LayoutKey } from '@/data/deviceConfig';
import type { Question } from '@/hooks/useQuestion';
import { useKeyboardStore } from '@/store/device';

/** Asks before a key of the shown layer gets its factory function back. */
export function RestoreKeyDialog({ item, ...question }: Question & { item: LayoutKey }) {
  const { t } = useTranslation();
  const { keyLegend } = useLegends();
  const layer = useTranslateLayerLabel()(useKeyboardStore((state) => state.currentLayer));
  return (
    <ConfirmDialog
      {...question}
      title={t('keyboardDriver.pressKey.restoreKey.title')}
      about={t('keyboardDriver.pressKey.restoreKey.description', { key: keyLegend(item.code ?? ''), layer })}
      cancel={t('keyboardDriver.pressKey.restoreKey.cancel')}
      act={t('keyboardDriver.pressKey.restoreKey.confirm')}
    />
  );
}
