import { type DeviceInfo, deviceManager } from '@/apis/hid';
import { appToast, readFailures } from '@/locales/appToast';
import {
  endLeftModes,
  syncActiveDeviceWithDeviceList,
  useActiveDeviceStore,
  useDeviceInfoStore,
} from '@/store/activeDevice';
import { launchCustomKeys } from '@/store/customKeys';
import {
  askTwice,
  emptyDeviceStores,
  runFullRefreshWithDriverSync,
  showWhatIsRead,
  useKeyboardDriverSyncStore,
  useKeyboardLayoutIndexStore,
  useOnBoardStore,
} from '@/store/device';
import { activeConnection, finishEdits, followFocus, onChanged, repair } from '@/store/edits';
import {
  getProfileScopeKey,
  isInvalidSnCode,
  keepActiveProfile,
  storedActive,
  useProfileStore,
} from '@/store/profiles';
import { inLine } from '@shared/promises';
import { hidePages, showPages } from './devicePages';
import { DongleKeyboardNotConnectedError, ensureDongleKeyboardConnected } from './receiver';
import { listenForDeviceSync } from './reports';
import {
  connectAuthorizedDeviceByIndex,
  ensureStillConnected,
  forgetLostSession,
  performAuthorizedDeviceSwitch,
} from './switching';

/*
 * What happens to a keyboard, from its plug to its end, in this order. One is in use at a time: the one that
 * `connectedDeviceId` of the active device store names.
 */

/* ---------- Plugged in: the list of devices has been read again ---------- */

interface Listeners {
  /** The keyboard of a receiver does not answer. */
  onOffline?(): void;
  onFailure?(error: unknown, device: DeviceInfo): void;
}

/** How long a keyboard that sleeps behind its receiver is left alone, in ms: twice as long after each try. */
const FIRST_REST = 2000;
const LONGEST_REST = 30_000;

/**
 * Connects the selected keyboard, or the first, when none is. Called with every new list; on the hub only for a keyboard
 * that comes back to its music. One that sleeps behind its receiver is tried until it is awake; returns what ends that.
 */
export function connectAutomatically(devices: readonly DeviceInfo[], listeners: Listeners = {}): () => void {
  let isOver = false;
  const begin = (rest: number) => {
    if (isOver) return;
    connectSelected(devices, {
      ...listeners,
      onOffline: () => {
        if (rest === FIRST_REST) appToast.error('device.dongleKeyboardOffline');
        listeners.onOffline?.();
        setTimeout(begin, rest, Math.min(2 * rest, LONGEST_REST));
      },
    });
  };
  begin(FIRST_REST);
  return () => {
    isOver = true;
  };
}

function connectSelected(devices: readonly DeviceInfo[], listeners: Listeners): void {
  syncActiveDeviceWithDeviceList(devices);
  forgetLostSession();
  const { activeDeviceIndex, connectedDeviceId, selectDevice } = useActiveDeviceStore.getState();
  if (devices.length === 0 || connectedDeviceId) return;
  const selected = Number(activeDeviceIndex ?? 0);
  const index = selected < devices.length ? selected : 0;
  selectDevice(String(index), devices[index]);
  void withDeviceSessionLock(() => connect(devices[index], index, listeners));
}

async function connect(info: DeviceInfo, index: number, { onOffline, onFailure }: Listeners) {
  const store = useActiveDeviceStore;
  if (store.getState().connectedDeviceId) return;
  try {
    const id = await connectAuthorizedDeviceByIndex(info, index);
    await ensureDongleKeyboardConnected(info.productId, id);
    ensureStillConnected(id);
    if (!store.getState().connectedDeviceId) store.getState().setConnectedDeviceId(id);
  } catch (error) {
    store.getState().setConnectedDeviceId(null);
    if (!(error instanceof DongleKeyboardNotConnectedError)) {
      console.error('[AutoConnect] 自动连接设备失败:', error);
      return onFailure?.(error, info);
    }
    console.warn('[AutoConnect] Dongle 键盘未连接，跳过自动连接');
    onOffline?.();
  }
}

/* ---------- Chosen: by a click on its card or in the switcher ---------- */

