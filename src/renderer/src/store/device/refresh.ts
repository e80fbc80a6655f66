import { create } from 'zustand';
import { deviceManager } from '@/apis/hid';
import {
  computeKeyIndicesFromDefaultKeyRect,
  deviceConfigManager,
  getResolvedKeyboardLayoutMatrix,
} from '@/data/deviceConfig';
import {
  getActiveDevice,
  resolveConfigProductId,
  useActiveDeviceStore,
  useDeviceInfoStore,
  withHighPriorityBatch,
} from '@/store/activeDevice';
import { activeConnection, type KeyboardConnection } from '@/store/edits';
import { type Area, refreshedAreas } from '@shared/keyboard';
import { inLine } from '@shared/promises';
import { useKeyboardStore } from './keyboard';
import { useKeyboardLayoutIndexStore } from './layoutIndex';
import { useOnBoardStore } from './onBoard';

const RECENT_REFRESH_WINDOW_MS = 800;
/** What takes no longer leaves the board on the screen, in ms. Behind a receiver a keyboard needs about half of it. */
export const noticeable = { ms: 1000 };
/** What only some pages need. They read it behind each reading of the whole keyboard. */
export const factoryTables: readonly Area[] = [
  'defaultFnKeyRect',
  'macDefaultKeyRect',
  'macFnDefaultKeyRect',
  'fnLockList',
];
export const VOLTAGE_REQUEST: readonly number[] = new Array<number>(56).fill(0);

/** Without these the rest of the keyboard can still be read and shown. */
const failures: Partial<Record<Area, string>> = {
  currentFunctionalAreaData: '获取当前功能区信息失败:',
  defaultFunctionalAreaData: '获取默认功能区信息失败:',
};

/**
 * `initialSyncDone` turns true when the last refresh of the connected keyboard has ended, well or not; `isIncomplete`
 * says that it did not end well. `isShown` is for boards: placeholders stand for a keyboard until it was read, but one
 * that is read once more stays on the screen, unless that takes long.
 */
export const useKeyboardDriverSyncStore = create<{
  initialSyncDone: boolean;
  isIncomplete: boolean;
  isShown: boolean;
  setInitialSyncDone(done: boolean): void;
}>()((set) => ({
  initialSyncDone: false,
  isIncomplete: false,
  isShown: false,
  setInitialSyncDone: (initialSyncDone) => set({ initialSyncDone, isShown: initialSyncDone }),
}));

/** A question that the keyboard in use leaves unanswered is asked once more. */
export async function askTwice<T>(keyboard: KeyboardConnection, ask: () => Promise<T>): Promise<T> {
  try {
    return await ask();
  } catch (error) {
    if (!keyboard.isInUse()) throw error;
    console.warn('[DriverSync] asking again:', error);
    return ask();
  }
}

/** Sizes of the last keyboard must never serve the next: without its own description nothing else is read. */
async function describe(keyboard: KeyboardConnection) {
  keyboard.info = (await useDeviceInfoStore.getState().getDeviceInfoData(keyboard.device)) ?? keyboard.info;
  if (!keyboard.info) throw new Error('The keyboard did not describe itself');
  return keyboard.info;
}

/** Reads some areas again. A keyboard that nobody has read yet describes itself first. */
export async function refreshAreas(areas: readonly Area[]): Promise<void> {
  const keyboard = activeConnection();
  await withHighPriorityBatch(keyboard.id, async () => {
    if (!keyboard.info) await askTwice(keyboard, () => describe(keyboard));
    for (const area of areas) await keyboard.area(area).read();
    if (areas.includes('defaultKeyRect')) assignKeyIndicesFromDefaultKeyRect(configIdOf(keyboard));
  });
}

function configIdOf({ info, device }: KeyboardConnection): number {
  const listed = useActiveDeviceStore.getState().activeDeviceInfo?.productId ?? 0;
  return resolveConfigProductId(info?._productId ?? 0, device.getDeviceInfo()?.productId, listed);
}

function assignKeyIndicesFromDefaultKeyRect(productId: number) {
  const { defaultKeyRect } = useKeyboardStore.getState();
  const rows = getResolvedKeyboardLayoutMatrix(productId, defaultKeyRect);
  if (!rows) return;
  useKeyboardLayoutIndexStore.getState().setIndices(computeKeyIndicesFromDefaultKeyRect(defaultKeyRect, rows));
}

