/*
 * Reads and writes the keyboard's key tables in pieces. Two factories each bind a command name to
 * a function, so that most exports differ just in command, direction and log tag, while
 * transfer.ts does the cutting and the waiting. Table readers take their length from the stored
 * device info unless the caller passes other info, and writers take it from the data.
 */
import type { IHIDDevice } from '@/apis/hid';
import { resolveDevice } from '@/store/activeDevice/activeDevice';
import { useDeviceInfoStore } from '@/store/activeDevice/deviceInfo';
import type { CommandName } from '@shared/protocol';
import { readChunks, writeChunks } from './transfer';

/** What the factory reset sends. */
export const FACTORY_RESET_PAYLOAD = [1];
const FN_LOCK_LIST_SIZE = 256;

/**
 * A function, so that the store is read at each call and not once at import, when no keyboard may
 * be known yet.
 */
const storedInfo = () => useDeviceInfoStore.getState().deviceInfoData;

const keyTableReader = (command: CommandName) =>
  async (device?: IHIDDevice, { key_rect_size } = storedInfo()) =>
    readChunks(resolveDevice(device), command, key_rect_size);

/**
 * `tag` shows up only in the log of a refused piece, as in `[Fn 请求 1/3]`. A refusal does not
 * reject: its result code is in `unconfirmed` of what the promise gives.
 */
const writer = (command: CommandName, tag?: string) =>
  async (data: readonly number[], device?: IHIDDevice) => writeChunks(resolveDevice(device), command, data, tag);

export const getDefaultKeyRect = keyTableReader('getKeyboard');
export const getCurrentKeyRect = keyTableReader('getkeyMessage');
export const setCurrentKeyRect = writer('setkeyMessage');
export const getDefaultFnKeyRect = keyTableReader('getFnDefaultMessage');
export const getCurrentFnKeyRect = keyTableReader('getFnMessage');
export const setCurrentFnKeyRect = writer('setFnMessage', 'Fn ');
export const getMacDefaultKeyRect = keyTableReader('getMacDefaultMessage');
export const getMacCurrentKeyRect = keyTableReader('getMacMessage');
export const setMacCurrentKeyRect = writer('setMacMessage');
export const getMacFnDefaultKeyRect = keyTableReader('getMacDefaultFnMessage');
export const getCurrentFnMacKeyRect = keyTableReader('getMacFnMessage');
export const setCurrentFnMacKeyRect = writer('setMacFnMessage');

/** The command's name says "set", but the keyboard answers with the list. */
export const getFnLockList = async (device?: IHIDDevice) =>
  readChunks(resolveDevice(device), 'setFnLockList', FN_LOCK_LIST_SIZE);

export const resetFactorySettings = writer('restKeyBoard');

/** As many bytes are read as `data` has. */
export const getKeyboardVoltage = async (data: readonly number[], device?: IHIDDevice) =>
  readChunks(resolveDevice(device), 'getKeyboardVoltage', data.length);
