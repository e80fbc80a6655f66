/*
 * Finds and connects the second interface of a keyboard, next to the one that takes its commands.
 * The search asks the host or the browser for the interfaces of the same model and picks the one
 * at the same place in the list as the keyboard in use. What it finds becomes the request with
 * which a fresh device object is connected; if it finds nothing, that object is destroyed.
 */
import { isHostEnvironment } from '@/lib/environment';
import { standardUsage, standardUsagePage } from '@shared/protocol';
import { type BrowserHidDevice, browserHid, hasCollection } from './browserHid';
import { createHIDDevice } from './createHIDDevice';
import { requireHidBridge } from './hostBridge';
import type { ConnectRequest, DeviceInfo, HIDDeviceOptions, IHIDDevice } from './IHIDDevice';
import { atSamePlace, otherInterface } from './sameKeyboard';

const { STANDARD: COMMAND_PAGE, SYNC: SYNC_PAGE } = standardUsagePage;
const { STANDARD: COMMAND_USAGE, SYNC: SYNC_USAGE } = standardUsage;

async function findHostCompanion(main: DeviceInfo): Promise<ConnectRequest | undefined> {
  const { vendorId, productId } = main;
  console.info('[HIDDeviceManager] before list sync companion candidates');
  const listed = await requireHidBridge().listDevices({ vendorId, productId });
  console.info(
    '[HIDDeviceManager] after list sync companion candidates',
    listed.length,
    listed.map(({ path, usagePage, usage, product }) => ({ path, usagePage, usage, product })),
  );
  const companion = otherInterface(listed, main.path, SYNC_PAGE, SYNC_USAGE);
  // The host connects by path, so an entry without one counts as no companion.
  return companion?.path ? { vendorId, productId, path: companion.path } : undefined;
}

async function findBrowserCompanion(
  { vendorId, productId }: DeviceInfo,
  own: BrowserHidDevice | undefined,
): Promise<ConnectRequest | undefined> {
  const hid = browserHid();
  // A keyboard can do without its companion, so missing HID access leads to "none" here and not to
  // an error.
  if (!hid) {
    console.info('[HIDDeviceManager] no HID access, no sync companion');
    return undefined;
  }
  const equal = (await hid.getDevices())
    .filter((device) => device.vendorId === vendorId && device.productId === productId);
  // With command interfaces A, B and sync interfaces X, Y listed in this order, the keyboard on B
  // has index 1 and gets Y. If its own object is not in the list, the first candidate is taken.
  const deviceObject = atSamePlace(
    equal.filter((device) => hasCollection(device, COMMAND_PAGE, COMMAND_USAGE)),
    (device) => device === own,
    equal.filter((device) => device !== own && hasCollection(device, SYNC_PAGE, SYNC_USAGE)),
  );
  return deviceObject && { deviceObject };
}

/** Opens the interface on which a keyboard tells of its own changes; nothing when it has none. */
export async function openSyncCompanion(
  mainDeviceId: string,
  main: DeviceInfo,
  ownObject: BrowserHidDevice | undefined,
  options: HIDDeviceOptions,
): Promise<IHIDDevice | undefined> {
  const { vendorId, productId, path } = main;
  console.info('[HIDDeviceManager] connectSyncCompanion start', { mainDeviceId, vendorId, productId, path });
  console.info('[HIDDeviceManager] before create sync companion device', mainDeviceId);
  // Made before the search, and therefore destroyed below when the search finds nothing.
  const companion = createHIDDevice(options);
  console.info('[HIDDeviceManager] after create sync companion device', mainDeviceId);
  // The host tells the keyboard in use by its path, the browser by its device object.
  const target = isHostEnvironment() ? await findHostCompanion(main) : await findBrowserCompanion(main, ownObject);
  if (!target) {
    console.info('[HIDDeviceManager] sync companion not found', mainDeviceId);
    await companion.destroy();
    console.info('[HIDDeviceManager] sync companion temp destroyed, not found', mainDeviceId);
    return undefined;
  }
  console.info('[HIDDeviceManager] before connect sync companion', target.path);
  await companion.connectToAuthorizedDevice(target);
  console.info('[HIDDeviceManager] after connect sync companion', target.path);
  return companion;
}
