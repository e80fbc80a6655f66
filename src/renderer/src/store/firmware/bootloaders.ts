import {
  type ConnectRequest,
  type DeviceInfo,
  deviceManager,
  type IHIDDevice,
  listInterfaces,
  transport,
} from '@/apis/hid';
import { deviceConfigList } from '@/data/deviceConfig';
import { translate } from '@/locales';
import { BOOTLOADER_USAGE, standardUsage, standardUsagePage } from '@shared/protocol';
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

/** Its message is a text for the user, in the user's language. */
export class ToldError extends Error {}

/** Of a keyboard that was listed and cannot be reached any more. */
export const gone = () => new ToldError(translate('toast.bootloaderGone'));
const SHOWN_OF_PATH = 14;
const BOOTLOADER = { usagePage: standardUsagePage.STANDARD, usage: BOOTLOADER_USAGE };

export const isBootloader = ({ usagePage, usage }: Pick<DeviceInfo, 'usagePage' | 'usage'>) =>
  usagePage === BOOTLOADER.usagePage && usage === BOOTLOADER.usage;

const isInBootloader = (info: DeviceInfo) => isBootloader(info) || !!info.collections?.some(isBootloader);

export function isDeviceInBootloader(device: IHIDDevice | undefined): boolean {
  const info = device?.getDeviceInfo();
  return !!info && isInBootloader(info);
}

const isOf = ({ vendorId, productId }: UpgradeTarget) => (info: UpgradeTarget) =>
  info.vendorId === vendorId && info.productId === productId;

const listBootloaders = async (target: UpgradeTarget) => (await listInterfaces(target)).filter(isBootloader);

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
      if (deviceManager.getDevice(id) !== hid) throw gone();
      return { id, hid };
    };
    return [{ key: `connected:${id}`, label: formatLabel(info, hint), open }];
  });
}

/** Every bootloader of this model that can be reached: those already open, then the others as the platform lists them. */
export async function listBootloaderCandidates(vendorId: number, productId: number): Promise<BootloaderCandidate[]> {
  const target = { vendorId, productId };
  const opened = openConnections(target);
  const known = new Set(opened.map(({ key }) => key.slice('connected:'.length)));
  const isNew = ({ path }: ConnectRequest) => !path || (!known.has(path) && !!known.add(path));
  const others = (await listBootloaders(target)).filter(isNew);
  return [
    ...opened,
    ...others.map((found, at) => ({
      key: found.path ? `path:${found.path}` : `browser:${at + 1}`,
      label: formatLabel({ ...target, productName: found.productName }, found.path ? '' : `#${at + 1}`),
      open: () => openListed(found),
    })),
  ];
}

function failed(): never {
  throw new ToldError(translate('toast.connectBootloaderFailed'));
}

/** Where a path has gone, the platform may give another interface of that model: firmware must never go there. */
async function openListed(found: ConnectRequest): Promise<BootloaderConnection> {
  const id = await deviceManager.connectDevice(found, { skipSyncCompanion: true });
  const hid = deviceManager.getDevice(id) ?? failed();
  if (hid.getDeviceInfo()?.path === found.path && isDeviceInBootloader(hid)) return { id, hid };
  await deviceManager.disconnectDevice(id).catch(() => {});
  throw gone();
}

/** The first model of the catalogue that has a keyboard in its bootloader. Never fails. */
export async function detectAnyBootloaderDevice(): Promise<UpgradeTarget | undefined> {
  const list = () => transport().getAuthorizedDevices();
  // A computer that has just started may be too slow at first, and this keyboard can do nothing else.
  const devices = await list().catch(list).catch(() => []);
  const found = devices.filter(isInBootloader);
  return deviceConfigList.map(({ identity }) => identity).find((model) => found.some(isOf(model)));
}

/** Whether it also shows the commands of a keyboard: then it is listed and opened like one, and the user is told there. */
export async function isListedAsKeyboard(target: UpgradeTarget): Promise<boolean> {
  const interfaces = await listInterfaces(target);
  const isKeyboard = ({ path, deviceObject }: ConnectRequest) =>
    interfaces.some((other) =>
      other.usage === standardUsage.STANDARD && other.path === path && other.deviceObject === deviceObject
    );
  return interfaces.filter(isBootloader).every(isKeyboard);
}

/** Whether the connected keyboard already is its bootloader, so that it need not be sent there. */
export async function shouldSkipToBootloader(device: IHIDDevice): Promise<boolean> {
  const info = device.getDeviceInfo();
  if (!info) return false;
  if (info.collections?.length === 2) return true;
  if (!info.path) return false;
  return (await listBootloaders(info)).some(({ path }) => path === info.path);
}
