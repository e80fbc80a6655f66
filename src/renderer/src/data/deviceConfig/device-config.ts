import { ApiConstants, type CommandName, GamingKeyboard2 } from '@shared/protocol';
import { keyboard_12700 } from './12700';
import { keyboard_12737_Ardley } from './12737_Ardley';
import { keyboard_12913 } from './12913';
import { keyboard_12924 } from './12924';
import { receiver_49271 } from './49271';
import type { DeviceCapabilities, DeviceCommunication, DeviceConfigEntry, ReceiverEntry } from './types';

const keyboards: readonly DeviceConfigEntry[] = [keyboard_12913, keyboard_12700, keyboard_12737_Ardley, keyboard_12924];
const receivers: readonly ReceiverEntry[] = [receiver_49271];

/** Every supported model, in the order in which devices are looked for. */
export const deviceConfigList = [...keyboards, ...receivers];

export const DONGLE_PID_SET: ReadonlySet<number> = new Set(receivers.map((entry) => entry.identity.productId));

export const DONGLE_COMM_BY_PID: ReadonlyMap<number, DeviceCommunication> = new Map(
  receivers.map((entry) => [entry.identity.productId, entry.communication]),
);

export const KEYBOARD_BOOLEAN_FEATURES = [
  'supportScreen',
  'supportWireless',
  'supportKeyboardVoltageIndicator',
  'supportOnboard',
  'supportAdvancedKey',
  'keyboardType',
  'keyboardModeType',
  'lightCount',
] as const;

export type KeyboardFeature = (typeof KEYBOARD_BOOLEAN_FEATURES)[number];

/** Answers for the keyboards. Of a receiver it knows only how to talk to it. */
export class DeviceConfigManager {
  private static instance?: DeviceConfigManager;
  private readonly configs = new Map<number, DeviceConfigEntry>();

  private constructor() {
    this.initConfigs();
  }

  static getInstance() {
    return (DeviceConfigManager.instance ??= new DeviceConfigManager());
  }

  initConfigs() {
    keyboards.forEach((entry) => this.addOrUpdateConfig(entry));
  }

  getConfig(productId: number) {
    return this.configs.get(productId);
  }

  getProtocol(productId: number) {
    return this.getConfig(productId)?.communication.protocol
      ?? DONGLE_COMM_BY_PID.get(productId)?.protocol
      ?? GamingKeyboard2;
  }

  getCapabilities(productId: number): Partial<DeviceCapabilities> {
    return this.getConfig(productId)?.capabilities ?? {};
  }

  /** False for what is no yes or no, such as the type of the keyboard. */
  hasFeature(productId: number, feature: KeyboardFeature) {
    const features: Partial<Record<KeyboardFeature, unknown>> = this.getCapabilities(productId).keyboard ?? {};
    return features[feature] === true;
  }

  hasAxisTypeList(productId: number) {
    return Boolean(this.getConfig(productId)?.behavior.axisTypeList?.length);
  }

  getAllDevices() {
    return [...this.configs.values()];
  }

  addOrUpdateConfig(entry: DeviceConfigEntry) {
    this.configs.set(entry.identity.productId, entry);
  }

  getCmdId(productId: number, command: CommandName) {
    return this.getProtocol(productId)[command];
  }

  /** Without the receiver's own length its answers would be read, and its writes cut, at the wrong place. */
  getDataLength(productId: number) {
    return this.getConfig(productId)?.communication.dataLength
      || DONGLE_COMM_BY_PID.get(productId)?.dataLength
      || ApiConstants.DEFAULT_DATA_LENGTH;
  }
}

export const deviceConfigManager = DeviceConfigManager.getInstance();

/** What these lookups need of a connected device. */
interface HidIdentity {
  productId?: number;
}

export const isDonglePid = (productId?: number | null) => productId != null && DONGLE_PID_SET.has(productId);

/** Whether the keyboard is reached by radio: a receiver itself is plugged in, but nobody's keyboard is one. */
export const isWireless = (productId: number) =>
  isDonglePid(productId) || deviceConfigManager.hasFeature(productId, 'supportWireless');

export const getIs8kKeyboard = ({ productId }: HidIdentity) =>
  deviceConfigManager.getCapabilities(productId ?? 0).common?.usbTransferRate === '8k';

export const getDeviceProtocol = ({ productId }: HidIdentity) =>
  productId ? deviceConfigManager.getProtocol(productId) : GamingKeyboard2;

export const getDataLength = ({ productId }: HidIdentity) =>
  productId ? deviceConfigManager.getDataLength(productId) : ApiConstants.DEFAULT_DATA_LENGTH;
