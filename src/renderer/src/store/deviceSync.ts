/*
 * Turns reports of the connected keyboard into new readings of what they concern. A report first
 * puts the kept copies in doubt, then waits until its kind has been quiet for `DEBOUNCE_MS`, and
 * only then the matching entry of `reactions` runs. Kinds without an entry are only logged.
 */
import type { HIDDeviceManager } from '@/apis/hid';
import { useKeyboardStore } from '@/store/device';
import { withHighPriorityBatch } from '@/store/deviceBatch';
import {
  refreshFunctionalArea, refreshKeyTravelArea, refreshLightData, runFullRefreshWithDriverSync, VOLTAGE_REQUEST,
} from '@/store/driverSync';
import { forgetCopies } from '@/store/edits';
import type { Area } from '@shared/keyboard';
import { DeviceSyncMessageType as Type, isSyncMessage } from '@shared/protocol';

const DEBOUNCE_MS = 300;
const never = () => false;

interface Reaction {
  log: string;
  /** What the report makes doubtful at once; everything when it is missing. */
  areas?: readonly Area[];
  run(connectedDeviceId: string): Promise<unknown>;
}

/**
 * Full refreshes go without this, since `fullRefresh` opens a batch itself once its turn has come.
 */
const inBatch = (run: (id: string) => Promise<unknown>) => (id: string) => withHighPriorityBatch(id, () => run(id));

/**
 * Reset and profile switch leave `areas` out, which puts every copy in doubt; the voltage is no
 * area, so its empty list touches none.
 */
const reactions: Record<Type, Reaction> = {
  [Type.FUNCTION_SYNC]: {
    log: '[DeviceSync] 功能同步', areas: ['currentFunctionalAreaData'], run: inBatch(refreshFunctionalArea),
  },
  [Type.RESET_COMPLETE]: {
    log: '[DeviceSync] 复位完成，执行全量刷新', run: (id) => runFullRefreshWithDriverSync(id, never),
  },
  [Type.CUSTOM_LIGHT_MATRIX_SYNC]: {
    log: '[DeviceSync] 自定义灯光矩阵同步', areas: ['customLightData'], run: inBatch(refreshLightData),
  },
  [Type.MAGNETIC_KEY_TRAVEL_SYNC]: {
    log: '[DeviceSync] 磁轴键盘按键行程同步', areas: ['keyTravelArea'], run: inBatch(refreshKeyTravelArea),
  },
  [Type.PROFILE_SWITCH_SYNC]: {
    log: '[DeviceSync] 切换 Profile 同步', run: (id) => runFullRefreshWithDriverSync(id, never, { dedup: true }),
  },
  [Type.KEYBOARD_VOLTAGE_SYNC]: {
    log: '[DeviceSync] 键盘电压同步', areas: [],
    run: inBatch(() => useKeyboardStore.getState().getKeyboardVoltage(VOLTAGE_REQUEST)),
  },
};

export async function handleSyncMessage(messageType: number, connectedDeviceId: string): Promise<void> {
  console.info('messageType', messageType);
  const reaction = reactions[messageType as Type];
  if (!reaction) return console.info(`[DeviceSync] 未知同步消息类型: 0x${messageType.toString(16)}`);
  console.info(reaction.log);
  await reaction.run(connectedDeviceId);
}

/** Answers each burst of reports of one kind once, when it has ended. Returns the remover. */
export function listenForDeviceSync(
  manager: Pick<HIDDeviceManager, 'onDeviceData'>, connectedDeviceId: string,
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
    // Done at once, not after the pause: a change made meanwhile must not build on old bytes. The
    // check keeps an unknown type from failing at `.areas`.
    if (type in reactions) forgetCopies(deviceId, reactions[type as Type].areas);
    clearTimeout(timers.get(type));
    // Reports at 0, 100 and 200 ms give one reaction at 500 ms.
    timers.set(type, setTimeout(react, DEBOUNCE_MS, type));
  });
  // Drops reactions that are still waiting; one that has begun runs on.
  return () => {
    remove();
    timers.forEach(clearTimeout);
    timers.clear();
  };
}
