import { type CSSProperties, type KeyboardEvent, type PointerEvent, useState } from 'react';
import { arrowSteps } from '@/lib/arrowSteps';
import { finishTyping } from '@/lib/finishTyping';
import { ownText } from '@/locales/ownTexts';
import { type Hsv, hexToHsv, hsvToHex } from './hsv';

interface ColourPickerProps {
  /** "#" and six digits. */
  value: string;
  /** Every movement. The owner hands each colour back as `value`. */
  onChange: (colour: string) => void;
  /** Accessible name. */
  name: string;
}

const bounded = (share: number) => Math.min(1, Math.max(0, share));

/** Where the pointer is on an element, from 0 to 1 in both directions. */
function placeOn({ currentTarget, clientX, clientY }: PointerEvent) {
  const { left, top, width, height } = currentTarget.getBoundingClientRect();
  return { x: bounded((clientX - left) / width), y: bounded((clientY - top) / height) };
}

const STEP = 0.02;

interface AreaProps {
  className: string;
  name: string;
  colour: string;
  at: { x: number; y: number };
  now: number;
  onMove: (at: { x: number; y: number }) => void;
}

/** A field with a pin, moved by pointer and arrow keys. */
function Area({ className, name, colour, at, now, onMove }: AreaProps) {
  const drag = (event: PointerEvent) => {
    if (event.buttons & 1) onMove(placeOn(event));
  };
  const grab = (event: PointerEvent) => {
    finishTyping();
    event.currentTarget.setPointerCapture(event.pointerId);
    drag(event);
  };
  const press = (event: KeyboardEvent) => {
    const step = arrowSteps[event.key];
    if (!step) return;
    event.preventDefault();
    onMove({ x: bounded(at.x + STEP * step[0]), y: bounded(at.y + STEP * step[1]) });
  };
  const pin = { left: `${100 * at.x}%`, top: `${100 * at.y}%` };
  return (
    <div
      className={className}
      role="slider"
      tabIndex={0}
      aria-label={name}
      aria-valuenow={Math.round(now)}
      aria-valuetext={colour}
      onPointerDown={grab}
      onPointerMove={drag}
      onKeyDown={press}
    >
      <i className="pin" style={pin} />
    </div>
  );
}

/** Any colour: its strength and brightness in the field, its hue in the bar under it. */
export function ColourPicker({ value, onChange, name }: ColourPickerProps) {
  const [last, setLast] = useState(() => hexToHsv(value));
  // Greys have no hue, so what the user chose last counts as long as it gives this colour.
  const hsv = hsvToHex(last) === value.toLowerCase() ? last : hexToHsv(value, last.hue);
  const { hue, saturation, value: brightness } = hsv;
  const move = (part: Partial<Hsv>) => {
    const next = { ...hsv, ...part };
    setLast(next);
    onChange(hsvToHex(next));
  };
  const pure = hsvToHex({ hue, saturation: 1, value: 1 });
  return (
    <div className="ui-colour-picker" style={{ '--hue': pure, '--colour': value } as CSSProperties}>
      <Area
        className="shades"
        name={`${name}: ${ownText('shade')}`}
        colour={value}
        at={{ x: saturation, y: 1 - brightness }}
        now={100 * brightness}
        onMove={({ x, y }) => move({ saturation: x, value: 1 - y })}
      />
      <Area
        className="hues"
        name={`${name}: ${ownText('hue')}`}
        colour={pure}
        at={{ x: hue / 360, y: 0.5 }}
        now={hue}
        onMove={({ x }) => move({ hue: 360 * x })}
      />
    </div>
  );
}
