import { closestCenter, DndContext, type DragEndEvent, PointerSensor, useSensor, useSensors } from '@dnd-kit/core';
import { arrayMove, SortableContext, verticalListSortingStrategy } from '@dnd-kit/sortable';
import { type Dispatch, type SetStateAction, useCallback, useEffect, useRef } from 'react';
import { DRAG_BY_POINTER_ONLY } from '@/components/keyboard';
import type { HongMacroAction } from '@shared/keyboard';
import { HongRecordButton } from './HongRecordButton';

const START = { activationConstraint: { distance: 5 } };

interface ActionListProps {
  actions: HongMacroAction[];
  onChange: Dispatch<SetStateAction<HongMacroAction[]>>;
}

/** What a macro does, in order. The last action stays in sight while more are recorded. */
export function ActionList({ actions, onChange }: ActionListProps) {
  const sensors = useSensors(useSensor(PointerSensor, START));
  const list = useRef<HTMLOListElement>(null);
  const length = useRef(actions.length);

  useEffect(() => {
    if (actions.length > length.current) list.current?.lastElementChild?.scrollIntoView({ block: 'end' });
    length.current = actions.length;
  }, [actions.length]);

  const change = useCallback(
    (index: number, part: Partial<HongMacroAction>) => onChange((all) => all.with(index, { ...all[index], ...part })),
    [onChange],
  );
  const changeTime = useCallback((time: number, index: number) => change(index, { time }), [change]);
  const changeOption = useCallback(
    (option: HongMacroAction['option'], index: number) => change(index, { option }),
    [change],
  );
  const remove = useCallback((index: number) => onChange((all) => all.toSpliced(index, 1)), [onChange]);
  const move = ({ active, over }: DragEndEvent) =>
    over && onChange((all) => arrayMove(all, Number(active.id), Number(over.id)));

  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      accessibility={DRAG_BY_POINTER_ONLY}
      onDragEnd={move}
    >
      <SortableContext items={actions.map((_, index) => String(index))} strategy={verticalListSortingStrategy}>
        <ol ref={list} className="macro-actions">
          {actions.map((item, index) => (
            <HongRecordButton
              key={index}
              item={item}
              index={index}
              changeTime={changeTime}
              changeOption={changeOption}
              onDelete={remove}
            />
          ))}
        </ol>
      </SortableContext>
    </DndContext>
  );
}
