/*
 * Reads and writes the keyboard's settings areas by binding command names to the chunked
 * transfers. No stored size is consulted here: readers are told the length by the caller, and
 * writers send as many bytes as they are given, counted from the start of the area.
 */
import type { IHIDDevice } from '@/apis/hid';
import { resolveDevice } from '@/store/activeDevice/activeDevice';
import type { CommandName } from '@shared/protocol';
import { readChunks, writeChunks } from './transfer';

const ONBOARD_BLOCK_SIZE = 64;

const reader = (command: CommandName) =>
  async (length: number, device?: IHIDDevice) => readChunks(resolveDevice(device), command, length);

const writer = (command: CommandName) =>
  async (data: readonly number[], device?: IHIDDevice) => writeChunks(resolveDevice(device), command, data);

export const getDefaultFunctionAreaInfo = reader('getDefaultFunctionAreaInfo');
/**
 * The spelling of the command is a key of the protocol table, from which `ask` takes the command
 * for the packet. It can only be changed together with that table.
 */
export const getCurrentFunctionAreaInfo = reader('getdData');
export const setFunctionAreaInfo = writer('setData');
export const getTravelArea = reader('magneticAxisReadButtonTravelArea');
export const setTravelArea = writer('magneticAxisWriteButtonTravelArea');
export const getAdvancedKeyMatrix = reader('magneticAxisReadAdvancedKeyStorageArea');
export const setAdvancedKeyMatrix = writer('magneticAxisWriteAdvancedKeyStorageArea');
export const getMacroArea = reader('gethongMessage');
export const setMacroArea = writer('sethongMessage');

/** Byte 0 is the index of the active onboard profile. */
export const getCurrentOnboardIndex = async (device?: IHIDDevice) =>
  readChunks(resolveDevice(device), 'getProFile', ONBOARD_BLOCK_SIZE);
export const setOnboardIndex = writer('setProFile');
