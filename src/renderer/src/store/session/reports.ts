/*
 * Turns the reports that a keyboard sends by itself into new readings of the stores. A report
 * first drops the held copies of the areas it concerns, then starts or restarts the timer of its
 * kind; when that runs out, the table of reactions decides between a full refresh, a single
 * request and reading the areas again.
 */
import type { HIDDeviceManager } from '@/apis/hid';
import { refreshAreas, runFullRefreshWithDriverSync, useKeyboardStore, VOLTAGE_REQUEST } from '@/store/device';
import { forgetCopies } from '@/store/edits';
import { areasOfReport } from '@shared/keyboard';
import { DeviceSyncMessageType as Type, isSyncMessage } from '@shared/protocol';

const DEBOUNCE_MS = 300;
/**
 * Answers the refresh's question whether to stop early; `readKeyboard` asks there whether the
 * keyboard is still in use.
 */
const never = () => false;

interface Reaction {
  log: string;
  /** The keyboard may hold something else in every area. */
  isAboutAll?: true;
  /** Without it the areas that the report is about are read again. */
  run?(connectedDeviceId: string): Promise<unknown>;
}

const reactions: Record<Type, Reaction> = {
  [Type.FUNCTION_SYNC]: { log: '[DeviceSync] 功能同步' },
  [Type.RESET_COMPLETE]: {
    log: '[DeviceSync] 复位完成，执行全量刷新',
    isAboutAll: true,
    run: (id) => runFullRefreshWithDriverSync(id, never),
  },
  [Type.CUSTOM_LIGHT_MATRIX_SYNC]: { log: '[DeviceSync] 自定义灯光矩阵同步' },
  [Type.MAGNETIC_KEY_TRAVEL_SYNC]: { log: '[DeviceSync] 磁轴键盘按键行程同步' },
  [Type.PROFILE_SWITCH_SYNC]: {
    log: '[DeviceSync] 切换 Profile 同步',
    isAboutAll: true,
    // A switch of profile soon after another full refresh waits instead of reading at once.
    run: (id) => runFullRefreshWithDriverSync(id, never, { dedup: true }),
  },
  [Type.KEYBOARD_VOLTAGE_SYNC]: {
    log: '[DeviceSync] 键盘电压同步',
    run: () => useKeyboardStore.getState().getKeyboardVoltage(VOLTAGE_REQUEST),
  },
};

const isKnown = (type: number): type is Type => type in reactions;

export async function handleSyncMessage(messageType: number, connectedDeviceId: string): Promise<void> {
  console.info('messageType', messageType);
  if (!isKnown(messageType)) return console.info(`[DeviceSync] 未知同步消息类型: 0x${messageType.toString(16)}`);
  // A kind without its own `run` falls back to reading its areas.
  const { log, run = () => refreshAreas(areasOfReport(messageType)) } = reactions[messageType];
  console.info(log);
  await run(connectedDeviceId);
}

/** Answers each burst of reports of one kind once, when it has ended. Returns the remover. */
export function listenForDeviceSync(
  manager: Pick<HIDDeviceManager, 'onDeviceData'>,
  connectedDeviceId: string,
): () => void {
  const timers = new Map<number, ReturnType<typeof setTimeout>>();
  const react = (type: number) => {
    timers.delete(type);
    handleSyncMessage(type, connectedDeviceId)
      .catch((error) => console.error('[DeviceSync] 处理同步消息失败:', error));
  };
  const remove = manager.onDeviceData((deviceId, report) => {
    if (deviceId !== connectedDeviceId || !isSyncMessage(report)) return;
    const type = report.getUint8(1);
    // Done at once and not after the debounce: an edit within those 300 ms would otherwise build
    // on old bytes.
    if (isKnown(type)) forgetCopies(deviceId, reactions[type].isAboutAll ? undefined : areasOfReport(type));
    // Reports of one kind at 0, 100 and 200 ms thus give one reaction, at 500.
    clearTimeout(timers.get(type));
    timers.set(type, setTimeout(react, DEBOUNCE_MS, type));
  });
  // Timers that still wait are dropped too; a reaction that already runs goes on to its end.
  return () => {
    remove();
    timers.forEach(clearTimeout);
    timers.clear();
  };
}
