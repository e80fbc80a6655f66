import { isSaving } from '@/apis/service';
import { isWriting, sendWaiting } from '@/store/edits';
import { useFirmwareUpgradeSession } from '@/store/firmware';
import { useCloseQuestion } from './closeQuestion';

/** The system's own close has asked nobody, and a keyboard without its firmware is dead until that is written. */
async function askFirst() {
  if (await window.windowBridge?.stay()) useCloseQuestion.setState({ isOpen: true });
}

/**
 * What the page shows as chosen reaches the keyboard, and half a change would leave it with settings that nobody chose.
 * What its user saves reaches the service. The host asks again, a browser its user.
 */
export function stayWhileWriting(event: BeforeUnloadEvent) {
  sendWaiting();
  const isUpgrading = useFirmwareUpgradeSession.getState().firmwareUploading && !useCloseQuestion.getState().isQuitting;
  if (isUpgrading) void askFirst();
  if (isWriting() || isSaving() || isUpgrading) event.preventDefault();
}
