import { flushSync } from 'react-dom';
import { isSaving } from '@/apis/service';
import { unsavedWork } from '@/components/ui';
import { isWriting, queueLaterEdits } from '@/store/edits';
import { useFirmwareUpgradeSession } from '@/store/firmware';
import { hasUnsavedDrawing } from '@/store/materials';
import { useCloseQuestion } from './closeQuestion';

/** Work that is not saved, or the life of a keyboard: it is dead until its new firmware is written. */
const isLosing = () =>
  !useCloseQuestion.getState().isQuitting
  && (useFirmwareUpgradeSession.getState().firmwareUploading || hasUnsavedDrawing() || unsavedWork().length > 0);

/** The system's own close has asked nobody. In a browser the program may have ended before its page. */
async function askFirst() {
  if (isLosing() && await window.windowBridge?.stay().catch(() => false)) useCloseQuestion.setState({ isOpen: true });
}

/** In ms. The host closes the window all the same after twice as long. */
const SAVED_WITHIN = 1000;

/**
 * What the page shows as chosen reaches the keyboard, and half a change would leave it with settings that nobody chose.
 * What its user saves reaches the service. The host asks again, a browser its user.
 */
export function stayWhileWriting(event: BeforeUnloadEvent) {
  // What is typed counts when its field is left.
  const field = document.activeElement;
  if (field instanceof HTMLInputElement) flushSync(() => field.blur());
  queueLaterEdits();
  if (isSaving()) setTimeout(askFirst, SAVED_WITHIN);
  else void askFirst();
  if (isWriting() || isSaving() || isLosing()) event.preventDefault();
}
