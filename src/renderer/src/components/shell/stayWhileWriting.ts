import { isSaving } from '@/apis/service';
import { isWriting, sendWaiting } from '@/store/edits';
import { useFirmwareUpgradeSession } from '@/store/firmware';

/**
 * What the page shows as chosen reaches the keyboard, and half a change would leave it with settings that nobody chose.
 * What its user saves reaches the service. The host asks again, a browser its user.
 */
export function stayWhileWriting(event: BeforeUnloadEvent) {
  sendWaiting();
  const { firmwareUploading } = useFirmwareUpgradeSession.getState();
  if (isWriting() || isSaving() || firmwareUploading) event.preventDefault();
}
