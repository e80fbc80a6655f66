import {
  memo,
  useDeferredValue,
  useId,
  useRef,
  useState,
  type CSSProperties,
  type MouseEvent,
  type PointerEvent,
  type Ref,
} from 'react';
import { pressKeyAllkeys, type BoardKeyItem } from '@/data/paletteKeys';
import type { CodeName } from '@shared/keyboard';
import './boardKeys.css';
import { PickerKey } from './PickerKey';
import { useBoardFocus } from './useBoardFocus';
import { useDragSource } from './useDragSource';
import { useLegends, useResolvedDeviceKeyboardLayout } from './useResolvedKeyboardLayout';

/** The places count from 1, in columns and lower rows. */
const COLUMNS = 100;
const ROWS = 81;
const ROW = 26 / ROWS;

/** The keys as one reads them: the first one is where the Tab key enters. With where the arrows find them. */
function pickerOf(items: readonly BoardKeyItem[]) {
  const keys = items.toSorted((a, b) => a.place.row - b.place.row || a.place.column - b.place.column);
  const spots = keys.map(({ code, place: { column, columns, row, rows } }) => ({
    id: code,
    item: { left: column, width: columns, top: ROW * row, height: ROW * rows },
  }));
  return { keys, spots };
}

/** ISO boards have a key more, left of Z. The row behind it moves, and the right Shift makes room. */
function isoItems(items: readonly BoardKeyItem[]): readonly BoardKeyItem[] {
  const placeOf = (code: CodeName) => items.find((item) => item.code === code)!.place;
  const [z, shift] = [placeOf('KeyZ'), placeOf('ShiftRight')];
  const moved = items.map((item): BoardKeyItem => {
    const { place } = item;
    if (place.row !== z.row || place.column < z.column || place.column > shift.column) return item;
    const columns = place === shift ? shift.columns - z.columns : place.columns;
    return { ...item, place: { ...place, column: place.column + z.columns, columns } };
  });
  return [...moved, { key: items.length + 1, code: 'K45', Pointer: ['<'], place: z }];
}

const pickers = { ansi: pickerOf(pressKeyAllkeys.keyBoard), iso: pickerOf(isoItems(pressKeyAllkeys.keyBoard)) };

/** The keys that the connected keyboard has, and more. */
function usePicker() {
  const board = useResolvedDeviceKeyboardLayout().keyboard?.layout;
  return pickers[board?.flat().some(({ code }) => code === 'K45') ? 'iso' : 'ansi'];
}

interface BoardKeyButtonProps {
  item: BoardKeyItem;
  legend: string;
  picked: boolean;
  dragged: boolean;
  ref?: Ref<HTMLButtonElement>;
}

/** Not by a grid: a browser would measure its 8100 cells with every click. */
const placeStyle = ({ row, column, rows, columns }: BoardKeyItem['place']): CSSProperties => ({
  left: `${(100 * (column - 1)) / COLUMNS}%`,
  top: `${(100 * (row - 1)) / ROWS}%`,
  width: `${(100 * columns) / COLUMNS}%`,
  height: `${(100 * rows) / ROWS}%`,
});

const BoardKeyButton = memo(({ item, legend, picked, dragged, ref }: BoardKeyButtonProps) => {
  return (
    <button
      ref={ref}
      type="button"
      tabIndex={-1}
      data-key={item.code}
      data-dragging={dragged || undefined}
      aria-pressed={picked || undefined}
      style={placeStyle(item.place)}
    >
      <PickerKey item={item} legend={legend} />
    </button>
  );
});

function keyAt(target: EventTarget, keys: readonly BoardKeyItem[]): BoardKeyItem | null | undefined {
  const button = (target as Element).closest<HTMLElement>('[data-key]');
  return button && keys.find(({ code }) => code === button.dataset.key);
}

/** What a dragged key tells the page on which it is dropped. */
const boardSource = (item?: BoardKeyItem) => ({
  kind: 'boardSource',
  code: item?.code,
  label: item?.Pointer[0],
  item,
  surface: 'boardKey',
});

/** One drag source for all keys: it becomes the key that is pressed. So a drag draws two keys, not a hundred. */
function useKeyDrag(keys: readonly BoardKeyItem[], draggable: boolean) {
  const [pressed, setPressed] = useState<BoardKeyItem>();
  const { ref, onPointerDown, ...drag } = useDragSource(useId(), boardSource(pressed), !draggable);
  const press = (event: PointerEvent) => {
    const item = keyAt(event.target, keys);
    if (!item) return;
    setPressed(item);
    onPointerDown?.(event);
  };
  return { source: pressed?.code, ref, dragged: drag['data-dragging'] && pressed?.code, press };
}

interface BoardKeysProps {
  /** Cap on the width; null for none. */
  maxWidthPx?: number | null;
  /** `clicks` as in `Board`. */
  onKeyClick?: (code: CodeName, clicks: number) => void;
  /** The code of the key that is chosen, if one is. */
  picked?: string;
  /** Keys can be dragged onto a board or a key slot of the drag frame around. */
  draggable?: boolean;
  label?: string;
}

/** All keys of a full keyboard, to click or to drag; one tab stop. It fills its container, which must have a height. */
export function BoardKeys({ maxWidthPx = 1300, onKeyClick, picked, draggable = true, label }: BoardKeysProps) {
  const { keys, spots } = usePicker();
  const picker = useRef<HTMLDivElement>(null);
  const focus = useBoardFocus(picker, spots);
  const { keyLegend } = useLegends();
  // A hundred keys: what lies around them is on the screen first.
  const isDrawn = useDeferredValue(true, false);
  const { source, ref, dragged, press } = useKeyDrag(keys, draggable);
  const width = maxWidthPx === null ? undefined : { '--picker-width': `${maxWidthPx}px` } as CSSProperties;
  const click = ({ target, detail }: MouseEvent) => {
    const item = keyAt(target, keys);
    if (item) onKeyClick?.(item.code, detail);
  };
  return (
    <div className="key-picker" style={width}>
      <div
        ref={picker}
        className="keys"
        role="group"
        aria-label={label}
        {...focus}
        onClick={click}
        onPointerDown={press}
      >
        {isDrawn && keys.map((item) => (
          <BoardKeyButton
            key={item.code}
            ref={item.code === source ? ref : undefined}
            item={item}
            legend={keyLegend(item.code)}
            picked={item.code === picked}
            dragged={item.code === dragged}
          />
        ))}
      </div>
    </div>
  );
}
