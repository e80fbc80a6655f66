/*
 * Turns a preset's number into a complete travel area and the keys to highlight. The millimetres
 * of a preset are divided into the keyboard's own steps, then laid over the factory area in
 * layers: first the same travel for every slot, then the switch types the board has now, then the
 * travel of special keys. A later layer overrides an earlier one, so their order matters.
 */
import type { Bytes } from './bytes';
import type { DeviceInfoData } from './description';
import { slotFromTripletStart } from './keys';
import { type KeyTravel, recordCount, withSwitchTypesOf, withTravel } from './travel';

/** The setup that a keyboard's travel area holds, as its settings name it. */
export enum CurrentPresetType {
  /**
   * Its value is 0 and it has no entry in `presetOf`, so `applyPreset` answers it with empty
   * travels and no highlighted keys.
   */
  CUSTOM,
  BALANCE,
  GAME,
  LIMIT,
}

export const WASD_KEY_CODES = ['KeyW', 'KeyA', 'KeyS', 'KeyD'] as const;
export const OTHER_GAME_KEY_CODES = [
  'Digit1',
  'Digit2',
  'Digit3',
  'Digit4',
  'KeyQ',
  'KeyE',
  'KeyR',
  'KeyX',
  'KeyC',
  'Space',
  'ControlLeft',
  'CapsLock',
  'ShiftLeft',
] as const;

/** Their rapid trigger is not set finer than 0.01 mm. */
const HIGH_PRECISION_RT_PRODUCT_IDS: readonly (number | undefined)[] = [12819, 12907];

/** In millimetres. */
interface PresetTravel {
  press: number;
  rapid: number;
  bottomDeadZone: number;
}

interface Preset {
  highlighted: readonly string[];
  everyKey: PresetTravel;
  /** What some keys get instead. */
  special: readonly (readonly [codes: readonly string[], travel: PresetTravel])[];
}

/**
 * Undefined for a number without a preset. Without a `productId` the LIMIT preset takes the finer
 * 0.005 mm.
 */
const presetOf = (type: number, productId?: number): Preset | undefined =>
  ({
    [CurrentPresetType.BALANCE]: {
      highlighted: WASD_KEY_CODES,
      everyKey: { press: 1, rapid: 0.1, bottomDeadZone: 0.1 },
      special: [],
    },
    [CurrentPresetType.GAME]: {
      highlighted: [...WASD_KEY_CODES, ...OTHER_GAME_KEY_CODES],
      everyKey: { press: 1.5, rapid: 0.1, bottomDeadZone: 0.1 },
      special: [
        [OTHER_GAME_KEY_CODES, { press: 1, rapid: 0.1, bottomDeadZone: 0.1 }],
        [WASD_KEY_CODES, { press: 1, rapid: 0.01, bottomDeadZone: 0.1 }],
      ],
    },
    [CurrentPresetType.LIMIT]: {
      highlighted: WASD_KEY_CODES,
      everyKey: { press: 1, rapid: 0.01, bottomDeadZone: 0.05 },
      special: [[WASD_KEY_CODES, {
        press: 0.5,
        rapid: HIGH_PRECISION_RT_PRODUCT_IDS.includes(productId) ? 0.01 : 0.005,
        bottomDeadZone: 0.05,
      }]],
    },
  } as Record<number, Preset | undefined>)[type];

interface PresetContext extends Pick<DeviceInfoData, 'keyTravelStep' | 'keyStepMarker'> {
  /** The keys of the board by what they type; `index` is the place of a key's triplet in the key tables. */
  keys: readonly { code?: string; index: number }[];
  defaultKeyTravels: Bytes;
  /**
   * Read for the switch types alone; all other settings start from `defaultKeyTravels`.
   */
  keyTravels: Bytes;
  productId?: number;
}

/** The travel area of a preset, with each key's own switch type, and the places of the keys to highlight. */
export function applyPreset(type: number, context: PresetContext) {
  const { keys, defaultKeyTravels, keyTravels, keyTravelStep, keyStepMarker, productId } = context;
  const preset = presetOf(type, productId);
  if (!preset) return { travels: [], selectedKeys: {} };
  // A key without a code counts as '', which is in neither list, and a code that the board lacks
  // yields no place.
  const placesOf = (codes: readonly string[]) =>
    keys.filter(({ code = '' }) => codes.includes(code)).map(({ index }) => index);
  // The marker is the length of one step in millimetres: 1.5 mm at 0.01 is 150 steps. A marker of
  // 0 gives 0 steps instead of Infinity. Nothing is rounded here.
  const steps = (millimetres: number) => (keyStepMarker ? millimetres / keyStepMarker : 0);
  const travel = ({ press, rapid, bottomDeadZone }: PresetTravel): Partial<KeyTravel> => ({
    press: steps(press),
    isRapidTrigger: true,
    rapidPress: steps(rapid),
    rapidRelease: steps(rapid),
    bottomDeadZone: steps(bottomDeadZone),
  });
  const everySlot = Array.from({ length: recordCount(defaultKeyTravels, keyTravelStep) }, (_, slot) => slot);
  // The 0 is only a start value: the next layer puts each key's own switch type in its place.
  // `travel` names no switch type, so the special keys don't reset it.
  const common = { ...travel(preset.everyKey), switchType: 0 };
  const factory = withTravel(defaultKeyTravels, everySlot, keyTravelStep, common);
  const own = withSwitchTypesOf(factory, keyTravels, keyTravelStep);
  const travels = preset.special.reduce(
    (area, [codes, special]) =>
      withTravel(area, placesOf(codes).map(slotFromTripletStart), keyTravelStep, travel(special)),
    own,
  );
  // Keyed by the triplet's place as it stands in `keys`, not by the slot that `withTravel` takes.
  const selectedKeys: Record<number, true> = Object.fromEntries(placesOf(preset.highlighted).map((at) => [at, true]));
  return { travels, selectedKeys };
}
