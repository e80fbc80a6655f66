import { useStore } from 'zustand';
import { DeviceChoice, getPreviewDeviceLabel } from '@/components/devices';
import type { PreviewConnections } from '../devices/PreviewConnections';

/** Which keyboards lie on the stage. */
export function DeviceSelector({ connections }: { connections: PreviewConnections }) {
  const { devices, ids, selectedDeviceIds } = useStore(connections.store);
  const options = devices.map((info, at) => ({ id: ids[at], label: getPreviewDeviceLabel(info, at, devices) }));
  return (
    <DeviceChoice
      options={options}
      selected={selectedDeviceIds}
      onChange={(next) => void connections.handleDeviceSelectionChange(next)}
    />
  );
}
