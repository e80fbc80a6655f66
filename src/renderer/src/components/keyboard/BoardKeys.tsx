import { memo, type CSSProperties, type MouseEvent } from 'react';
import type { CodeName } from '@/data/keys';
import { pressKeyAllkeys, type BoardKeyItem } from '@/data/paletteKeys';
import './keyboard.css';
import { PickerKey } from './PickerKey';
import { useDragSource } from './useDragSource';

interface KeyProps {
  item: BoardKeyItem;
  picked: boolean;
}

interface BoardKeysProps {
  /** Cap on the width; null for none. */
  maxWidthPx?: number | null;
  onKeyClick?: (code: CodeName) => void;
  /** The code of the key that is chosen, if one is. */
  picked?: string;
  /** Keys can be dragged onto a board or a key slot of the drag frame around. */
  draggable?: boolean;
  label?: string;
}

const gridArea = ({ place: { row, column, rows, columns } }: BoardKeyItem) =>
  `${row} / ${column} / span ${rows} / span ${columns}`;

/** What a dragged key tells the page on which it is dropped. */
const boardSource = (item: BoardKeyItem) =>
  ({ kind: 'boardSource', code: item.code, label: item.Pointer[0], item, surface: 'boardKey' });

const keyProps = ({ item, picked }: KeyProps) => ({
  type: 'button' as const,
  style: { gridArea: gridArea(item) },
  'data-code': item.code,
  'aria-pressed': picked || undefined,
});

const StillKey = memo((props: KeyProps) => (
  <button {...keyProps(props)}><PickerKey item={props.item} /></button>
));

const DragKey = memo((props: KeyProps) => {
  const source = useDragSource(`board-key-${props.item.code}`, boardSource(props.item));
  return <button {...keyProps(props)} {...source}><PickerKey item={props.item} /></button>;
});

/** All keys of a full keyboard, to click or to drag. It fills its container, whose height must be given. */
export function BoardKeys({ maxWidthPx = 1300, onKeyClick, picked, draggable = true, label }: BoardKeysProps) {
  const Key = draggable ? DragKey : StillKey;
  const width = maxWidthPx === null ? undefined : { '--picker-width': `${maxWidthPx}px` } as CSSProperties;
  const click = ({ target }: MouseEvent) => {
    const code = (target as Element).closest<HTMLElement>('[data-code]')?.dataset.code;
    if (code) onKeyClick?.(code as CodeName);
  };
  return (
    <div className="picker-frame" style={width}>
      <div className="picker" role="group" aria-label={label} onClick={click}>
        {pressKeyAllkeys.keyBoard.map((item) => <Key key={item.code} item={item} picked={item.code === picked} />)}
      </div>
    </div>
  );
}
