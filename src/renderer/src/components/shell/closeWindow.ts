import { useActiveDeviceStore } from '@/store/activeDevice';
import { editsDone } from '@/store/edits';

const patience = 2000;

/** A change that is lost or cut in half would leave the keyboard with settings that nobody chose. */
export async function closeWindow() {
  const { connectedDeviceId } = useActiveDeviceStore.getState();
  const written = connectedDeviceId ? editsDone(connectedDeviceId) : undefined;
  await Promise.race([written, new Promise((resolve) => setTimeout(resolve, patience))]);
  window.windowBridge?.close();
}