/** Rejects in the end when some could not be read without which the rest can be shown. */
async function readAreas(keyboard: KeyboardConnection, areas: readonly Area[], productId: number) {
  let failure: unknown;
  for (const area of areas) {
    if (!keyboard.isInUse()) throw new Error('Another keyboard is in use');
    await askTwice(keyboard, () => keyboard.area(area).read()).catch((error) => {
      if (!failures[area]) throw error;
      console.error(failures[area], error);
      failure = error;
    });
    if (area === 'defaultKeyRect') assignKeyIndicesFromDefaultKeyRect(productId);
  }
  await askTwice(keyboard, useOnBoardStore.getState().getOnboardIndex);
  return failure;
}

const READINGS_AT_MOST = 4;

/** What a hand replaces meanwhile, by choosing another profile, is read again: else two profiles would be shown as one. */
async function readEverything(keyboard: KeyboardConnection) {
  await askTwice(keyboard, () => describe(keyboard));
  const productId = configIdOf(keyboard);
  const { onboard } = keyboard;
  keyboard.forget(factoryTables);
  let failure: unknown;
  for (let reading = 1, seen = -1; seen !== onboard.generation && reading <= READINGS_AT_MOST; reading++) {
    if (!onboard.isChecked()) await askTwice(keyboard, useOnBoardStore.getState().getOnboardIndex);
    seen = onboard.generation;
    const areas = refreshedAreas.filter((area) => reading === 1 || !keyboard.area(area).isKnown());
    failure = await readAreas(keyboard, areas, productId);
  }
  if (deviceConfigManager.getCapabilities(productId).keyboard?.supportKeyboardVoltageIndicator) {
    await useKeyboardStore.getState().getKeyboardVoltage(VOLTAGE_REQUEST);
  }
  if (failure) throw failure;
}

/** Reads the whole keyboard into the stores. False when it is not the one in use any more. */
export async function fullRefresh(connectedDeviceId: string): Promise<boolean> {
  const device = deviceManager.getDevice(connectedDeviceId);
  if (!device || device !== getActiveDevice()) return false;
  const keyboard = activeConnection();
  await withHighPriorityBatch(connectedDeviceId, () => readEverything(keyboard));
  return true;
}

const oneByOne = inLine();
let lastFullRefreshAt = -Infinity;
let indexCheck: ReturnType<typeof setTimeout> | undefined;

const isConnected = (id: string) => useActiveDeviceStore.getState().connectedDeviceId === id;

async function refreshInTurn(connectedDeviceId: string, isStale: () => boolean) {
  // Nobody would end the waiting of the pages, which show another keyboard by now.
  if (!isConnected(connectedDeviceId)) return;
  useKeyboardDriverSyncStore.setState({ initialSyncDone: false });
  const showPlaceholders = setTimeout(() => useKeyboardDriverSyncStore.setState({ isShown: false }), noticeable.ms);
  let isIncomplete = true;
  try {
    if (await fullRefresh(connectedDeviceId)) lastFullRefreshAt = performance.now();
    isIncomplete = false;
  } finally {
    clearTimeout(showPlaceholders);
    if (!isStale() && isConnected(connectedDeviceId))
      useKeyboardDriverSyncStore.setState({ initialSyncDone: true, isIncomplete, isShown: true });
  }
}

/**
 * A second switch of profile so soon after a refresh would leave the old one on the screen. So would a keyboard that has
 * named its new profile some time before it holds the settings, and reports that only then.
 */
function checkProfileLater(connectedDeviceId: string, isStale: () => boolean, wait: number) {
  clearTimeout(indexCheck);
  indexCheck = setTimeout(async () => {
    if (!isConnected(connectedDeviceId)) return;
    const { onboardIndex, getOnboardIndex } = useOnBoardStore.getState();
    try {
      if ((await getOnboardIndex()) !== onboardIndex) await runFullRefreshWithDriverSync(connectedDeviceId, isStale);
      else await refreshAreas(refreshedAreas.filter((area) => !activeConnection().area(area).isKnown()));
    } catch (error) {
      console.error('[DriverSync] fullRefresh 失败:', error);
    }
  }, wait);
}

/** Refreshes run one at a time. `dedup` skips one that comes right behind another. */
export function runFullRefreshWithDriverSync(
  connectedDeviceId: string,
  isStale: () => boolean,
  { dedup = false } = {},
): Promise<void> {
  const age = performance.now() - lastFullRefreshAt;
  if (dedup && age < RECENT_REFRESH_WINDOW_MS) {
    console.info('[DriverSync] fullRefresh 去重跳过（距离上次刷新不足窗口）');
    checkProfileLater(connectedDeviceId, isStale, RECENT_REFRESH_WINDOW_MS - age);
    return Promise.resolve();
  }
  const unit = oneByOne(() => refreshInTurn(connectedDeviceId, isStale));
  unit.catch((error) => console.error('[DriverSync] fullRefresh 失败:', error));
  return unit;
}
