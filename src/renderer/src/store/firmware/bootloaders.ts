import { type BrowserHidDevice, type DeviceInfo, deviceManager, type IHIDDevice, isHostEnvironment } from '@/apis/hid';
import { browserHid, hasCollection } from '@/apis/hid/browserHid';
import { requireHidBridge } from '@/apis/hid/hostBridge';
import { deviceConfigList } from '@/data/deviceConfig';
import { translate } from '@/locales';
import { BOOTLOADER_USAGE, standardUsagePage } from '@shared/protocol';
import type { UpgradeTarget } from './upgradeSession';

/** A keyboard in its bootloader, as the picker lists it. */
export interface BootloaderCandidate {
  key: string;
  label: string;
  open(): Promise<BootloaderConnection>;
}

export interface BootloaderConnection {
  id: string;
  hid: IHIDDevice;
}

/** Of a keyboard that was listed and cannot be reached any more. */
export const GONE = '设备已断开，请刷新列表后重试';
const SHOWN_OF_PATH = 14;
const BOOTLOADER = { usagePage: standardUsagePage.STANDARD, usage: BOOTLOADER_USAGE };

const isBootloader = ({ usagePage, usage }: Pick<DeviceInfo, 'usagePage' | 'usage'>) =>
  usagePage === BOOTLOADER.usagePage && usage === BOOTLOADER.usage;

export function isDeviceInBootloader(device: IHIDDevice | undefined): boolean {
  const info = device?.getDeviceInfo();
  return !!info && (isBootloader(info) || !!info.collections?.some(isBootloader));
}

const isOf = ({ vendorId, productId }: UpgradeTarget) => (info: UpgradeTarget) =>
  info.vendorId === vendorId && info.productId === productId;

const listOnHost = ({ vendorId, productId }: UpgradeTarget) =>
  requireHidBridge().listDevices({ vendorId, productId, ...BOOTLOADER });

const formatLabel = ({ productName, productId }: DeviceInfo, hint = '') =>
  [productName || translate('device.unnamed', { id: productId }), hint].filter(Boolean).join(' · ');

function openConnections(target: UpgradeTarget): BootloaderCandidate[] {
  return deviceManager.getConnectedDeviceIds().flatMap((id) => {
    const hid = deviceManager.getDevice(id);
    const info = hid?.getDeviceInfo();
    if (!hid || !info || !isOf(target)(info) || !isDeviceInBootloader(hid)) return [];
    const hint = info.path
      ? translate('keyboardDriver.setting.firmware.bootloaderGate.connectedWithPath', {
        path: `…${info.path.slice(-SHOWN_OF_PATH)}`,
      })
      : translate('keyboardDriver.setting.firmware.bootloaderGate.connected');
    const open = async () => {
      if (deviceManager.getDevice(id) !== hid) throw new Error(GONE);
      return { id, hid };
    };
    return [{ key: `connected:${id}`, label: formatLabel(info, hint), open }];
  });
}

/** Every bootloader of this model that can be reached: those already open, then the others as the platform lists them. */
export async function listBootloaderCandidates(vendorId: number, productId: number): Promise<BootloaderCandidate[]> {
  const target = { vendorId, productId };
  const opened = openConnections(target);
  const others = isHostEnvironment() ? await hostPaths(target, opened) : await browserDevices(target);
  return [...opened, ...others];
}

async function hostPaths(
  target: UpgradeTarget,
  opened: readonly BootloaderCandidate[],
): Promise<BootloaderCandidate[]> {
  const known = new Set(opened.map(({ key }) => key.slice('connected:'.length)));
  return (await listOnHost(target)).flatMap(({ path, product: productName }) => {
    if (!path || known.has(path)) return [];
    known.add(path);
    return [{
      key: `path:${path}`,
      label: formatLabel({ ...target, productName }),
      open: () => openPath(target, path),
    }];
  });
}

/** Where a path has gone, the platform may give another interface of that model: firmware must never go there. */
async function openPath(target: UpgradeTarget, path: string): Promise<BootloaderConnection> {
  const id = await deviceManager.connectDevice({ ...target, path, ...BOOTLOADER }, { skipSyncCompanion: true });
  const hid = deviceManager.getDevice(id);
  if (!hid) throw new Error(translate('toast.connectBootloaderFailed'));
  if (hid.getDeviceInfo()?.path === path && isDeviceInBootloader(hid)) return { id, hid };
  await deviceManager.disconnectDevice(id).catch(() => {});
  throw new Error(GONE);
}

async function browserDevices(target: UpgradeTarget): Promise<BootloaderCandidate[]> {
  const granted = (await browserHid()?.getDevices()) ?? [];
  return granted
    .filter((device) => isOf(target)(device) && hasCollection(device, BOOTLOADER.usagePage, BOOTLOADER.usage))
    .map((device, at) => ({
      key: `browser:${at + 1}`,
      label: formatLabel(device, `#${at + 1}`),
      open: () => openGranted(target, device),
    }));
}

async function openGranted(target: UpgradeTarget, deviceObject: BrowserHidDevice): Promise<BootloaderConnection> {
  const id = await deviceManager.connectDevice({ ...target, deviceObject }, { skipSyncCompanion: true });
  const hid = deviceManager.getDevice(id);
  if (!hid) throw new Error('连接 Bootloader 失败');
  return { id, hid };
}

/** The first model of the catalogue that has a keyboard in its bootloader. Never fails. */
export async function detectAnyBootloaderDevice(): Promise<UpgradeTarget | undefined> {
  const models = new Map(deviceConfigList.map(({ identity: { vendorId, productId } }) => [
    `${vendorId}:${productId}`,
    { vendorId, productId },
  ]));
  for (const model of models.values()) {
    const found = await listBootloaderCandidates(model.vendorId, model.productId).catch(() => []);
    if (found.length) return model;
  }
  return undefined;
}

/** Whether the connected keyboard already is its bootloader, so that it need not be sent there. */
export async function shouldSkipToBootloader(device: IHIDDevice): Promise<boolean> {
  const info = device.getDeviceInfo();
  if (!info) return false;
  if (info.collections?.length === 2) return true;
  if (!isHostEnvironment() || !info.path) return false;
  return (await listOnHost(info)).some(({ path }) => path === info.path);
}
