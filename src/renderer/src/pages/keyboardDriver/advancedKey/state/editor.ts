import type { SeenAdvancedKey } from '@/store/keymap';
import {
  type AdvancedKey,
  type AdvancedMode,
  type DeviceInfoData,
  type DksMark,
  type DksStage,
  type PairMember,
  slotFromTripletStart,
  toMillimetres,
  toSteps,
  travelLimits,
  tripletStartFromSlot,
} from '@shared/keyboard';

/** Everything that the open editor holds. Keys of the board are named by the places of their triplets. */
export interface Editor {
  /** Another number for each opening. */
  id: number;
  mode: AdvancedMode;
  /** The stored key that is edited; missing for a new one. */
  opened?: SeenAdvancedKey;
  /** The key of the board that gets the function. Pairs have two, in `places`. */
  physical?: number;
  places: readonly (number | undefined)[];
  /** What the slots hold: names of actions, empty for none. */
  keys: readonly string[];
  /** The slot that the next picked key fills; -1 for none. */
  target: number;
  time: number;
  priority: number;
  /** The marks of each row. */
  marks: readonly (readonly DksMark[])[];
  /** In millimetres; until they are changed, the limits of the keyboard. */
  points?: DksPoints;
}

type DksPoints = readonly [shallow: number, deep: number];

/** How many slots an editor has, and which is filled first. The others wait for their physical key. */
const slotsOfMode = {
  tgl: { count: 1, target: 0 },
  mt: { count: 2, target: -1 },
  end: { count: 2, target: -1 },
  socd: { count: 2, target: 0 },
  rs: { count: 2, target: 0 },
  dks: { count: 4, target: -1 },
} satisfies Record<AdvancedMode, { count: number; target: number }>;
const newMarks: Editor['marks'] = [[{ from: 0, to: 3 }], [], [], []];

export const isPair = ({ mode }: Pick<Editor, 'mode'>) => mode === 'socd' || mode === 'rs';
const hasTwoActions = ({ mode }: Editor) => mode === 'mt' || mode === 'end';

/** An editor for a new key. */
export function newEditor(id: number, mode: AdvancedMode, time: number): Editor {
  const { count, target } = slotsOfMode[mode];
  return { id, mode, time, target, places: [], keys: Array<string>(count).fill(''), priority: 0, marks: newMarks };
}

type Unit = Pick<DeviceInfoData, 'keyStepMarker'>;

function fieldsOf(key: AdvancedKey, { keyStepMarker }: Unit): Partial<Editor> {
  switch (key.mode) {
    case 'tgl':
      return { time: key.time, keys: [key.key] };
    case 'mt':
      return { time: key.time, keys: [key.hold, key.tap] };
    case 'end':
      return { time: key.time, keys: [key.press, key.release] };
    case 'dks':
      return {
        keys: key.rows.map((row) => row.key),
        marks: key.rows.map((row) => row.marks),
        target: key.rows.findIndex((row) => !row.key),
        points: [toMillimetres(key.shallow, keyStepMarker), toMillimetres(key.deep, keyStepMarker)],
      };
    default:
      return {
        keys: key.pair.map((member) => member.key),
        places: key.pair.map(({ slot }) => tripletStartFromSlot(slot)),
        priority: key.mode === 'socd' ? key.priority : 0,
      };
  }
}

/** The same editor with what a stored key does. */
export const withStored = (
  editor: Editor,
  opened: SeenAdvancedKey,
  key: AdvancedKey | undefined,
  unit: Unit,
): Editor =>
  retargeted({
    ...editor,
    opened,
    physical: isPair(editor) ? undefined : tripletStartFromSlot(opened.slot),
    ...(key && fieldsOf(key, unit)),
  });

/** Which slot comes next once a key has come or gone. */
function nextTarget(editor: Editor): number {
  const empty = editor.keys.indexOf('');
  if (isPair(editor)) return empty < 0 ? editor.target : empty;
  return editor.physical === undefined ? -1 : empty;
}

const retargeted = (editor: Editor): Editor =>
  isPair(editor) || hasTwoActions(editor) ? { ...editor, target: nextTarget(editor) } : editor;

export function withKey(editor: Editor, at: number, key: string, place?: number): Editor {
  const places = isPair(editor)
    ? editor.keys.map((_, slot) => (slot === at ? place : editor.places[slot]))
    : editor.places;
  return retargeted({ ...editor, keys: editor.keys.with(at, key), places });
}

/** An emptied row of a dynamic keystroke has no marks either, and takes the next key. */
export const withoutKey = (editor: Editor, at: number): Editor => {
  const emptied = withKey(editor, at, '');
  return editor.mode === 'dks' ? { ...emptied, target: at, marks: editor.marks.with(at, []) } : emptied;
};

