import { formatToHex } from '../protocol/bytes';
import { type Bytes, wordAt } from './bytes';

export const DESCRIPTION_SIZE = 64;
/** Nothing behind these is decoded, and an old keyboard may not have it. */
export const DESCRIPTION_USED_SIZE = 51;

function versionText(major: number, minor: number) {
  return major || minor ? `${major.toString(16)}.${formatToHex(minor).slice(2)}` : '1.0';
}

/** Decodes the block in which a keyboard describes itself. Travel values are counted in `keyStepMarker` mm. */
export function decodeDeviceInfo(block: Bytes) {
  const word = (at: number) => wordAt(block, at);
  const keyTravelStep = block[44] || 10;
  return {
    _productId: word(2),
    valid_data: word(0) === 0,
    key_rect_size: block[4] * 3,
    hong_space_size: block[5] * 256,
    version: versionText(block[11], block[10]),
    keySize: block[6],
    keyTraveSize: block[7] * keyTravelStep,
    advancedKeyStorageAreasSize: block[8] * 64,
    keyStepMarker: (block[16] & 0x7f) / (block[16] & 0x80 ? 1000 : 100),
    keyMaxMarker: word(17),
    setPrMax: word(19),
    setPrMin: word(21),
    setFastPrMax: word(23),
    setFastPrMin: word(25),
    setBaseDeadZoneMax: word(27),
    defaultPressMarker: word(29),
    defaultReleaseMarker: word(31),
    defaultFastTiggerEn: block[33],
    defaultFastPressMarker: word(37),
    defaultFastReleaseMarker: word(39),
    defaultBaseDeadZone: word(41),
    deviceType: block[9],
    lightRankMax: block[12] || 4,
    speedRankMax: block[13] || 4,
    defaultAxis: block[43],
    keyTravelStep,
    defaultTopDeadZone: word(45),
    lightDataLength: block[47] || 64,
    customLightDataLength: block[48],
    fourLightDataLength: word(49),
  };
}

/** What a keyboard tells of itself: the sizes of its areas, its limits and factory values. */
export type DeviceInfoData = ReturnType<typeof decodeDeviceInfo>;

/** Before anything was read every size is 0, so nothing is read or written by it. */
export const emptyDeviceInfo: DeviceInfoData = {
  ...decodeDeviceInfo(new Array<number>(DESCRIPTION_SIZE).fill(0)),
  valid_data: false,
  version: '',
  lightRankMax: 0,
  speedRankMax: 0,
  lightDataLength: 0,
};
