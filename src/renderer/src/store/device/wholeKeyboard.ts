import { FACTORY_RESET_PAYLOAD } from '@/apis/areas';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { edit, type Turn } from '@/store/edits';
import { runFullRefreshWithDriverSync } from './refresh';

/** Changes that may reach every area: all pages show afterwards what the keyboard then holds. */
export const replaceSettings = <T>(change: (kb: Turn) => Promise<T>): Promise<T> => edit([], async (kb) => {
  const { id } = kb;
  const result = await change(kb);
  const isStale = () => useActiveDeviceStore.getState().connectedDeviceId !== id;
  // The change is made, whatever comes of this. Pages tell that a reading was incomplete.
  await runFullRefreshWithDriverSync(id, isStale).catch(() => {});
  return result;
});

/** Another profile out of the keyboard's own memory. One that it refuses is no error: it keeps the profile it has. */
export const switchOnboardProfile = (index: number) => replaceSettings((kb) => kb.setOnboardIndexOnly([index]));

/** Rejects when the keyboard refuses. */
export const resetKeyboard = () => replaceSettings((kb) => kb.resetFactorySettings(FACTORY_RESET_PAYLOAD));
