import { useEffect } from 'react';
import { PageOutlet, WhileShown } from '@/components/shell';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { readForPages } from '@/store/session';
import { IncompleteNotice } from './IncompleteNotice';
import { NoDeviceView } from './NoDeviceView';

/** Holds the device pages. Another keyboard gets pages of its own: nothing that was chosen for the last one stays. */
export default function KeyboardDriverPage() {
  const connectedDeviceId = useActiveDeviceStore((state) => state.connectedDeviceId);
  useEffect(readForPages, []);
  return (
    <>
      {connectedDeviceId && <PageOutlet key={connectedDeviceId} />}
      <WhileShown>{connectedDeviceId ? <IncompleteNotice /> : <NoDeviceView />}</WhileShown>
    </>
  );
}
