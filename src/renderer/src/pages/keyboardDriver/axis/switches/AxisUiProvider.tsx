/*
 * Joins the switch types read from the keyboard, the choices the user has just made and the
 * switches of the device config, and shares the result through a context. Reads go from a key
 * index to a slot, from there to a type number and on to the entry of the config. Writes go the
 * other way, and are dropped while a measuring mode runs.
 */
import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { type KeySelection, useKeySelection } from '@/components/keyboard';
import { useFreshTravel } from '@/components/keyboard/useFreshTravel';
import {
  useResolvedDeviceKeyboardLayout,
  useResolvedKeyboardLayout,
} from '@/components/keyboard/useResolvedKeyboardLayout';
import { useChoices } from '@/components/ui';
import type { AxisTypeEntry, KeyboardLayoutConfig } from '@/data/deviceConfig';
import { useDeviceConfig } from '@/hooks/useActiveKeyboard';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { changeTravel, restoreSwitchTypes, useKeyTravelStore } from '@/store/device';
import { tell } from '@/store/edits';
import { slotFromTripletStart, travelsOf } from '@shared/keyboard';
import { useAxisCalibration } from '../measuring/AxisCalibrationProvider';

interface AxisUi {
  /** The board with the places of its keys. */
  keyboard?: KeyboardLayoutConfig;
  /** Nothing can be selected by its buttons while a mode runs. */
  selection: KeySelection;
  /** The switches that fit this keyboard. */
  axisTypeList: readonly AxisTypeEntry[];
  /** The switch under a key, and whether the keyboard has yet to learn of it. */
  switchOf(keyIndex: number): { option?: AxisTypeEntry; isOnItsWay: boolean };
  /**
   * The value is the text of an AxisTypeEntry, and the indices are those of keys, not slots.
   * Without keys, or with a text that does not begin with a digit, nothing happens.
   */
  applyAxisTypeToKeys(value: string, keyIndices: readonly number[]): void;
  restoreAllAxisTypesToDefault(): void;
}

/**
 * Null stands for a missing provider, which useAxisUi turns into an error.
 */
const AxisUiContext = createContext<AxisUi | null>(null);

export function useAxisUi(): AxisUi {
  const ui = useContext(AxisUiContext);
  if (!ui) throw new Error('useAxisUi must be used within AxisUiProvider');
  return ui;
}

/**
 * One array for every render: a new one each time would have the map of options built again and
 * again.
 */
const noSwitches: readonly AxisTypeEntry[] = [];

/** The switches as the keyboard holds them, or as the user has just told it. */
function useSwitchTypes() {
  const area = useKeyTravelStore((state) => state.keyTravelArea);
  const { keyTravelStep } = useDeviceInfoStore((state) => state.deviceInfoData);
  // The place in this list is the slot, which is how typeOf reads it.
  const held = useMemo(() => travelsOf(area, keyTravelStep).map((travel) => travel.switchType), [area, keyTravelStep]);
  const { chosen, choose } = useChoices<number, number>();
  return {
    choose,
    // A choice of the user goes before what the keyboard holds. A slot with neither counts as type
    // 0.
    typeOf: (slot: number) => chosen.get(slot)?.value ?? held[slot] ?? 0,
    isOnItsWay: (slot: number) => chosen.has(slot),
  };
}

const save = (change: Promise<void>) => tell(change, { log: '[Axis] 保存轴体类型失败:', failure: 'toast.saveFailed' });

/** Which switch sits under which key. It can be changed while no mode runs. */
export function AxisUiProvider({ children }: { children: ReactNode }) {
  const { isSelectionLocked } = useAxisCalibration();
  const { keyboard } = useResolvedDeviceKeyboardLayout();
  const rows = useResolvedKeyboardLayout(keyboard?.layout);
  const selection = useKeySelection(rows);
  const axisTypeList = useDeviceConfig()?.behavior.axisTypeList ?? noSwitches;
  // Keyed by number, as the travel data hold numbers and the config holds text: the entry with "3"
  // is found under 3.
  const options = useMemo(() => new Map(axisTypeList.map((option) => [parseInt(option.value, 10), option])), [
    axisTypeList,
  ]);
  const { choose, typeOf, isOnItsWay } = useSwitchTypes();
  useFreshTravel();

  const ui: AxisUi = {
    keyboard: keyboard && { ...keyboard, layout: rows },
    selection: { ...selection, selectionDisabled: selection.selectionDisabled || isSelectionLocked },
    axisTypeList,
    switchOf(keyIndex) {
      const slot = slotFromTripletStart(keyIndex);
      return { option: options.get(typeOf(slot)), isOnItsWay: isOnItsWay(slot) };
    },
    applyAxisTypeToKeys(value, keyIndices) {
      // Keeps the low four bits. A text like "abc" parses to NaN, which becomes 0 here, and "-1"
      // would become 15, so the next line has to test the text and not this number.
      const switchType = parseInt(value, 10) & 0x0f;
      if (isSelectionLocked || !/^\s*\d/.test(value) || !keyIndices.length) return;
      const slots = keyIndices.map(slotFromTripletStart);
      // Recorded by slot, because typeOf and isOnItsWay look choices up by slot.
      choose(slots, switchType, () => save(changeTravel(slots, { switchType })));
    },
    restoreAllAxisTypesToDefault() {
      // Goes past choose, so no key gets a choice of its own recorded here.
      if (!isSelectionLocked) void save(restoreSwitchTypes());
    },
  };
  return <AxisUiContext value={ui}>{children}</AxisUiContext>;
}
