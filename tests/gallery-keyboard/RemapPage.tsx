/*
 * Lets keys on a board be given new legends, from a palette or a mouse tile. A click on the
 * palette writes to the selected key, while a drop writes to the key under it; both go through
 * assign into one record by key code. The look of each cap is then put together from its plain
 * look, its fixed special state and that record. Restore requests only appear as text in a hidden
 * output.
 */
import { Command, Globe, Grid2x2, VolumeX } from 'lucide-react';
import { useCallback, useMemo, useState } from 'react';
import { Button, IconTile, Tab, TabList, TabPanel, Tabs } from '@/components/ui';
import {
  Board,
  BoardKeyDragPreview,
  BoardKeys,
  DevicePage,
  DragFrame,
  KeyboardStage,
  LayerButtonGroupRow,
  softSpectrum,
  useDragSource,
  useSequentialClickConfirm,
  type PlacedKey,
  type CapLook,
} from '@/components/keyboard';
import type { BoardKeyItem } from '@/data/paletteKeys';
import { plainLook, sampleLayout, stageTexts } from './sample';

const layout = sampleLayout(12924);
/**
 * Looks that some keys start with, by key code. They are laid over the plain look, so an entry
 * names only what differs.
 */
const special: Record<string, Partial<CapLook>> = {
  F5: { face: { icon: VolumeX, caption: 'Mute' }, modified: true },
  Pause: { face: { text: 'M1' }, modified: true },
  Insert: { face: { icon: Globe, caption: 'Docs' }, modified: true },
  KeyW: { advanced: 'dks' },
  CapsLock: { advanced: 'mt' },
  KeyA: { advanced: 'socd' },
  KeyD: { advanced: 'socd' },
  WakeUp: { inert: true, title: 'This is a system-reserved key.' },
};
/**
 * Keys with an advanced function or a reserved role take no drop; the board gives null as their
 * target.
 */
const refuses = (code: string) => Boolean(special[code]?.advanced || special[code]?.inert);
/**
 * The labels repeat, so a row is known by its position, which serves as React key and as layer
 * number.
 */
const rows = [[Grid2x2, 'Default'], [Grid2x2, 'Fn'], [Command, 'Default'], [Command, 'Fn']] as const;

function MouseTile() {
  const source = useDragSource('mute', { kind: 'tile' });
  return <IconTile icon={<VolumeX />} caption="Mute" {...source} />;
}

interface DraggedKey {
  kind: string;
  item: BoardKeyItem;
}

/**
 * The tile above carries only a kind and no item, so the item is used for board keys alone and the
 * tile gets a fixed picture.
 */
const picture = (source: unknown) => {
  const { kind, item } = source as DraggedKey;
  return kind === 'boardSource' ? <BoardKeyDragPreview item={item} /> : <IconTile icon={<VolumeX />} caption="Mute" />;
};

export function RemapPage() {
  const [tab, setTab] = useState<'keys' | 'mouse'>('keys');
  const [layer, setLayer] = useState(0);
  const [selected, setSelected] = useState('KeyF');
  // Stored by key code without the layer, so a legend stays in view when another layer is picked.
  const [legends, setLegends] = useState<Record<string, string>>({});
  const [asked, setAsked] = useState('');
  const { armedKey, onTriggerClick } = useSequentialClickConfirm(setAsked);
  const light = useMemo(() => softSpectrum(layout.layout), []);

  // Later spreads win: a legend dropped on F5 replaces its Mute face. Advanced and inert keys
  // return early, so they can show as armed but neither as selected nor with an assigned legend.
  const look = (key: PlacedKey): CapLook => {
    const code = key.item.code!;
    const look = { ...plainLook(key), ...special[code] };
    const armed = armedKey === code;
    if (look.advanced || look.inert) return { ...look, armed };
    const assigned = legends[code] && { face: { text: legends[code] }, modified: true };
    return { ...look, ...assigned, armed, selected: selected === code };
  };
  const assign = (code: string, text: string) => setLegends((now) => ({ ...now, [code]: text }));
  // Does nothing while no key is selected. Leaving assign out of the dependencies does no harm,
  // because it works on the newest state through its updater.
  const pick = useCallback((code: string) => selected && assign(selected, code), [selected]);

  const rail = (
    <>
      <Button>Restore defaults</Button>
      {rows.map(([icon, label], at) => (
        <LayerButtonGroupRow
          key={at}
          icon={icon}
          label={label}
          isActive={at === layer}
          ariaGroupLabel={`Layer ${at}`}
          restoreAriaLabel={`Restore ${label}`}
          onSelect={() => setLayer(at)}
          onRequestRestore={() => setAsked(label)}
        />
      ))}
    </>
  );
  // The target id is the key code set by dropTarget below. A source without an item is the mouse
  // tile, hence the fallback to Mute.
  return (
    <DragFrame
      picture={picture}
      onDrop={(source, target) => assign(target.id, (source as DraggedKey).item?.Pointer[0] ?? 'Mute')}
    >
      <Tabs value={tab} onValueChange={setTab} className="h-full">
        <DevicePage
          label="Key parameters"
          stage={
            <KeyboardStage layout={layout} synced texts={stageTexts} rail={rail}>
              <Board
                {...layout}
                label="Keyboard layout preview"
                look={look}
                light={light}
                dropTarget={({ item: { code } }) => (refuses(code!) ? null : { id: code!, data: null })}
                onPress={({ item }, clicks) => {
                  // A second press on the selected key clears the selection. An advanced key
                  // leaves the selection alone, but its press still reaches the confirm hook.
                  if (!special[item.code!]?.advanced) setSelected((now) => (now === item.code ? '' : item.code!));
                  onTriggerClick(item.code!, clicks);
                }}
              />
            </KeyboardStage>
          }
          head={
            <TabList name="Palettes">
              <Tab value="keys">Keyboard Keys</Tab>
              <Tab value="mouse">Mouse Buttons</Tab>
            </TabList>
          }
        >
          <TabPanel value="keys" className="h-full py-3">
            <BoardKeys onKeyClick={pick} label="Keyboard Keys" />
          </TabPanel>
          <TabPanel value="mouse" className="py-4">
            <MouseTile />
          </TabPanel>
        </DevicePage>
      </Tabs>
      <output className="sr-only">{asked}</output>
    </DragFrame>
  );
}
