import { useSortable } from '@dnd-kit/sortable';
import { CSS } from '@dnd-kit/utilities';
import { GripVertical, Trash2 } from 'lucide-react';
import { memo, type PointerEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { KeyName, useLegends } from '@/components/keyboard';
import { IconButton, Segment } from '@/components/ui';
import { ownText } from '@/locales/ownTexts';
import type { HongMacroAction } from '@shared/keyboard';
import { formatToHex } from '@shared/protocol';
import { MAX_DELAY } from './recording';
import { WholeNumberField } from './WholeNumberField';

/** Text in a field is selected by dragging too. */
const keepFromDragging = (event: PointerEvent) => event.stopPropagation();

interface HongRecordButtonProps {
  item: HongMacroAction;
  index: number;
  changeTime: (time: number, index: number) => void;
  changeOption: (option: HongMacroAction['option'], index: number) => void;
  onDelete: (index: number) => void;
}

interface ControlsProps extends HongRecordButtonProps {
  /** Takes the place by which keys move the row. */
  grip: (place: HTMLElement | null) => void;
}

const Controls = memo(({ item, index, changeTime, changeOption, onDelete, grip }: ControlsProps) => {
  const { t } = useTranslation();
  // Caps do not tell left from right.
  const name = useLegends().keyLegend(item.key) || formatToHex(item.code?.[0]);
  const options = [
    { value: 'up', label: t('keyboardDriver.pressKey.macro.drawer.actionRelease') },
    { value: 'down', label: t('keyboardDriver.pressKey.macro.drawer.actionPress') },
  ] as const;
  return (
    <>
      <IconButton
        ref={grip}
        look="ghost"
        size="sm"
        className="grip"
        name={`${name} · ${ownText('moveRow')}`}
        tip={ownText('moveRow')}
      >
        <GripVertical size={14} />
      </IconButton>
      <span className="key" title={name}>{item.key ? <KeyName code={item.key} /> : name}</span>
      <Segment
        name={name}
        options={options}
        value={item.option}
        onValueChange={(option) => changeOption(option, index)}
      />
      <span onPointerDown={keepFromDragging}>
        <WholeNumberField
          name={name}
          unit="ms"
          max={MAX_DELAY}
          value={item.time}
          onValueChange={(time) => changeTime(time, index)}
        />
      </span>
      <IconButton look="ghost" size="sm" name={t('common.delete')} onClick={() => onDelete(index)}>
        <Trash2 size={14} />
      </IconButton>
    </>
  );
});

/**
 * One action of the macro that is being edited. The whole row can be dragged to another place. Whatever changes in the
 * list draws every row again, as each may have to make room, but not what stands in it.
 */
export function HongRecordButton(row: HongRecordButtonProps) {
  const { setNodeRef, setActivatorNodeRef, listeners, transform, transition, isDragging } = useSortable({
    id: String(row.index),
    animateLayoutChanges: () => false,
  });
  const style = { transform: CSS.Translate.toString(transform && { ...transform, x: 0 }), transition };
  return (
    <li ref={setNodeRef} style={style} data-dragging={isDragging || undefined} {...listeners}>
      <Controls {...row} grip={setActivatorNodeRef} />
    </li>
  );
}
