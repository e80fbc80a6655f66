import { type ConnectRequest, type DeviceInfo, deviceManager, isHostEnvironment, WebHIDDevice } from '@/apis/hid';
import { endModes, samePhysicalDevice, useActiveDeviceStore, usePreviewDeviceStore } from '@/store/activeDevice';
import { finishEdits } from '@/store/edits';
import { filterByConfig } from './authorizedDevices';
import { ensureDongleKeyboardConnected } from './receiver';

interface ConnectOptions {
  skipSyncCompanion?: boolean;
}

/** Opens an authorised device, or takes the connection that is already open. `index` is its place in the list. */
export async function connectAuthorizedDeviceByIndex(
  info: DeviceInfo,
  index: number,
  { skipSyncCompanion }: ConnectOptions = {},
): Promise<string> {
  const granted = isHostEnvironment() ? [] : filterByConfig(await WebHIDDevice.getAuthorizedDeviceObjects());
  const request: ConnectRequest = granted[index] ?? info;
  const id = await deviceManager.connectDevice(request, { skipSyncCompanion });
  if (deviceManager.getDeviceInfo(id)?.path === info.path) return id;
  // It has just gone, and the platform gave an equal keyboard in its place: that one must not get what is meant for it.
  await deviceManager.disconnectDevice(id).catch(() => {});
  throw new Error('设备未连接');
}

/** Whether choosing this device would change nothing. */
export function isSameAuthorizedDeviceAsActiveSession(indexStr: string, info: DeviceInfo): boolean {
  const { activeDeviceIndex, connectedDeviceId } = useActiveDeviceStore.getState();
  const connected = connectedDeviceId && deviceManager.getDeviceInfo(connectedDeviceId);
  return activeDeviceIndex === indexStr && !!connected && samePhysicalDevice(connected, info);
}

/** The old keyboard ends its running change before it is closed, so that none is cut in half, and its modes. */
const leave = (oldId: string, newId: string) => finishEdits(oldId, async () => {
  await endModes(oldId);
  if (usePreviewDeviceStore.getState().isDeviceInPreview(oldId)) {
    console.info('[DeviceSwitch] skip disconnect old device, still needed for preview');
    return;
  }
  console.info('[DeviceSwitch] before disconnect old device', { oldId, newId });
  await deviceManager.disconnectDevice(oldId);
  console.info('[DeviceSwitch] after disconnect old device', { oldId, newId });
});

/** Nobody may work on a keyboard that was unplugged while it was being connected. */
export function ensureStillConnected(id: string) {
  if (!deviceManager.getDevice(id)) throw new Error('设备未连接');
}

/** Gives up the connected keyboard when its connection has ended and nobody has noticed yet. */
export function forgetLostSession() {
  const { connectedDeviceId, setConnectedDeviceId } = useActiveDeviceStore.getState();
  if (connectedDeviceId && !deviceManager.getDevice(connectedDeviceId)) setConnectedDeviceId(null);
}

/** Makes this device the one that the device pages work on. On failure the old one stays. */
export async function performAuthorizedDeviceSwitch(indexStr: string, info: DeviceInfo, index: number) {
  const { vendorId, productId, path } = info;
  console.info('[DeviceSwitch] start', { index, vendorId, productId, path });
  console.info('[DeviceSwitch] before connect target');
  const newId = await connectAuthorizedDeviceByIndex(info, index);
  console.info('[DeviceSwitch] after connect target', newId);
  await ensureDongleKeyboardConnected(productId, newId);
  ensureStillConnected(newId);
  const oldId = useActiveDeviceStore.getState().connectedDeviceId;
  if (oldId && oldId !== newId) await leave(oldId, newId);
  ensureStillConnected(newId);
  console.info('[DeviceSwitch] before commit connection');
  useActiveDeviceStore.getState().commitConnection(indexStr, info, newId);
  console.info('[DeviceSwitch] done');
}
