/*
 * Offers to reset the keyboard to its factory settings, after a confirmation. The button only
 * opens the dialog; confirming it runs `reset`, which sends resetKeyboard through `tell` for the
 * log entry and the messages.
 */
import { RotateCcw } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SettingCard } from '@/components/sections';
import { Button, ConfirmDialog } from '@/components/ui';
import { resetKeyboard, useOnBoardStore } from '@/store/device';
import { tell } from '@/store/edits';
import { isInvalidSnCode } from '@/store/profiles';

const texts = 'keyboardDriver.setting.factoryReset';

/**
 * Returns the promise of `tell`, which the dialog receives through `onAct` along with a text for
 * the time of working.
 */
const reset = () => tell(resetKeyboard(), {
  log: '[Setting] 恢复出厂设置失败:',
  failure: 'toast.factoryResetFailed',
  success: { text: 'toast.factoryResetSuccess' },
});

export function RestoreFactorySettingsCard({ titleId }: { titleId: string }) {
  const { t } = useTranslation();
  const [isAsking, setAsking] = useState(false);
  // Shown only if it passes isInvalidSnCode. The reset does not depend on it and is offered
  // without a serial number too.
  const snCode = useOnBoardStore((state) => state.snCode);
  // Unlike the dialogs of ProfileCard, this one is not marked `dismissible`.
  return (
    <SettingCard
      titleId={titleId}
      title={t(`${texts}.title`)}
      className="is-tall"
      action={
        <Button onClick={() => setAsking(true)}>
          <RotateCcw />
          {t(`${texts}.resetButton`)}
        </Button>
      }
    >
      {!isInvalidSnCode(snCode) && (
        <p>
          {t(`${texts}.uidLabel`)} <span className="font-mono text-xs selectable">{snCode}</span>
        </p>
      )}
      <p className="ui-help">{t(`${texts}.description`)}</p>
      <ConfirmDialog
        danger
        open={isAsking}
        onOpenChange={setAsking}
        title={t(`${texts}.dialogTitle`)}
        about={t(`${texts}.dialogDescription`)}
        cancel={t(`${texts}.cancel`)}
        act={t(`${texts}.confirm`)}
        working={t(`${texts}.processing`)}
        onAct={reset}
      />
    </SettingCard>
  );
}
