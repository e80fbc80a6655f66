import { Activity, useEffect } from 'react';
import { PageOutlet, WhileShown } from '@/components/shell';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { isUpgradeRunning, useFirmwareUpgradeSession } from '@/store/firmware';
import { readForPages, useDevicePages } from '@/store/session';
import { IncompleteNotice } from './IncompleteNotice';
import { NoDeviceView } from './NoDeviceView';

/**
 * Holds the device pages. Another keyboard gets pages of its own: nothing that was chosen for the last one stays. One that
 * comes back gets those that it had.
 */
export default function KeyboardDriverPage() {
  const connectedDeviceId = useActiveDeviceStore((state) => state.connectedDeviceId);
  const { turn, areShown } = useDevicePages();
  const isSwitching = useActiveDeviceStore((state) => state.isSwitchingDevice);
  // A keyboard that takes new firmware has not gone: it restarts, behind the overlay.
  const isUpgrading = useFirmwareUpgradeSession(isUpgradeRunning);
  useEffect(readForPages, []);
  const notice = connectedDeviceId ? <IncompleteNotice /> : <NoDeviceView />;
  return (
    <>
      {/* The switcher already names the next keyboard: a click here would change the one that is left. */}
      <div className="contents" inert={isSwitching}>
        <Activity mode={areShown ? 'visible' : 'hidden'}>{turn > 0 && <PageOutlet key={turn} />}</Activity>
      </div>
      <WhileShown>{!isUpgrading && notice}</WhileShown>
    </>
  );
}
