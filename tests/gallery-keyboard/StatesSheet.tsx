/*
 * Draws a cap for each listed look on one board, in a dark and a light copy side by side. The
 * record of looks is the single source: its keys give the order, the positions, the names and the
 * captions below. A cap's index leads from the board back to its name and look. Each copy also
 * shows the name last pressed and a loading skeleton.
 */
import { Globe, VolumeX } from 'lucide-react';
import { useMemo, useState } from 'react';
import { Board, KeyboardLayoutSkeleton, LiveCaps, type CapLook } from '@/components/keyboard';

/**
 * An inline picture, so the cover needs no file and no request.
 */
const cover = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" style="background:royalblue"/>';
/**
 * The name is left out here because Sheet fills it in from the record key. A new entry gets its
 * place and caption without further changes.
 */
const looks: Record<string, Omit<CapLook, 'name'>> = {
  Normal: { face: { text: 'W' } },
  'Stacked legend': { face: { text: '2', second: '@' } },
  Word: { face: { text: 'Insert' } },
  'Long name': { face: { text: 'Backlight brighter' } },
  Selected: { face: { text: 'W' }, selected: true },
  Inert: { face: { text: 'FN' }, inert: true },
  Modified: { face: { icon: VolumeX, caption: 'Mute' }, modified: true },
  'Custom key': { face: { cover: null, caption: 'Documents' }, modified: true },
  'Custom, cover': { face: { cover, caption: 'Docs' }, modified: true },
  Advanced: { face: { text: 'W' }, advanced: 'dks' },
  'Advanced, selected': { face: { text: 'W' }, advanced: 'rs', selected: true },
  Actuation: { face: { text: 'D' }, value: '1.500' },
  'Rapid trigger': { face: { text: 'D' }, value: '0.800', rapidTrigger: 'calm' },
  'Quick Travel': {
    face: { text: 'D', second: '!' },
    value: '0.800',
    quick: { press: '0.100', release: '0.150', tier: 'calm' },
  },
  'Travel test': { face: { text: 'D' } },
  'Not calibrated': { face: { text: 'D' }, value: '412', calibration: 'todo' },
  Calibrated: { face: { text: 'D' }, value: '2483', calibration: 'done' },
  'Painted, light': { face: { text: 'E' }, paint: [255, 163, 72] },
  'Painted, dark': { face: { text: 'E' }, paint: [75, 54, 172] },
  'Painted, selected': { face: { text: 'E' }, paint: [247, 245, 240], selected: true },
  'Several lights': {
    face: { text: 'E' },
    lights: [
      { color: [255, 156, 56] },
      { color: [255, 104, 65] },
      { color: [224, 63, 100], selected: true, checked: true },
      {},
    ],
  },
  'Restore armed': { face: { text: 'E' }, armed: true },
  'On its way': { face: { text: 'Esc' }, onItsWay: true },
  'Switch type': { face: { text: 'D' }, corner: { icon: Globe, ground: 'bg-red-500' } },
  Arrow: { face: { text: '↑' }, value: '1.500' },
};

/**
 * Names keep the order in which they are written. A name that is a whole number would jump to the
 * front, as JavaScript sorts such keys first.
 */
const names = Object.keys(looks);
/**
 * Six caps to a row. Number 8 is the third in the second row: left 0.5 + 2 * 7 = 14.5, top 0.5 + 6
 * = 6.5.
 */
const place = (at: number) => ({
  left: 0.5 + (at % 6) * 7,
  top: 0.5 + Math.floor(at / 6) * 6,
  width: 3.35,
  height: 3.35,
});
/**
 * All caps sit in a single layout row and are spread out by left and top alone. The skeleton below
 * takes the first six, which are the first visible line.
 */
const layout = [names.map((_, at) => ({ key: [], codeValue: [], index: at, ...place(at) }))];

function Sheet({ theme }: { theme: string }) {
  const live = useMemo(() => new LiveCaps(), []);
  const [pressed, setPressed] = useState('');
  // Runs at each render, which is harmless as it writes the same reading again. The name must
  // match its entry in looks, or the reading would go to index -1.
  live.set(String(names.indexOf('Travel test')), { depth: 0.52, value: '2.080' });
  return (
    <div className={`${theme} bg-stage text-foreground p-6`}>
      <Board
        layout={layout}
        width="43rem"
        height="30rem"
        label={theme}
        live={live}
        look={({ item }) => ({ name: names[item.index!], title: names[item.index!], ...looks[names[item.index!]] })}
        onPress={({ item }) => setPressed(names[item.index!])}
      />
      <div className="mt-6 grid grid-cols-6 text-2xs">{names.map((name) => <span key={name}>{name}</span>)}</div>
      <p className="my-4">Pressed: {pressed}</p>
      <KeyboardLayoutSkeleton
        layout={[layout[0].slice(0, 6)]}
        width="43rem"
        height="4.5rem"
        label="Loading"
        syncHint="Syncing device data"
      />
    </div>
  );
}

/**
 * Each sheet puts its theme class on its own wrapper, so both can stand in one document.
 */
export const StatesSheet = () => (
  <div className="grid grid-cols-2 h-screen">
    <Sheet theme="dark" />
    <Sheet theme="light" />
  </div>
);
