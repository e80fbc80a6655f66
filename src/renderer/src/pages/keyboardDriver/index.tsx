import { PageOutlet, WhileShown } from '@/components/shell';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { isUpgradeRunning, useFirmwareUpgradeSession } from '@/store/firmware';
import { NoDeviceView } from './NoDeviceView';
import { useKeyboardReading } from './useKeyboardReading';

/** Holds the device pages. Another keyboard gets pages of its own: nothing that was chosen for the last one stays. */
export default function KeyboardDriverPage() {
  const connectedDeviceId = useActiveDeviceStore((state) => state.connectedDeviceId);
  useKeyboardReading(connectedDeviceId);
  const isUpgrading = useFirmwareUpgradeSession(isUpgradeRunning);
  if (connectedDeviceId) return <PageOutlet key={connectedDeviceId} />;
  // The keyboard has not gone: it restarts, behind the overlay.
  if (isUpgrading) return null;
  return (
    <WhileShown>
      <NoDeviceView />
    </WhileShown>
  );
}
