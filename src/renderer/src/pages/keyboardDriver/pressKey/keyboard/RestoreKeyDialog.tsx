import { useTranslation } from 'react-i18next';
import { ConfirmDialog } from '@/components/ui';
import type { LayoutKey } from '@/data/deviceConfig';
import { useTranslateLayerLabel } from '@/hooks/keyLabels';
import { useKeyboardStore } from '@/store/device';
import { restoreKeySlotToDefault } from '@/store/keymap';
import { tileName } from './useCapLook';
import { useLast } from './useLast';

interface RestoreKeyDialogProps {
  /** The key in question; null closes the dialog. */
  item: LayoutKey | null;
  onClose: () => void;
}

/** Asks before a key of the shown layer gets its factory function back. */
export function RestoreKeyDialog({ item, onClose }: RestoreKeyDialogProps) {
  const { t } = useTranslation();
  const layer = useTranslateLayerLabel()(useKeyboardStore((state) => state.currentLayer));
  const shown = useLast(item);
  const key = shown ? tileName(shown) : '';
  return (
    <ConfirmDialog open={item !== null} onOpenChange={onClose}
      title={t('keyboardDriver.pressKey.restoreKey.title')}
      about={t('keyboardDriver.pressKey.restoreKey.description', { key, layer })}
      cancel={t('keyboardDriver.pressKey.restoreKey.cancel')} act={t('keyboardDriver.pressKey.restoreKey.confirm')}
      onAct={() => void restoreKeySlotToDefault(item!.index!)} />
  );
}
