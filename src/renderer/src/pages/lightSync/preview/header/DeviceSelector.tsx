/*
 * Offers the keyboards known to `connections` and passes each new choice back to it, keeping no
 * selection of its own.
 */
import { useStore } from 'zustand';
import { DeviceChoice } from '@/components/devices';
import type { PreviewConnections } from '../devices/PreviewConnections';

/** Which keyboards lie on the stage. */
export function DeviceSelector({ connections }: { connections: PreviewConnections }) {
  const { ids, labels, selectedDeviceIds } = useStore(connections.store);
  // Labels are matched to ids by position, so both lists must keep the same order.
  const options = ids.map((id, at) => ({ id, label: labels[at] }));
  return (
    <DeviceChoice
      options={options}
      selected={selectedDeviceIds}
      onChange={(next) => void connections.handleDeviceSelectionChange(next)}
    />
  );
}