/**
 * Opens this device of the list in place of the keyboard in use, which stays when that fails. `onTurn` is told when
 * all earlier changes of keyboard have ended. What follows from the opening is told below.
 */
export const openKeyboard = (index: number, device: DeviceInfo, onTurn?: () => void): Promise<void> =>
  withDeviceSessionLock(async () => {
    const { setSwitchingDevice } = useActiveDeviceStore.getState();
    const endOlderFailures = readFailures();
    setSwitchingDevice(true);
    onTurn?.();
    try {
      await performAuthorizedDeviceSwitch(String(index), device, index);
      endOlderFailures();
    } finally {
      forgetLostSession();
      setSwitchingDevice(false);
    }
  });

/** Every change of the connected keyboard, one after another. A step must never wait for another step. */
export const withDeviceSessionLock = inLine();

/* ---------- Taken up, and given up in the end ---------- */

/** Called once, when the program starts: everything that follows keyboards is named here. */
export function followKeyboards(): void {
  followFocus();
  showWhatIsRead();
  keepActiveProfile();
  useKeyboardDriverSyncStore.subscribe((now, before) => {
    if (now.initialSyncDone && !before.initialSyncDone) profilesOpened = openProfiles();
  });
  let stopListening = () => {};
  useActiveDeviceStore.subscribe(({ connectedDeviceId: id }, { connectedDeviceId: last }) => {
    if (id === last) return;
    stopListening();
    if (last) giveUp(last);
    stopListening = id ? takeUp(id) : () => {};
  });
}

/** Returns what ends the listening. */
function takeUp(id: string) {
  emptyDeviceStores();
  deviceManager.ensureSyncCompanion(id);
  const device = deviceManager.getDevice(id);
  if (device) void endLeftModes(device).catch((error) => console.warn('[Device] 上次的模式退出失败:', error));
  const stops = [listenForDeviceSync(deviceManager, id), launchCustomKeys(id)];
  showPages(id);
  if (openPages > 0) readInBackground();
  return () => stops.forEach((stop) => stop());
}

/** Unplugged, replaced by another one, or gone from the list. The change that is being made ends whole. */
function giveUp(id: string) {
  void finishEdits(id);
  hidePages();
  useKeyboardDriverSyncStore.getState().setInitialSyncDone(false);
  useKeyboardLayoutIndexStore.getState().clearIndices();
  useProfileStore.getState().reset();
}

/* ---------- Read: as soon as there are device pages, which show what was read ---------- */

let openPages = 0;

/** For the frame of the device pages. Returns what to call when it goes. */
export function readForPages(): () => void {
  openPages += 1;
  if (useActiveDeviceStore.getState().connectedDeviceId) readInBackground();
  return () => {
    openPages -= 1;
  };
}

export const readInBackground = () =>
  void readKeyboard().catch((error) => console.error('[KeyboardDriver] 初始化失败:', error));

/** Reads the keyboard in use whole and opens its profiles. */
export async function readKeyboard(): Promise<void> {
  const keyboard = activeConnection();
  await runFullRefreshWithDriverSync(keyboard.id, () => !keyboard.isInUse());
  await profilesOpened;
}

let profilesOpened: Promise<void> | undefined;

/** Behind every full reading, whoever asked for it: the profiles belong to the serial number. */
async function openProfiles() {
  try {
    const keyboard = activeConnection();
    await askTwice(keyboard, useOnBoardStore.getState().getSNCode);
    const { snCode } = useOnBoardStore.getState();
    // A keyboard that refuses to tell it once more is still the same one.
    const serial = isInvalidSnCode(snCode) ? keyboard.serial ?? '' : snCode;
    const { _productId: productId } = useDeviceInfoStore.getState().deviceInfoData;
    await repair(keyboard, serial, await storedActive(getProfileScopeKey(productId, serial)));
    if (!keyboard.isInUse() || !productId) return;
    await useProfileStore.getState().init(productId, serial);
  } catch (error) {
    console.error('[KeyboardDriver] Profile 初始化失败:', error);
    tryWithNextChange();
  }
}

/** What is changed until then is not lost for the profile: it is kept for it. */
function tryWithNextChange() {
  const stop = onChanged(async () => {
    stop();
    if (!useProfileStore.getState().scopeKey) profilesOpened = openProfiles();
  });
}
