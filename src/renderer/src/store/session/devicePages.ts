import { create } from 'zustand';
import { type DeviceInfo, deviceManager } from '@/apis/hid';
import { samePhysicalDevice } from '@/store/activeDevice';
import { askTwice, useOnBoardStore } from '@/store/device';
import { activeConnection, collectFromEndedConnections } from '@/store/edits';
import { isInvalidSnCode } from '@/store/profiles';

/** Each keyboard gets device pages of its own, which `turn` names. 0 when there have been none. */
export const useDevicePages = create(() => ({ turn: 0, areShown: false }));

/** Whose pages they are, also while it is away. It was last in the first of these places, and may be in the others now. */
let owner = { places: [] as DeviceInfo[], serial: '' };
let devices: readonly DeviceInfo[] = [];

const isIn = (list: readonly DeviceInfo[], device: DeviceInfo) => list.some((one) => samePhysicalDevice(one, device));

/** In another port a keyboard has another path: one of the owner's model that appears while that is away may be the owner. */
export function lookForOwner(list: readonly DeviceInfo[]): void {
  const [last] = owner.places;
  if (!last || isIn(list, last)) owner.places.splice(1);
  else owner.places.push(...list.filter((one) => one.productId === last.productId && !isIn(devices, one)));
  devices = list;
}

/** Whether it finds its own pages when it is opened. Of two that may be the owner, and without a serial number, nobody knows. */
export const hasPages = (device: DeviceInfo) =>
  isIn(owner.places, device) && devices.filter((one) => isIn(owner.places, one)).length < 2
  && (useDevicePages.getState().areShown || !isInvalidSnCode(owner.serial));

/**
 * A cable may be loose for a moment: a keyboard that comes back finds in its pages what was not saved there. Another one in
 * its place never does, so they stay hidden until it has told its serial number.
 */
export function showPages(id: string): void {
  const info = deviceManager.getDeviceInfo(id);
  const show = (isBack: boolean) => {
    owner = { places: info ? [info] : [], serial: '' };
    useDevicePages.setState(({ turn }) => ({ turn: isBack ? turn : turn + 1, areShown: true }));
  };
  const { serial } = owner;
  if (!info || isInvalidSnCode(serial) || !isIn(owner.places, info)) return show(false);
  const keyboard = activeConnection();
  const tell = async () => {
    if (!keyboard.isInUse()) return;
    const isBack = useOnBoardStore.getState().snCode === serial;
    // Else what is saved there at once would be taken for a rest of the change in which the cable was pulled.
    if (isBack) await collectFromEndedConnections(keyboard, serial);
    show(isBack);
  };
  askTwice(keyboard, useOnBoardStore.getState().getSNCode).then(tell, tell);
}

export function hidePages(): void {
  // One that is gone again before it has told who it is leaves them to their owner.
  if (useDevicePages.getState().areShown) owner.serial = useOnBoardStore.getState().snCode;
  useDevicePages.setState({ areShown: false });
}
