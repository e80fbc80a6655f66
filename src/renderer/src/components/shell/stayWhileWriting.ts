import { isSaving } from '@/apis/service';
import { isWriting, sendWaiting } from '@/store/edits';
import { useFirmwareUpgradeSession } from '@/store/firmware';
import { hasUnsavedDrawing } from '@/store/materials';
import { useCloseQuestion } from './closeQuestion';

/** The system's own close has asked nobody. In a browser the program may have ended before its page. */
async function askFirst() {
  if (await window.windowBridge?.stay().catch(() => false)) useCloseQuestion.setState({ isOpen: true });
}

/**
 * What the page shows as chosen reaches the keyboard, and half a change would leave it with settings that nobody chose.
 * What its user saves reaches the service. The host asks again, a browser its user.
 */
export function stayWhileWriting(event: BeforeUnloadEvent) {
  // What is typed counts when its field is left.
  if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
  sendWaiting();
  // A keyboard without its firmware is dead until that is written.
  const isLost = useFirmwareUpgradeSession.getState().firmwareUploading || (hasUnsavedDrawing() && !isSaving());
  const asks = isLost && !useCloseQuestion.getState().isQuitting;
  if (asks) void askFirst();
  if (isWriting() || isSaving() || asks) event.preventDefault();
}
