import { type DeviceInfo, deviceManager, otherInterface } from '@/apis/hid';
import { readStored, store } from '@/lib/storage';
import { ownProductId, useDeviceInfoStore } from '@/store/activeDevice';
import type { AppsBridge, HidBridge } from '@shared/bridge';
import { customKeysOf } from './list';
import { CONSUMER_REPORT_ID, parseCustomKeySlot } from './slots';
import type { CustomKeyItem } from './types';

const CONSUMER_USAGE_PAGE = 0x0c;
const CONSUMER_USAGE = 1;
const DEBOUNCE_MS = 250;
/** A slow system lists this interface late, or nothing in time. */
const LOOKS_AGAIN_AFTER = [1000, 5000, 15_000, 60_000];

type FindItem = (slot: number) => CustomKeyItem | undefined;

/** Turns the reports of one keyboard's consumer keys into launches: one for each press, however long it lasts. */
export class CustomKeyPresses {
  private pressed?: number;
  private readonly launchedAt = new Map<number, number>();

  constructor(private readonly apps: AppsBridge, private readonly find: FindItem) {}

  release() {
    this.pressed = undefined;
  }

  hear(report: readonly number[]) {
    if (report[0] !== CONSUMER_REPORT_ID) return;
    const slot = parseCustomKeySlot(report);
    const isHeld = slot !== undefined && slot === this.pressed;
    this.pressed = slot;
    const item = slot === undefined || isHeld ? undefined : this.find(slot);
    if (item) this.launch(item);
  }

  private launch({ slot, type, target }: CustomKeyItem) {
    const now = performance.now();
    if (now - (this.launchedAt.get(slot) ?? -Infinity) < DEBOUNCE_MS) return;
    this.launchedAt.set(slot, now);
    const address = target.trim();
    if (!address) return;
    const way = type === 'url' ? 'launchUrl' : 'launchPath';
    this.apps[way](address).catch((error) => console.error(`[customKey] ${way} failed:`, error));
  }
}

/** Listens to the keyboard's consumer interface. Returns what ends it, also while it is still being opened. */
export function attachConsumerKeys(hid: HidBridge, device: DeviceInfo, presses: CustomKeyPresses): () => void {
  let ended = false;
  let detach: (() => void) | undefined;
  let nextLook: ReturnType<typeof setTimeout> | undefined;
  const close = (path: string) => void hid.closeDevice(path).catch(() => {});

  const attach = async () => {
    const { vendorId, productId } = device;
    const interfaces = await hid.listDevices({ vendorId, productId });
    if (ended) return;
    const found = otherInterface(interfaces, device.path, CONSUMER_USAGE_PAGE, CONSUMER_USAGE);
    if (!found?.path) {
      console.warn('[customKey] 未找到消费者控制 HID collection，自定义按键触发不可用');
      return;
    }
    const { path } = found;
    await hid.openDevice(path, { nonExclusive: true });
    if (ended) return close(path);
    const stop = hid.onData((event) => event.path === path && presses.hear(event.data));
    detach = () => {
      stop();
      close(path);
    };
  };

  const look = async ([rest, ...later]: readonly number[]) => {
    await attach().catch((error) => console.error('[customKey] 连接消费者控制接口失败:', error));
    if (rest && !ended && !detach) nextLook = setTimeout(look, rest, later);
  };

  void look(LOOKS_AGAIN_AFTER);
  return () => {
    ended = true;
    clearTimeout(nextLook);
    detach?.();
    detach = undefined;
    presses.release();
  };
}

/** Where a keyboard's model is noted: under its path, which may be another one after the next start, and its USB id. */
const notesOf = ({ productId, path }: DeviceInfo) => [`model-${productId}-${path}`, `model-${productId}`];

/**
 * A receiver hides it and some models share a USB id, so until a keyboard is opened it counts as the last one there. Of
 * several with one id in new places nobody knows which is which.
 */
function lastModelOf(device: DeviceInfo, all: readonly DeviceInfo[]) {
  const isAlone = all.filter(({ productId }) => productId === device.productId).length === 1;
  const notes = notesOf(device).slice(0, isAlone ? 2 : 1);
  return ownProductId(Number(notes.map(readStored).find(Boolean) ?? 0), device.productId);
}

const itemsOf = (productId: number): FindItem => (slot) =>
  customKeysOf(productId).items?.find((item) => item.slot === slot);

/**
 * Opens the address or the program behind a custom key when it is pressed on the keyboard in use. Returns what ends it.
 */
export function launchCustomKeys(connectedDeviceId: string): () => void {
  const { hidBridge, appsBridge } = window;
  const info = deviceManager.getDeviceInfo(connectedDeviceId);
  if (!hidBridge || !appsBridge || !info) return () => {};
  const device = { ...info, path: connectedDeviceId };
  let followed = 0;
  let leave = () => {};
  /** A keyboard behind a receiver tells its model later. */
  const followList = () => {
    const { _productId: model } = useDeviceInfoStore.getState().deviceInfoData;
    if (model) notesOf(device).forEach((note) => store(note, String(model)));
    const productId = ownProductId(model, device.productId);
    if (productId === followed) return;
    leave();
    followed = productId;
    leave = productId ? customKeysOf(productId).follow(() => {}) : () => {};
  };
  followList();
  const unsubscribe = useDeviceInfoStore.subscribe(followList);
  const find: FindItem = (slot) => (followed ? itemsOf(followed)(slot) : undefined);
  const detach = attachConsumerKeys(hidBridge, device, new CustomKeyPresses(appsBridge, find));
  // It is plugged in again before anybody chooses it again: until then it is one of those that wait.
  const stopWatching = deviceManager.onDeviceDisconnect((id) => id === connectedDeviceId && detach());
  return () => {
    stopWatching();
    unsubscribe();
    leave();
    detach();
  };
}

/** The same on all other keyboards. `inUse` is the path of the one in use, if there is one. */
export function launchWaitingCustomKeys(devices: readonly DeviceInfo[], inUse?: string): () => void {
  const { hidBridge, appsBridge } = window;
  if (!hidBridge || !appsBridge) return () => {};
  const stops = devices.flatMap((device) => {
    const model = device.path === inUse ? 0 : lastModelOf(device, devices);
    if (!model) return [];
    const presses = new CustomKeyPresses(appsBridge, itemsOf(model));
    return [customKeysOf(model).follow(() => {}), attachConsumerKeys(hidBridge, device, presses)];
  });
  return () => stops.forEach((stop) => stop());
}
