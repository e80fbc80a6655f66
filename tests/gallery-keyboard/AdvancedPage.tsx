/*
 * Shows a board above four key slots and a palette, where a slot can be filled by a click or by a
 * drop. Both ways end in the same state update: a click takes the first empty slot, a drop the
 * slot it lands on. Clearing a slot writes an empty text, which makes it free for the next click.
 */
import { useState } from 'react';
import {
  Board,
  BoardKeyDragPreview,
  BoardKeys,
  DevicePage,
  DragFrame,
  KeyboardStage,
  KeySlot,
  LayerButtonGroupRow,
  type DropTarget,
} from '@/components/keyboard';
import type { BoardKeyItem } from '@/data/paletteKeys';
import { plainLook, sampleLayout, stageTexts } from './sample';

const layout = sampleLayout(12924);
const itemOf = (source: unknown) => (source as { item: BoardKeyItem }).item;

export function AdvancedPage() {
  // An empty string marks a free slot, so the page starts with the fourth one free.
  const [slots, setSlots] = useState(['W', 'LShift', 'R', '']);
  // With no free slot, indexOf('') hands in -1, which matches no position, so a click on the
  // palette leaves the texts as they are.
  const fill = (slot: number, text: string) => setSlots((now) => now.map((old, at) => (at === slot ? text : old)));
  // The target's data is the slot position that KeySlot was given below, which is why the cast to
  // number holds.
  const drop = (source: unknown, { data }: DropTarget) => fill(data as number, itemOf(source).Pointer[0]);
  const rail = (
    <LayerButtonGroupRow
      label="Default Layer"
      isActive
      ariaGroupLabel="Layer"
      restoreAriaLabel="Restore"
      onSelect={() => {}}
      onRequestRestore={() => {}}
    />
  );
  // Any query that contains "sync" shows the stage as not yet synced.
  return (
    <DragFrame picture={(source) => <BoardKeyDragPreview item={itemOf(source)} />} onDrop={drop}>
      <DevicePage
        label="Editor"
        stage={
          <KeyboardStage layout={layout} synced={!location.search.includes('sync')} texts={stageTexts} rail={rail}>
            <Board {...layout} label="Keyboard layout preview" look={plainLook} />
          </KeyboardStage>
        }
      >
        <div className="grid h-full grid-cols-[46fr_54fr]">
          <div className="grid content-center gap-2">
            {slots.map((text, at) => (
              <KeySlot
                key={at}
                className="size-14"
                keyText={text}
                next={!text}
                clearName="Clear key"
                name={`Slot ${at + 1}: ${text || 'Not set'}`}
                onClear={() => fill(at, '')}
                onClick={() => {}}
                dropTarget={{ id: `slot-${at}`, data: at }}
              />
            ))}
          </div>
          <BoardKeys onKeyClick={(code) => fill(slots.indexOf(''), code)} />
        </div>
      </DevicePage>
    </DragFrame>
  );
}