/** Another physical key, or none. What it does stays. */
export function withPhysical(editor: Editor, physical?: number): Editor {
  const next = { ...editor, physical };
  return editor.mode === 'tgl' ? next : { ...next, target: nextTarget(next) };
}

/** The row that a picked key goes to, and the one that is chosen next. Nothing when all are full and none is chosen. */
export function resolveDksRowAndNextSelection(keys: readonly string[], code: string, selected: number) {
  const row = selected >= 0 ? selected : keys.indexOf('');
  if (row < 0) return undefined;
  const next = keys.with(row, code);
  const [behind, before] = [next.indexOf('', row + 1), next.indexOf('')];
  return { next, nextSelection: [behind, before, row].find((at) => at >= 0)! };
}

/** A click on the key picker. */
export function withPickedKey(editor: Editor, code: string): Editor {
  if (editor.mode !== 'dks') return editor.target < 0 ? editor : withKey(editor, editor.target, code);
  const found = resolveDksRowAndNextSelection(editor.keys, code, editor.target);
  return found ? { ...editor, keys: found.next, target: found.nextSelection } : editor;
}

/** A key of the picker that is dropped on a slot. On the one that waits for it, it is as good as a click. */
export const withDroppedKey = (editor: Editor, at: number, code: string): Editor =>
  at === editor.target ? withPickedKey(editor, code) : withKey(editor, at, code);

/** A key of the board, by its place and its name. */
export interface BoardPick {
  index: number;
  code: string;
}

/**
 * The editor with this key of the board, if it can take it. The last one counts, but a stored key stays where it is. A
 * pair has two different ones, and takes them only where its chosen slot is empty.
 */
export function withBoardKey(editor: Editor, { index, code }: BoardPick): Editor | undefined {
  const { keys, target, opened, physical } = editor;
  if (!isPair(editor)) return opened || physical === index ? undefined : withPhysical(editor, index);
  return keys[target] || keys.includes(code) ? undefined : withKey(editor, target, code, index);
}

/** A mark at this stage in place of the one that stands there; without one it goes. */
export const withMark = (editor: Editor, row: number, from: DksStage, mark?: DksMark): Editor => ({
  ...editor,
  marks: editor.marks.with(row, [...editor.marks[row].filter((other) => other.from !== from), ...(mark ? [mark] : [])]),
});

/** The points after one of them was changed. Where it would meet the other one, it goes to its own limit. */
export function withPoint([shallow, deep]: DksPoints, at: 0 | 1, value: number, [min, max]: DksPoints): DksPoints {
  if (at === 0) return [value < min || value >= deep ? min : value, deep];
  return [shallow, value > max || value <= shallow ? max : value];
}

/** What is still to be chosen: the key that gets the function, what a slot does, or when it does that. */
export type Missing = 'physical' | { action: number } | { moment: number };

/** What keeps it from being saved. An action that never acts would not be stored, so it waits for its moment. */
export function missingIn(editor: Editor): Missing | undefined {
  const { mode, keys, marks, physical } = editor;
  const empty = keys.indexOf('');
  if (isPair(editor)) return empty < 0 ? undefined : 'physical';
  if (physical === undefined) return 'physical';
  if (mode !== 'dks') return empty < 0 ? undefined : { action: empty };
  if (!keys.some(Boolean)) return { action: 0 };
  const idle = keys.findIndex((key, row) => key && marks[row].length === 0);
  return idle < 0 ? undefined : { moment: idle };
}

export function pointsOf({ points }: Pick<Editor, 'points'>, info: DeviceInfoData): DksPoints {
  const { prMin, prMax } = travelLimits(info);
  return points ?? [prMin, prMax];
}

/** What a complete editor says, for the keyboard that describes itself so. */
export function toAdvancedKey(editor: Editor, info: DeviceInfoData): AdvancedKey {
  const { mode, keys, places, time, priority, marks } = editor;
  const pair = keys.map((key, at) => ({ key, slot: slotFromTripletStart(places[at]!) })) as unknown as readonly [
    PairMember,
    PairMember,
  ];
  switch (mode) {
    case 'tgl':
      return { mode, time, key: keys[0] };
    case 'mt':
      return { mode, time, hold: keys[0], tap: keys[1] };
    case 'end':
      return { mode, time, press: keys[0], release: keys[1] };
    case 'socd':
      return { mode, priority, pair };
    case 'rs':
      return { mode, pair };
    case 'dks': {
      const [shallow, deep] = pointsOf(editor, info).map((point) => toSteps(point, info.keyStepMarker));
      return { mode, shallow, deep, rows: keys.map((key, row) => ({ key, marks: marks[row] })) };
    }
  }
}
