import type { Priority } from '@shared/channels';
import type { LightData } from '@shared/lightScene';
import {
  buildPacket,
  COMMAND_REPORT_ID,
  expectedResponse,
  GamingKeyboard2,
  PACKET_HEADER_LENGTH,
  parseResponse,
  repeatsRequest,
} from '@shared/protocol';
import type { ReportFilter } from '../hid/DeviceHandle';

const ANSWER_LIMIT = 2000;
/** Chunks are addressed with 16 bits. */
const LONGEST_FRAME = 0x10000;

/** The keyboard that a frame goes to. */
export interface FrameTarget {
  path: string;
  dataLength: number;
  protocol: Pick<typeof GamingKeyboard2, 'syncLightSetting'>;
  writeAndWaitResponse(
    data: readonly number[],
    filter: ReportFilter,
    timeout: number,
    priority: Priority,
  ): Promise<Uint8Array>;
}

interface SendOptions {
  priority?: Priority;
  /** Asked before each packet; the rest of the frame is dropped when it says no. */
  shouldContinue?: () => boolean;
  /** Hears of every packet that failed. */
  onFailure?: (text: string, error?: unknown) => void;
}

/** Fractions come from the brightness; what lies outside would wrap round and light up as something else. */
const toLevel = (value: number) => Math.min(255, Math.max(0, Math.trunc(value) || 0));

/** Sends one frame, a packet after each answer. A packet that fails is neither repeated nor thrown. */
export async function syncLightMain(
  lightData: LightData,
  device: FrameTarget,
  { priority = 'high', shouldContinue, onFailure = console.error }: SendOptions = {},
): Promise<void> {
  const chunk = device.dataLength - PACKET_HEADER_LENGTH;
  if (!Array.isArray(lightData) || lightData.length >= LONGEST_FRAME || !(chunk > 0))
    throw new Error('Not a light frame');
  const count = Math.ceil(lightData.length / chunk);
  for (let at = 0; at < count; at++) {
    if (shouldContinue && !shouldContinue()) return;
    const start = at * chunk;
    const colours = lightData.slice(start, start + chunk).map(toLevel);
    const packet = buildPacket(device.protocol.syncLightSetting, colours, [start & 0xff, start >> 8]);
    const expected = expectedResponse(packet);
    try {
      const answer = await device.writeAndWaitResponse(
        [COMMAND_REPORT_ID, ...packet],
        (report) => repeatsRequest(report, expected),
        ANSWER_LIMIT,
        priority,
      );
      const { success, message } = parseResponse(answer).result;
      if (!success) onFailure(`[Light] syncLight packet ${at + 1}/${count} failed: ${message}`);
    } catch (error) {
      onFailure(`[Light] syncLight timeout on packet ${at + 1}/${count}:`, error);
    }
  }
}
