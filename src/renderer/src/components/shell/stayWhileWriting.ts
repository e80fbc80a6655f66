import { isWriting } from '@/store/edits';
import { useFirmwareUpgradeSession } from '@/store/firmware';

/** Half a change would leave the keyboard with settings that nobody chose. The host asks again, a browser its user. */
export function stayWhileWriting(event: BeforeUnloadEvent) {
  if (isWriting() || useFirmwareUpgradeSession.getState().firmwareUploading) event.preventDefault();
}
