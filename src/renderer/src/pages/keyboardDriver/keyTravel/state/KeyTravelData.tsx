import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useLayoutEffect,
  useMemo,
  useState,
} from 'react';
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
import { changeTravel, useKeyboardDriverSyncStore, useKeyboardStore, useKeyTravelStore } from '@/store/device';
import { sendWaiting, tell } from '@/store/edits';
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
  /** The selected keys whose rapid trigger has press and release set apart. */
  separateKeys: readonly number[];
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

const none: readonly number[] = [];

/**
 * The selected keys whose rapid trigger has press and release set apart: all of them as chosen last, or else each that has
 * them apart. It stays so for these keys until they are joined, also where one value meets the other on its way. That ends
 * with the visit, and when the keyboard is read anew: in another profile the same keys may be set otherwise.
 */
function useSeparation(productId: number, { selectedKeyIndices: keys }: KeySelection, edits: TravelEdits) {
  const [isChosen, choose] = useStoredValue(`${productId}_isSeparatelySetDownAndUp`, false);
  const [known, setKnown] = useState<{ keys: readonly number[]; apart: readonly number[] }>();
  const isRead = useKeyboardDriverSyncStore((state) => state.initialSyncDone);
  useLayoutEffect(() => setKnown(undefined), [isRead]);
  const { keyTravelStep } = useDeviceInfoStore((state) => state.deviceInfoData);
  const { area } = useWanted(edits);
  const areApart = useMemo(
    () => keys.filter((index) => travelOf(area, slotFromTripletStart(index), keyTravelStep)?.isSeparate),
    [keys, area, keyTravelStep],
  );
  if (areApart.length > 0 && known?.keys !== keys) setKnown({ keys, apart: isChosen ? keys : areApart });
  const separate = useCallback((isSeparate: boolean) => {
    const slots = keys.map(slotFromTripletStart);
    if (!isSeparate) void edits.commit({ slots, values: { isSeparate }, coupled: slots });
    choose(isSeparate);
    setKnown(isSeparate ? { keys, apart: keys } : undefined);
  }, [choose, keys, edits]);
  const chosen = isChosen ? keys : none;
  return [known?.keys === keys ? known.apart : chosen, separate] as const;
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
  useEffect(() => sendWaiting, []);
  const [separateKeys, setIsSeparatelySetDownAndUp] = useSeparation(limits.productId, selection, edits);
  useRenewal(edits, selection);
  useFreshTravel();

  const data = useMemo(() => ({
    keyboard: keyboard && { ...keyboard, layout: rows },
    typed,
    selection,
    limits,
    edits,
    separateKeys,
    setIsSeparatelySetDownAndUp,
  }), [keyboard, rows, typed, selection, limits, edits, separateKeys, setIsSeparatelySetDownAndUp]);
  return <KeyTravelDataContext value={data}>{children}</KeyTravelDataContext>;
}

/** An area as it will be when the keyboard has taken these changes. */
const changed = (area: Bytes, changes: readonly TravelChange[], keyTravelStep: number, setPrMax: number) =>
  changes.reduce(
    (now, { slots, values, coupled }) => withTravel(now, slots, keyTravelStep, values, { coupled, setPrMax }),
    area,
  );

/** The travel of all keys as the user wants it, and the keys that the keyboard does not hold so yet. */
function useWanted(edits: TravelEdits) {
  const area = useKeyTravelStore((state) => state.keyTravelArea);
  const { keyTravelStep, setPrMax } = useDeviceInfoStore((state) => state.deviceInfoData);
  const underWay = useStore(edits.store, (state) => state.underWay);
  return useMemo(() => ({
    area: changed(area, underWay, keyTravelStep, setPrMax),
    onTheirWay: new Set(underWay.flatMap(({ slots }) => slots)),
  }), [area, underWay, keyTravelStep, setPrMax]);
}

export const useWantedTravel = () => useWanted(useKeyTravelData().edits);

const unknown: KeyTravel = {
  press: 0,
  release: 0,
  isRapidTrigger: false,
  rapidPress: 0,
  rapidRelease: 0,
  isSeparate: false,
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
    const alone = changes.map((change) => ({
      ...change,
      slots: [0],
      coupled: change.coupled.includes(slot) ? [0] : [],
    }));
    const travel = travelOf(changed(record, alone, keyTravelStep, setPrMax), 0, keyTravelStep) ?? unknown;
    return { ...travel, rapidRelease: travel.rapidRelease & QUICK_PRESS_LOW_13_MASK };
  }, [leading, area, keyTravelStep, setPrMax, draft, underWay]);
}

/** Makes a change of the selected keys out of some values. */
export function useTravelChange() {
  const { selection: { selectedKeyIndices: keys }, separateKeys } = useKeyTravelData();
  const [slots, coupled] = useMemo(() => {
    const joined = keys.filter((key) => !separateKeys.includes(key));
    return [keys.map(slotFromTripletStart), joined.map(slotFromTripletStart)];
  }, [keys, separateKeys]);
  return (values: Partial<KeyTravel>): TravelChange => ({ slots, values, coupled });
}
