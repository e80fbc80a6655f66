/*
 * Ties the reading of a keyboard to its connection. A new connected id clears the sync flag and
 * starts a full refresh; when the flag later turns true, a store subscription loads the profiles.
 * Both paths take their staleness test from one generation counter, so work begun for an earlier
 * connection can be told from the current one.
 */
import { useEffect, useRef } from 'react';
import { useActiveDeviceStore, useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardLayoutIndexStore, useOnBoardStore } from '@/store/device';
import { runFullRefreshWithDriverSync, useKeyboardDriverSyncStore } from '@/store/device/refresh';
import { useProfileStore } from '@/store/profiles';

const isConnected = (id: string) => useActiveDeviceStore.getState().connectedDeviceId === id;

async function openProfiles(isStale: () => boolean) {
  try {
    await useOnBoardStore.getState().getSNCode();
    const { _productId: productId } = useDeviceInfoStore.getState().deviceInfoData;
    // The keyboard may have changed while getSNCode was awaited, so staleness is tested again
    // before init.
    if (isStale() || !productId) return;
    await useProfileStore.getState().init(productId, useOnBoardStore.getState().snCode);
  } catch (error) {
    console.error('[KeyboardDriver] Profile 初始化失败:', error);
  }
}

/** Reads each keyboard once when it is connected, and its profiles after every full reading, whoever asked for it. */
export function useKeyboardReading(connectedDeviceId: string | null) {
  const generation = useRef(0);

  useEffect(() => {
    useKeyboardDriverSyncStore.getState().setInitialSyncDone(false);
    if (!connectedDeviceId) {
      useKeyboardLayoutIndexStore.getState().clearIndices();
      useProfileStore.getState().reset();
      return;
    }
    const mine = ++generation.current;
    // The counter is needed beside the id: after a quick disconnect and reconnect of the same
    // keyboard, the id alone would look current.
    const isStale = () => mine !== generation.current || !isConnected(connectedDeviceId);
    runFullRefreshWithDriverSync(connectedDeviceId, isStale).catch((error) =>
      console.error('[KeyboardDriver] 初始化失败:', error));
  }, [connectedDeviceId]);

  // Follows the store itself: two quick changes of the flag would be one to a component, or none.
  useEffect(() => useKeyboardDriverSyncStore.subscribe((now, before) => {
    const id = useActiveDeviceStore.getState().connectedDeviceId;
    if (!now.initialSyncDone || before.initialSyncDone || !id) return;
    const current = generation.current;
    void openProfiles(() => current !== generation.current || !isConnected(id));
  }), []);
}
