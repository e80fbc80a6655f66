import { isWriting, sendWaiting } from '@/store/edits';
import { useFirmwareUpgradeSession } from '@/store/firmware';

/**
 * What the page shows as chosen reaches the keyboard, and half a change would leave it with settings that nobody chose.
 * The host asks again, a browser its user.
 */
export function stayWhileWriting(event: BeforeUnloadEvent) {
  sendWaiting();
  if (isWriting() || useFirmwareUpgradeSession.getState().firmwareUploading) event.preventDefault();
}
