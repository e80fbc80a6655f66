import { useEffect, useState } from 'react';
import { useAuthorizedDevicesContext } from '@/components/devices';
import { usePageShown } from '@/components/shell';
import type { MaterialPreviewModel } from '../engine';
import { PreviewConnections } from './PreviewConnections';

/** The keyboards of the preview, for the life of its page. All are selected once, when the first ones are there. */
export function usePreviewConnections(preview: MaterialPreviewModel): PreviewConnections {
  const { devices } = useAuthorizedDevicesContext();
  const [connections] = useState(() => new PreviewConnections(preview));
  useEffect(() => connections.open(), [connections]);
  useEffect(() => connections.setDevices(devices), [connections, devices]);
  const isShown = usePageShown();
  useEffect(() => {
    const follow = () => connections.setShown(isShown && !document.hidden);
    follow();
    document.addEventListener('visibilitychange', follow);
    return () => document.removeEventListener('visibilitychange', follow);
  }, [connections, isShown]);
  return connections;
}
