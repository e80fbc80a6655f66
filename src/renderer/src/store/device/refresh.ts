import { create } from 'zustand';
import { deviceManager, type IHIDDevice } from '@/apis/hid';
import {
  computeKeyIndicesFromDefaultKeyRect, deviceConfigManager, getResolvedKeyboardLayoutMatrix,
} from '@/data/deviceConfig';
import {
  getActiveDevice, resolveConfigProductId, useActiveDeviceStore, useDeviceInfoStore, withHighPriorityBatch,
} from '@/store/activeDevice';
import { activeConnection } from '@/store/edits';
import { useAdvancedKeyStore } from './advancedKeys';
import { useFunctionalAreaStore } from './functionalArea';
import { useKeyboardStore } from './keyboard';
import { useKeyTravelStore } from './keyTravel';
import { useKeyboardLayoutIndexStore } from './layoutIndex';
import { useLightStore } from './light';
import { useOnBoardStore } from './onBoard';

const RECENT_REFRESH_WINDOW_MS = 800;
export const VOLTAGE_REQUEST: readonly number[] = new Array<number>(56).fill(0);

/** `initialSyncDone` turns true when the last refresh of the connected keyboard has ended, well or not. */
export const useKeyboardDriverSyncStore = create<{
  initialSyncDone: boolean;
  setInitialSyncDone(done: boolean): void;
}>()((set) => ({
  initialSyncDone: false,
  setInitialSyncDone: (initialSyncDone) => set({ initialSyncDone }),
}));

export async function refreshFunctionalArea() {
  const store = useFunctionalAreaStore.getState();
  await store.getCurrentFunctionalAreaData();
  await store.getDefaultFunctionalAreaData();
}

export async function refreshLightData() {
  const store = useLightStore.getState();
  await store.getLightRectData();
  await store.getCustomLightData();
}

export async function refreshKeyTravelArea(connectedDeviceId: string) {
  const { keyTraveSize } = useDeviceInfoStore.getState().deviceInfoData;
  if (deviceManager.getDevice(connectedDeviceId) && keyTraveSize > 0) {
    await useKeyTravelStore.getState().getKeyTravelArea();
  }
}

/** Sizes of the last keyboard must never serve the next: without its own description nothing else is read. */
async function readDeviceInfo() {
  const connection = activeConnection();
  connection.info = (await useDeviceInfoStore.getState().getDeviceInfoData()) ?? connection.info;
  if (!connection.info) throw new Error('The keyboard did not describe itself');
  return connection.info;
}

function assignKeyIndices(productId: number) {
  const { defaultKeyRect } = useKeyboardStore.getState();
  const rows = getResolvedKeyboardLayoutMatrix(productId, defaultKeyRect);
  if (!rows) return;
  useKeyboardLayoutIndexStore.getState().setIndices(computeKeyIndicesFromDefaultKeyRect(defaultKeyRect, rows));
}

async function readEverything(device: IHIDDevice) {
  const info = await readDeviceInfo();
  const listed = useActiveDeviceStore.getState().activeDeviceInfo?.productId ?? 0;
  const productId = resolveConfigProductId(info._productId, device.getDeviceInfo()?.productId, listed);
  const keyboard = useKeyboardStore.getState();
  await keyboard.getDefaultKeyRect();
  assignKeyIndices(productId);
  await refreshFunctionalArea();
  await refreshLightData();
  await keyboard.getCurrentKeyRect();
  await keyboard.getMacCurrentKeyRect();
  await keyboard.getCurrentFnKeyRect();
  await keyboard.getCurrentMacFnKeyRect();
  if (info.keyTraveSize > 0) await useKeyTravelStore.getState().getKeyTravelArea();
  if (info.advancedKeyStorageAreasSize > 0) await useAdvancedKeyStore.getState().getAdvancedKeyMatrix();
  await useOnBoardStore.getState().getOnboardIndex();
  if (deviceConfigManager.getCapabilities(productId).keyboard?.supportKeyboardVoltageIndicator) {
    await keyboard.getKeyboardVoltage(VOLTAGE_REQUEST);
  }
}

/** Reads the whole keyboard into the stores. False when it is not the one in use any more. */
export async function fullRefresh(connectedDeviceId: string): Promise<boolean> {
  const device = deviceManager.getDevice(connectedDeviceId);
  if (!device || device !== getActiveDevice()) return false;
  await withHighPriorityBatch(connectedDeviceId, () => readEverything(device));
  return true;
}

let fullRefreshSerial: Promise<unknown> = Promise.resolve();
let lastFullRefreshAt = 0;
let indexCheck: ReturnType<typeof setTimeout> | undefined;

async function refreshInTurn(connectedDeviceId: string, isStale: () => boolean) {
  const { setInitialSyncDone } = useKeyboardDriverSyncStore.getState();
  setInitialSyncDone(false);
  useKeyboardLayoutIndexStore.getState().clearIndices();
  try {
    if (await fullRefresh(connectedDeviceId)) lastFullRefreshAt = Date.now();
  } finally {
    if (!isStale()) setInitialSyncDone(true);
  }
}

/** A second switch of profile so soon after a refresh would leave the old one on the screen. */
function checkProfileLater(connectedDeviceId: string, isStale: () => boolean, wait: number) {
  clearTimeout(indexCheck);
  indexCheck = setTimeout(async () => {
    if (useActiveDeviceStore.getState().connectedDeviceId !== connectedDeviceId) return;
    const { onboardIndex, getOnboardIndex } = useOnBoardStore.getState();
    try {
      if ((await getOnboardIndex()) !== onboardIndex) await runFullRefreshWithDriverSync(connectedDeviceId, isStale);
    } catch (error) {
      console.error('[DriverSync] fullRefresh 失败:', error);
    }
  }, wait);
}

/** Refreshes run one at a time. `dedup` skips one that comes right behind another. */
export function runFullRefreshWithDriverSync(
  connectedDeviceId: string, isStale: () => boolean, { dedup = false } = {},
): Promise<void> {
  const age = Date.now() - lastFullRefreshAt;
  if (dedup && age < RECENT_REFRESH_WINDOW_MS) {
    console.info('[DriverSync] fullRefresh 去重跳过（距离上次刷新不足窗口）');
    checkProfileLater(connectedDeviceId, isStale, RECENT_REFRESH_WINDOW_MS - age);
    return Promise.resolve();
  }
  const unit = fullRefreshSerial.then(() => refreshInTurn(connectedDeviceId, isStale));
  fullRefreshSerial = unit.catch((error) => console.error('[DriverSync] fullRefresh 失败:', error));
  return unit;
}
