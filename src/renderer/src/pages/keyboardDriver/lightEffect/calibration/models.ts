import type { DeviceInfoData } from '@shared/keyboard';

const always: readonly number[] = [12819, 12887, 12776, 12899, 12850, 12846, 12866];
const withNewFirmware: readonly number[] = [12753, 12797];

/** Versions are texts of one form, which sort like the numbers that they stand for. */
export const hasColourCalibration = ({ _productId: id, version }: Pick<DeviceInfoData, '_productId' | 'version'>) =>
  always.includes(id) || (withNewFirmware.includes(id) && version > '1.21');
