import { DndContext, type DragEndEvent } from '@dnd-kit/core';
import { arrayMove, SortableContext, verticalListSortingStrategy } from '@dnd-kit/sortable';
import { type Dispatch, type SetStateAction, useCallback, useEffect, useRef } from 'react';
import { useSorting } from '@/hooks/useSorting';
import type { HongMacroAction } from '@shared/keyboard';
import { HongRecordButton } from './HongRecordButton';

const START = { activationConstraint: { distance: 5 } };

interface ActionListProps {
  actions: HongMacroAction[];
  onChange: Dispatch<SetStateAction<HongMacroAction[]>>;
}

/** What a macro does, in order. The last action stays in sight while more are recorded. */
export function ActionList({ actions, onChange }: ActionListProps) {
  const ids = actions.map((_, index) => String(index));
  const sorting = useSorting(ids, START, false);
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
  const remove = useCallback((index: number) => {
    // With the last row its button goes: whoever recorded a key too many goes on from the one above.
    const rows = list.current!.children;
    if (index === rows.length - 1) rows[index - 1]?.querySelector<HTMLElement>(':scope > button:last-child')?.focus();
    onChange((all) => all.toSpliced(index, 1));
  }, [onChange]);
  const move = ({ active, over, activatorEvent }: DragEndEvent) => {
    if (!over) return;
    onChange((all) => arrayMove(all, Number(active.id), Number(over.id)));
    // Rows stay where they are, only what they show moves: whoever moves it by keys goes with it.
    if (activatorEvent instanceof KeyboardEvent)
      list.current?.children[Number(over.id)].querySelector<HTMLElement>('.grip')?.focus();
  };

  return (
    <DndContext {...sorting} onDragEnd={move}>
      <SortableContext items={ids} strategy={verticalListSortingStrategy}>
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
