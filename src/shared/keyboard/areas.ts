import type { CommandName } from '../protocol/commands';
import { DeviceSyncMessageType } from '../protocol/syncReport';
import { places } from './bytes';
import type { DeviceInfoData } from './description';
import { isMultiLight } from './light';
import { settingAround } from './settings';

export interface AreaRow {
  read: CommandName;
  /** Missing where the keyboard lets nobody change it. */
  write?: CommandName;
  size(info: DeviceInfoData): number;
  /** Read whenever the whole keyboard is, in the order of this table. */
  isRefreshed?: true;
  /** A copy of it belongs to each local profile. */
  inProfile?: true;
  /** What the keyboard says when the area is worth reading again. */
  report?: DeviceSyncMessageType;
  /** The places of the value that this byte belongs to: the keyboard never gets half of one and half of another. */
  valueAround?(at: number): readonly number[];
}

const keyTable = (info: DeviceInfoData) => info.key_rect_size;
const layer = {
  size: keyTable,
  isRefreshed: true,
  inProfile: true,
  valueAround: (at: number) => places(at - (at % 3), 3),
} as const;
const settings = (info: DeviceInfoData) => info.lightDataLength;

function customLight(info: DeviceInfoData) {
  if (info.deviceType === 4) return info.fourLightDataLength * info.customLightDataLength;
  return info.deviceType === 5 ? info.key_rect_size * 3 : info.key_rect_size;
}

/**
 * Every memory area of a keyboard, under the name of the store field that shows it. What reads, writes, refreshes and
 * keeps areas goes by this table.
 */
export const areas = {
  defaultKeyRect: { read: 'getKeyboard', size: keyTable, isRefreshed: true },
  currentFunctionalAreaData: {
    read: 'getdData',
    write: 'setData',
    size: settings,
    isRefreshed: true,
    inProfile: true,
    report: DeviceSyncMessageType.FUNCTION_SYNC,
    valueAround: settingAround,
  },
  defaultFunctionalAreaData: {
    read: 'getDefaultFunctionAreaInfo',
    size: settings,
    isRefreshed: true,
    report: DeviceSyncMessageType.FUNCTION_SYNC,
  },
  /** Which light belongs to which key. */
  lightRectData: {
    read: 'getLightRect',
    size: (info) => (isMultiLight(info.deviceType) ? info.fourLightDataLength * 3 : info.key_rect_size),
    isRefreshed: true,
    report: DeviceSyncMessageType.CUSTOM_LIGHT_MATRIX_SYNC,
  },
  customLightData: {
    read: 'getCustomLightMessage',
    write: 'setCustomLightMessage',
    size: customLight,
    isRefreshed: true,
    inProfile: true,
    report: DeviceSyncMessageType.CUSTOM_LIGHT_MATRIX_SYNC,
  },
  currentKeyRect: { read: 'getkeyMessage', write: 'setkeyMessage', ...layer },
  macCurrentKeyRect: { read: 'getMacMessage', write: 'setMacMessage', ...layer },
  currentFnKeyRect: { read: 'getFnMessage', write: 'setFnMessage', ...layer },
  macCurrentFnKeyRect: { read: 'getMacFnMessage', write: 'setMacFnMessage', ...layer },
  keyTravelArea: {
    read: 'magneticAxisReadButtonTravelArea',
    write: 'magneticAxisWriteButtonTravelArea',
    size: (info) => info.keyTraveSize,
    isRefreshed: true,
    inProfile: true,
    report: DeviceSyncMessageType.MAGNETIC_KEY_TRAVEL_SYNC,
    valueAround: (at) => [at, at ^ 1],
  },
  advancedKeyMatrix: {
    read: 'magneticAxisReadAdvancedKeyStorageArea',
    write: 'magneticAxisWriteAdvancedKeyStorageArea',
    size: (info) => info.advancedKeyStorageAreasSize,
    isRefreshed: true,
    inProfile: true,
  },
  defaultFnKeyRect: { read: 'getFnDefaultMessage', size: keyTable },
  macDefaultKeyRect: { read: 'getMacDefaultMessage', size: keyTable },
  macFnDefaultKeyRect: { read: 'getMacDefaultFnMessage', size: keyTable },
  /** The command's name says "set", but the keyboard answers with the list. */
  fnLockList: { read: 'setFnLockList', size: () => 256 },
  defaultCustomLightEffect: { read: 'getDefaultCustomLightEffect', size: customLight },
  /** Keyboards that don't tell its size still show what is in it. */
  macroArea: {
    read: 'gethongMessage',
    write: 'sethongMessage',
    size: (info) => info.hong_space_size || 256,
  },
} as const satisfies Record<string, AreaRow>;

type Areas = typeof areas;
export type Area = keyof Areas;
type AreasWith<Property extends keyof AreaRow> = { [A in Area]: Property extends keyof Areas[A] ? A : never }[Area];

/** The areas that can be changed. */
export type WritableArea = AreasWith<'write'>;
export type ProfileArea = AreasWith<'inProfile'>;

const areasWith = <Property extends keyof AreaRow>(property: Property) =>
  (Object.keys(areas) as Area[]).filter((area) => property in areas[area]) as AreasWith<Property>[];

/** The others stay as they are, whatever profile the keyboard uses. */
export const writableAreas: readonly WritableArea[] = areasWith('write');
export const profileAreas: readonly ProfileArea[] = areasWith('inProfile');
export const refreshedAreas: readonly Area[] = areasWith('isRefreshed');

export const areasOfReport = (type: DeviceSyncMessageType): readonly Area[] =>
  areasWith('report').filter((area) => areas[area].report === type);
