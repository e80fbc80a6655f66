/*
 * Offers a reset of the travel settings and the selection buttons next to the keyboard. The reset
 * button only asks; `restoreTravel` runs after the dialog is confirmed.
 */
import { RotateCcw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { KeySelectionButtons } from '@/components/keyboard';
import { Button, ConfirmDialog } from '@/components/ui';
import { useQuestion } from '@/hooks/useQuestion';
import { restoreTravel } from '@/store/device';
import { tell } from '@/store/edits';
import { useKeyTravelData } from '../state/KeyTravelData';

/** Beside the keyboard: the factory's travel for all keys, and quick ways to select some. */
export function KeyTravelActionRail() {
  const { t } = useTranslation();
  // The same selection that the custom view reads, so these buttons also decide whether its panel
  // or its empty state shows. It needs the `KeyTravelDataProvider` above it.
  const { selection } = useKeyTravelData();
  // `void` drops the promise, so the question gets nothing to wait for.
  const restore = useQuestion(() => void tell(restoreTravel(), { log: '[KeyTravel] 恢复默认失败:', isQuiet: true }));
  const title = t('keyboardDriver.keyTravel.actions.restoreDefault');
  return (
    <>
      <Button title={title} onClick={() => restore.ask()}>
        <RotateCcw />
        {title}
      </Button>
      <KeySelectionButtons selection={selection} page="keyTravel" />
      <ConfirmDialog
        {...restore.dialog}
        danger
        title={title}
        about={t('keyboardDriver.keyTravel.actions.restoreDescription')}
        cancel={t('keyboardDriver.keyTravel.actions.cancel')}
        act={t('keyboardDriver.keyTravel.actions.confirm')}
      />
    </>
  );
}
