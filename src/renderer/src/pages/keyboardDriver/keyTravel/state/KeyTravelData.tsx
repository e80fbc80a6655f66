import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { type KeySelection, leadingKey, useKeySelection } from '@/components/keyboard';
import { useFreshTravel } from '@/components/keyboard/useFreshTravel';
import {
  useResolvedDeviceKeyboardLayout,
  useResolvedKeyboardLayout,
} from '@/components/keyboard/useResolvedKeyboardLayout';
import { useTypedTable } from '@/components/keyboard/useTypedTable';
import type { KeyboardLayoutConfig, LayoutRow } from '@/data/deviceConfig';
import { useStoredValue } from '@/hooks/useStoredValue';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { changeTravel, useKeyboardStore, useKeyTravelStore } from '@/store/device';
import { queueLaterEdits, tell } from '@/store/edits';
import {
  type Bytes,
  type KeyTravel,
  QUICK_PRESS_LOW_13_MASK,
  resolveKeyCodeFromTripletStart,
  slotFromTripletStart,
  travelOf,
  withTravel,
} from '@shared/keyboard';
import { createTravelEdits, type TravelChange, type TravelEdits } from './travelEdits';
import { useTravelLimits } from './useTravelLimits';

interface KeyTravelData {
  /** The board with the places of its keys. */
  keyboard?: KeyboardLayoutConfig;
  /** Its keys by what they type. */
  typed: ReturnType<typeof typedKeys>;
  selection: KeySelection;
  limits: ReturnType<typeof useTravelLimits>;
  edits: TravelEdits;
  /** Whether rapid trigger's press and release are set one by one. */
  isSeparatelySetDownAndUp: boolean;
  setIsSeparatelySetDownAndUp: (isSeparate: boolean) => void;
}

const KeyTravelDataContext = createContext<KeyTravelData | null>(null);

export function useKeyTravelData(): KeyTravelData {
  const data = useContext(KeyTravelDataContext);
  if (!data) throw new Error('useKeyTravelData must be used within KeyTravelDataProvider');
  return data;
}

/** A value that the keyboard refuses goes back by itself, without a word. */
const write = ({ slots, values, ...how }: TravelChange) =>
  tell(changeTravel(slots, values, how), { log: '[KeyTravel] 写入键程失败:', isQuiet: true });

/** The sliders show what is held as soon as that, or the selection, changes. */
function useRenewal(edits: TravelEdits, selection: KeySelection) {
  const area = useKeyTravelStore((state) => state.keyTravelArea);
  useEffect(() => edits.renew(), [edits, selection, area]);
}

const typedKeys = (rows: readonly LayoutRow[], table: Bytes) =>
  rows.flat().flatMap(({ code, index }) =>
    index === undefined ? [] : [{ code: resolveKeyCodeFromTripletStart(index, table) ?? code, index }]
  );

/** What the whole page works on: the selected keys, and what can be done with them. */
export function KeyTravelDataProvider({ children }: { children: ReactNode }) {
  const { keyboard } = useResolvedDeviceKeyboardLayout();
  const rows = useResolvedKeyboardLayout(keyboard?.layout);
  const table = useTypedTable(useKeyboardStore((state) => state.currentKeyRect));
  const selection = useKeySelection(rows, table);
  const typed = useMemo(() => typedKeys(rows, table), [rows, table]);
  const limits = useTravelLimits();
  const [edits] = useState(() => createTravelEdits(write));
  // The last steps need no time when the page is left.
  useEffect(() => queueLaterEdits, []);
  const [isSeparatelySetDownAndUp, setIsSeparatelySetDownAndUp] = useStoredValue(
    `${limits.productId}_isSeparatelySetDownAndUp`,
    false,
  );
  useRenewal(edits, selection);
  useFreshTravel();

  const data = useMemo(() => ({
    keyboard: keyboard && { ...keyboard, layout: rows },
    typed,
    selection,
    limits,
    edits,
    isSeparatelySetDownAndUp,
    setIsSeparatelySetDownAndUp,
  }), [keyboard, rows, typed, selection, limits, edits, isSeparatelySetDownAndUp, setIsSeparatelySetDownAndUp]);
  return <KeyTravelDataContext value={data}>{children}</KeyTravelDataContext>;
}

/** An area as it will be when the keyboard has taken these changes. */
const changed = (area: Bytes, changes: readonly TravelChange[], keyTravelStep: number, setPrMax: number) =>
  changes.reduce(
    (now, { slots, values, isCoupled }) => withTravel(now, slots, keyTravelStep, values, { isCoupled, setPrMax }),
    area,
  );

/** The travel of all keys as the user wants it, and the keys that the keyboard does not hold so yet. */
export function useWantedTravel() {
  const { edits } = useKeyTravelData();
  const area = useKeyTravelStore((state) => state.keyTravelArea);
  const { keyTravelStep, setPrMax } = useDeviceInfoStore((state) => state.deviceInfoData);
  const underWay = useStore(edits.store, (state) => state.underWay);
  return useMemo(() => ({
    area: changed(area, underWay, keyTravelStep, setPrMax),
    onTheirWay: new Set(underWay.flatMap(({ slots }) => slots)),
  }), [area, underWay, keyTravelStep, setPrMax]);
}

const unknown: KeyTravel = {
  press: 0,
  release: 0,
  isRapidTrigger: false,
  rapidPress: 0,
  rapidRelease: 0,
  bottomDeadZone: 0,
  topDeadZone: 0,
  switchType: 0,
};

/** The travel of the key whose values the sliders show, while they are dragged too. */
export function useShownTravel(): KeyTravel {
  const { edits, selection } = useKeyTravelData();
  const leading = leadingKey(selection);
  const area = useKeyTravelStore((state) => state.keyTravelArea);
  const { keyTravelStep, setPrMax } = useDeviceInfoStore((state) => state.deviceInfoData);
  const { draft, underWay } = useStore(edits.store);
  return useMemo(() => {
    const slot = leading === undefined ? -1 : slotFromTripletStart(leading);
    const record = area.slice(slot * keyTravelStep, (slot + 1) * keyTravelStep);
    const changes = [...underWay, ...(draft ? [draft] : [])].filter(({ slots }) => slots.includes(slot));
    const alone = changes.map((change) => ({ ...change, slots: [0] }));
    const travel = travelOf(changed(record, alone, keyTravelStep, setPrMax), 0, keyTravelStep) ?? unknown;
    return { ...travel, rapidRelease: travel.rapidRelease & QUICK_PRESS_LOW_13_MASK };
  }, [leading, area, keyTravelStep, setPrMax, draft, underWay]);
}

/** Makes a change of the selected keys out of some values. */
export function useTravelChange() {
  const { selection, isSeparatelySetDownAndUp } = useKeyTravelData();
  const slots = useMemo(() => selection.selectedKeyIndices.map(slotFromTripletStart), [selection]);
  return (values: Partial<KeyTravel>): TravelChange => ({ slots, values, isCoupled: !isSeparatelySetDownAndUp });
}
