/*
 * Lists the conflicts that the firmware session found, each as a translated label, in a confirm
 * dialog. The session decides when it is open; closing calls `cancelPreflight` and confirming
 * calls `confirmPreflightAndStart`.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ConfirmDialog } from '@/components/ui';
import type { TextKey } from '@/locales';
import { type PreflightConflict, useFirmwareUpgradeSession } from '@/store/firmware';

const CONFLICT_LABEL_KEY: Record<PreflightConflict, TextKey> = {
  music: 'keyboardDriver.setting.firmware.preflightConflictLabels.music',
  preview: 'keyboardDriver.setting.firmware.preflightConflictLabels.preview',
};

/** Asks before an upgrade stops what lights the keyboard. */
export function FirmwareUpgradePreflightDialog() {
  const { t } = useTranslation();
  const { showPreflightDialog, preflightConflicts, cancelPreflight, confirmPreflightAndStart } =
    useFirmwareUpgradeSession();
  // A dialog that leaves still shows what it asked.
  const [asked, setAsked] = useState(preflightConflicts);
  // Setting state during render makes React render again before it paints, so an old list is never
  // seen. The second pass finds both arrays identical and stops. While the dialog is closed the
  // copy is left alone, even if the session empties its list.
  if (showPreflightDialog && asked !== preflightConflicts) setAsked(preflightConflicts);
  const list = asked.map((conflict) => t(CONFLICT_LABEL_KEY[conflict])).join(t('common.listSeparator'));
  return (
    <ConfirmDialog
      danger
      open={showPreflightDialog}
      onOpenChange={(open) => open || cancelPreflight()}
      title={t('keyboardDriver.setting.firmware.preflightConflictDialog.title')}
      about={t('keyboardDriver.setting.firmware.preflightConflictDialog.description', { list })}
      cancel={t('keyboardDriver.setting.firmware.preflightDialog.cancel')}
      act={t('keyboardDriver.setting.firmware.preflightDialog.confirm')}
      onAct={confirmPreflightAndStart}
    />
  );
}
