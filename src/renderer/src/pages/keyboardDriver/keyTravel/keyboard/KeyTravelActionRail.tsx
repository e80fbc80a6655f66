import { RotateCcw } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { KeySelectionButtons } from '@/components/keyboard';
import { Button, ConfirmDialog } from '@/components/ui';
import { useOtherProfile } from '@/hooks/useOtherProfile';
import { restoreTravel } from '@/store/device';
import { tell } from '@/store/edits';
import { useKeyTravelData } from '../state/KeyTravelData';

/** Beside the keyboard: the factory's travel for all keys, and quick ways to select some. */
export function KeyTravelActionRail() {
  const { t } = useTranslation();
  const { selection } = useKeyTravelData();
  const [isAsking, setAsking] = useState(false);
  useOtherProfile(() => setAsking(false));
  const title = t('keyboardDriver.keyTravel.actions.restoreDefault');
  const restore = () => void tell(restoreTravel(), { log: '[KeyTravel] 恢复默认失败:', isQuiet: true });
  return (
    <>
      <Button title={title} onClick={() => setAsking(true)}>
        <RotateCcw />
        {title}
      </Button>
      <KeySelectionButtons selection={selection} page="keyTravel" />
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setAsking}
        danger
        title={title}
        about={t('keyboardDriver.keyTravel.actions.restoreDescription')}
        cancel={t('keyboardDriver.keyTravel.actions.cancel')}
        act={t('keyboardDriver.keyTravel.actions.confirm')}
        onAct={restore}
      />
    </>
  );
}
