import { PageOutlet, WhileShown } from '@/components/shell';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { NoDeviceView } from './NoDeviceView';
import { useKeyboardReading } from './useKeyboardReading';

/** Holds the device pages. Another keyboard gets pages of its own: nothing that was chosen for the last one stays. */
export default function KeyboardDriverPage() {
  const connectedDeviceId = useActiveDeviceStore((state) => state.connectedDeviceId);
  useKeyboardReading(connectedDeviceId);
  if (connectedDeviceId) return <PageOutlet key={connectedDeviceId} />;
  return (
    <WhileShown>
      <NoDeviceView />
    </WhileShown>
  );
}
