import { useTranslation } from 'react-i18next';
import { useTranslateLayerLabel } from '@/components/keyboard/keyLabels';
import { ConfirmDialog } from '@/components/ui';
import type { LayoutKey } from '@/data/deviceConfig';
import { useKeyboardStore } from '@/store/device';
import { restoreKeySlotToDefault } from '@/store/keymap';
import { tileName } from './useCapLook';

interface RestoreKeyDialogProps {
  open: boolean;
  item: LayoutKey;
  onClose: () => void;
}

/** Asks before a key of the shown layer gets its factory function back. */
export function RestoreKeyDialog({ open, item, onClose }: RestoreKeyDialogProps) {
  const { t } = useTranslation();
  const layer = useTranslateLayerLabel()(useKeyboardStore((state) => state.currentLayer));
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={onClose}
      title={t('keyboardDriver.pressKey.restoreKey.title')}
      about={t('keyboardDriver.pressKey.restoreKey.description', { key: tileName(item), layer })}
      cancel={t('keyboardDriver.pressKey.restoreKey.cancel')}
      act={t('keyboardDriver.pressKey.restoreKey.confirm')}
      onAct={() => void restoreKeySlotToDefault(item.index!)}
    />
  );
}
