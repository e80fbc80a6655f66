import type { ComponentProps } from 'react';
import { useTranslation } from 'react-i18next';
import { useKeyboardDriverSyncStore } from '@/store/device';
import { KeyboardStage } from './KeyboardStage';

interface DeviceStageProps extends Omit<ComponentProps<typeof KeyboardStage>, 'synced' | 'texts'> {
  /** What stands there for a keyboard without a layout. */
  noLayout: string;
}

/** The stage of the keyboard in use: it waits until that has been read. */
export function DeviceStage({ noLayout, ...stage }: DeviceStageProps) {
  const { t } = useTranslation();
  const synced = useKeyboardDriverSyncStore((state) => state.isShown);
  const texts = { noLayout, loading: t('keyboard.layoutLoading'), syncing: t('keyboard.syncingDevice') };
  return <KeyboardStage synced={synced} texts={texts} {...stage} />;
}
