import type { IHIDDevice } from '@/apis/hid';
import type { CommandName } from '@shared/protocol';
import { uint32ToLittleEndianBytes } from './crc';
import { answerLimits } from './magnetic';

/** Carries every step of a mechanical keyboard's upgrade: a command byte and its arguments, nothing else. */
export const MECH_REPORT_ID = 10;

/** What the keyboard tells of its firmware; these bytes go back to it with the new one. */
const VERSION_INFO = [2, 10] as const;

async function ask(command: CommandName, args: readonly number[], keyboard: IHIDDevice, limit = answerLimits.short) {
  const byte = keyboard.getProtocol()[command];
  const matchMechCmd = (report: DataView) => report.byteLength > 1 && report.getUint8(1) === byte;
  return keyboard.sendDataAndWaitResponse([byte, ...args], MECH_REPORT_ID, limit, matchMechCmd);
}

const order = (command: CommandName) => async (device: IHIDDevice) => void (await ask(command, [], device));

export const hidMechOpenDevice = order('mechanicalKeyboardOpenDevice');
export const hidMechEnterDfu = order('mechanicalKeyboardDFU');
export const hidMechStartUpgrade = order('startMechanicalKeyboardUpgrade');
export const hidMechDfuComplete = order('mechanicalKeyboardDFUComplete');
export const hidMechEndDfu = order('endMechanicalKeyboardDFU');

export const hidMechGetVersionInfo = (extra: readonly number[], device: IHIDDevice) =>
  ask('getMechanicalKeyboardVersionInfo', extra, device);

export const hidMechConfirmUpgradeInfo = async (payload: readonly number[], device: IHIDDevice) =>
  void (await ask('confirmMechanicalKeyboardUpgradeInfo', payload, device, answerLimits.long));

export function buildMechConfirmPayload(image: Uint8Array, versionInfo: readonly number[], crc32Value: number) {
  if (versionInfo.length < VERSION_INFO[1]) throw new Error('获取机械键盘固件版本信息失败');
  return [
    ...image.subarray(4, 8),
    ...versionInfo.slice(...VERSION_INFO),
    ...uint32ToLittleEndianBytes(image.length),
    ...uint32ToLittleEndianBytes(crc32Value),
  ];
}

/** The keyboard counts for itself what arrives: it answers none of these reports. */
export async function hidMechTransferUpgradeData(image: Uint8Array, keyboard: IHIDDevice): Promise<void> {
  const length = keyboard.getDataLength() - 1;
  if (length <= 0) throw new Error('设备数据长度不足以容纳机械升级数据片');
  const command = keyboard.getProtocol().transferMechanicalKeyboardUpgradeData;
  for (let at = 0; at < image.length; at += length) {
    await keyboard.sendData([command, ...image.subarray(at, at + length)], MECH_REPORT_ID);
  }
}
