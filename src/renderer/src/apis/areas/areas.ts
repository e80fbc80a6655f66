import type { IHIDDevice } from '@/apis/hid';
import type { DeviceInfoData } from './deviceInfo';
import * as tables from './keyTables';
import * as light from './light';
import * as settings from './settings';
import type { AreaRead, AreaWrite } from './transfer';

interface AreaOperations {
  read(device: IHIDDevice, info: DeviceInfoData): Promise<AreaRead>;
  write?(data: readonly number[], device: IHIDDevice): Promise<AreaWrite>;
}

/** Every memory area that is kept, under the name of the store field that shows it. */
export const areas = {
  defaultKeyRect: { read: tables.getDefaultKeyRect },
  currentKeyRect: { read: tables.getCurrentKeyRect, write: tables.setCurrentKeyRect },
  defaultFnKeyRect: { read: tables.getDefaultFnKeyRect },
  currentFnKeyRect: { read: tables.getCurrentFnKeyRect, write: tables.setCurrentFnKeyRect },
  macDefaultKeyRect: { read: tables.getMacDefaultKeyRect },
  macCurrentKeyRect: { read: tables.getMacCurrentKeyRect, write: tables.setMacCurrentKeyRect },
  macFnDefaultKeyRect: { read: tables.getMacFnDefaultKeyRect },
  macCurrentFnKeyRect: { read: tables.getCurrentFnMacKeyRect, write: tables.setCurrentFnMacKeyRect },
  fnLockList: { read: tables.getFnLockList },
  defaultFunctionalAreaData: {
    read: (device, info) => settings.getDefaultFunctionAreaInfo(info.lightDataLength, device),
  },
  currentFunctionalAreaData: {
    read: (device, info) => settings.getCurrentFunctionAreaInfo(info.lightDataLength, device),
    write: settings.setFunctionAreaInfo,
  },
  keyTravelArea: {
    read: (device, info) => settings.getTravelArea(info.keyTraveSize, device),
    write: settings.setTravelArea,
  },
  advancedKeyMatrix: {
    read: (device, info) => settings.getAdvancedKeyMatrix(info.advancedKeyStorageAreasSize, device),
    write: settings.setAdvancedKeyMatrix,
  },
  macroArea: {
    read: (device, info) => settings.getMacroArea(info.hong_space_size || 256, device),
    write: settings.setMacroArea,
  },
  lightRectData: { read: (device, info) => light.getLightRect(device, { deviceInfoSnapshot: info }) },
  defaultCustomLightEffect: { read: light.getDefaultCustomLightEffect },
  customLightData: { read: light.getCustomLightData, write: light.setCustomLightData },
} satisfies Record<string, AreaOperations>;

export type Area = keyof typeof areas;

/** The areas that can be changed. */
export type WritableArea = { [A in Area]: (typeof areas)[A] extends { write: unknown } ? A : never }[Area];
