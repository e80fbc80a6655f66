import type { IHIDDevice } from '@/apis/hid';
import { pause } from '@shared/promises';
import {
  answerFilter,
  buildPacket,
  COMMAND_REPORT_ID,
  type CommandName,
  PACKET_HEADER_LENGTH,
  parseResponse,
} from '@shared/protocol';
import { uint32ToLittleEndianBytes } from './crc';

/** How long an answer may take, in ms. The keyboard checks or stores something before it answers the second kind. */
export const answerLimits = { short: 8000, long: 15_000 };

const CONFIRM_LENGTH = 56;

const payloadLength = (device: IHIDDevice) => device.getDataLength() - PACKET_HEADER_LENGTH;

const send = (device: IHIDDevice, packet: number[], limit = answerLimits.short) =>
  device.sendDataAndWaitResponse(packet, COMMAND_REPORT_ID, limit, answerFilter(packet));

/** A command without data still names the length of a whole report. */
const ask = (device: IHIDDevice, command: CommandName) =>
  send(device, buildPacket(device.getProtocol()[command], [], [0, 0], payloadLength(device)));

/** The data of an answer that says "done". */
function accepted(answer: number[]): number[] {
  const { result, data } = parseResponse(answer);
  if (!result.success) throw new Error(result.message);
  return data;
}

const order = (command: CommandName) => async (device: IHIDDevice) => void accepted(await ask(device, command));

/** As "1.05". */
export async function hidReadFirmwareVersionString(device: IHIDDevice): Promise<string> {
  const [minor, major] = accepted(await ask(device, 'getFirmwareVersion'));
  return `${major}.${String(minor).padStart(2, '0')}`;
}

/** The keyboard answers, then leaves the bus and comes back as its bootloader. */
export const hidToBootLoader = order('toBootLoader');
export const hidGetBootLoaderStatusRaw = (device: IHIDDevice) => ask(device, 'getBootLoaderStatus');
export const hidStartUpgrade = order('startUpgrade');
export const hidUpgradeComplete = order('upgradeComplete');
export const hidEndUpgrade = order('endUpgrade');

export function buildConfirmFirmwarePayload(fileSize: number, crc32Value: number): number[] {
  const payload = new Array<number>(CONFIRM_LENGTH).fill(0);
  payload.splice(6, 8, ...uint32ToLittleEndianBytes(fileSize), ...uint32ToLittleEndianBytes(crc32Value));
  return payload;
}

/** Announces the image that is to be written. */
export async function hidConfirmFirmwareInfo(payload56: readonly number[], device: IHIDDevice): Promise<void> {
  accepted(await send(device, buildPacket(device.getProtocol().confirmFirmwareInfo, payload56), answerLimits.long));
}

/** One piece of an image. Unlike every other command it has a long address, no checksum, and fills its report. */
export function buildFirmwareTransferPayload(
  commandByte: number,
  byteOffset: number,
  chunk: Uint8Array,
  reportLength: number,
): number[] {
  const report = [commandByte, ...uint32ToLittleEndianBytes(byteOffset), chunk.length, 0, ...chunk];
  return [...report, ...new Array<number>(reportLength - report.length).fill(0)];
}

/** Sends the whole image, each piece after the keyboard has taken the one before. */
export async function hidTransferUpgradeData(image: Uint8Array, device: IHIDDevice): Promise<void> {
  const command = device.getProtocol().transferUpgradeData;
  const isAnswer = (report: DataView) => report.byteLength > 1 && report.getUint8(1) === command;
  const length = payloadLength(device);
  for (let at = 0; at < image.length; at += length) {
    const report = buildFirmwareTransferPayload(command, at, image.subarray(at, at + length), device.getDataLength());
    accepted(await device.sendDataAndWaitResponse(report, COMMAND_REPORT_ID, answerLimits.long, isAnswer));
  }
}

const NOT_READY = 0x0f;
/** In milliseconds. */
export const readiness = { pause: 500, limit: 20_000 };

/** Waits until a bootloader that has just started can take an image. False when it never can. */
export async function hidPollBootLoaderReady(device: IHIDDevice): Promise<boolean> {
  for (const end = performance.now() + readiness.limit; performance.now() < end;) {
    const { result } = parseResponse(await hidGetBootLoaderStatusRaw(device));
    if (result.code !== NOT_READY) return true;
    await pause(readiness.pause);
  }
  return false;
}
