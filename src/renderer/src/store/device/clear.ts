/*
 * Empties the device stores when another keyboard becomes the active one. The subscription is set
 * up on import, and zustand calls it within the same state change.
 */
import { useActiveDeviceStore, useDeviceInfoStore } from '@/store/activeDevice';
import { emptyDeviceInfo } from '@/apis/areas';
import { clearAdvancedKeys } from './advancedKeys';
import { clearFunctionalArea } from './functionalArea';
import { clearKeyboard } from './keyboard';
import { clearKeyTravel } from './keyTravel';
import { clearLight } from './light';
import { useOnBoardStore } from './onBoard';

/** Nothing of the last keyboard may be taken for the next one's. */
function clearAreas() {
  useDeviceInfoStore.setState({ deviceInfoData: emptyDeviceInfo });
  useOnBoardStore.setState({ onboardIndex: 0, snCode: '' });
  clearKeyboard();
  clearFunctionalArea();
  clearKeyTravel();
  clearAdvancedKeys();
  clearLight();
}

useActiveDeviceStore.subscribe(({ connectedDeviceId }, before) => {
  // An empty id clears nothing. The same keyboard coming back after one does clear, since the id
  // before it differs.
  if (connectedDeviceId && connectedDeviceId !== before.connectedDeviceId) clearAreas();
});
