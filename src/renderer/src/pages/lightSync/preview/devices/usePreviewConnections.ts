/*
 * Keeps one connections object for the mounted page and feeds it through effects: first it is
 * opened, then it gets the authorised devices, then whether the page is shown, the window is in
 * sight and something plays. Effects run in the order they are written, so on mounting the devices
 * arrive after the opening.
 */
import { useEffect, useState, useSyncExternalStore } from 'react';
import { useStore } from 'zustand';
import { useAuthorizedDevicesContext } from '@/components/devices';
import { usePageShown } from '@/components/shell';
import { followWindow, isWindowInSight } from '@/lib/windowInSight';
import type { MaterialPreviewModel } from '../engine';
import { PreviewConnections } from './PreviewConnections';

/** The keyboards of the preview, for the life of its page. All are selected once, when the first ones are there. */
export function usePreviewConnections(preview: MaterialPreviewModel): PreviewConnections {
  const { devices } = useAuthorizedDevicesContext();
  // The initialiser does not run again on later renders, so another preview passed in later would
  // not reach these connections.
  const [connections] = useState(() => new PreviewConnections(preview));
  useEffect(() => connections.open(), [connections]);
  useEffect(() => connections.setDevices(devices), [connections, devices]);
  const isInSight = useSyncExternalStore(followWindow, isWindowInSight);
  const isPageShown = usePageShown();
  const isPlaying = useStore(preview.store, () => preview.plays());
  useEffect(() => connections.follow(isPageShown, isInSight, isPlaying), [
    connections,
    isPageShown,
    isInSight,
    isPlaying,
  ]);
  return connections;
}
