import { isWriting } from '@/store/edits';

/** Half a change would leave the keyboard with settings that nobody chose. The host asks again, a browser its user. */
export function stayWhileWriting(event: BeforeUnloadEvent) {
  if (isWriting()) event.preventDefault();
}
