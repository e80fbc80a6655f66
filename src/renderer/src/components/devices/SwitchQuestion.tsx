/*
 * Keeps one pending switch in a module-level store, so that code outside React can ask and the
 * mounted dialog can answer. `askBeforeSwitch` runs the action at once or stores it with the names
 * of the unsaved work, and `SwitchQuestion` runs it on confirmation.
 */
import { useTranslation } from 'react-i18next';
import { create } from 'zustand';
import type { DeviceInfo } from '@/apis/hid';
import { ConfirmDialog, unsavedWork } from '@/components/ui';
import { hasPages } from '@/store/session';

const useSwitchQuestion = create(() => ({ isOpen: false, works: [] as ReturnType<typeof unsavedWork>, act() {} }));
/**
 * Merges only `isOpen`, so `works` and `act` survive the closing and the text does not vanish
 * first.
 */
const onOpenChange = (isOpen: boolean) => useSwitchQuestion.setState({ isOpen });

/** Another keyboard gets pages of its own: where that costs unsaved work on the open ones, the user is asked first. */
export function askBeforeSwitch(device: DeviceInfo, act: () => void) {
  const works = hasPages(device) ? [] : unsavedWork();
  if (works.length === 0) act();
  else useSwitchQuestion.setState({ isOpen: true, works, act });
}

export function SwitchQuestion() {
  const { t } = useTranslation();
  const { isOpen, works, act } = useSwitchQuestion();
  return (
    <ConfirmDialog
      danger
      open={isOpen}
      onOpenChange={onOpenChange}
      title={t('device.switchDialog.title')}
      about={works.map((name) => t('device.switchDialog.workUnsaved', { name })).join(' ')}
      cancel={t('common.cancel')}
      act={t('device.switchDialog.confirm')}
      onAct={act}
    />
  );
}
