import { memo, useLayoutEffect, useRef, type CSSProperties } from 'react';
import { CapFace } from './CapFace';
import { sameData, type CapLook } from './capLook';
import { getReadableKeyLabelStyle, type Rgb } from './ink';
import type { LiveCap, LiveCaps } from './liveCaps';
import type { BoardKey } from './placement';

interface KeyCapProps {
  at: BoardKey;
  look: CapLook;
  live?: LiveCaps;
}

const paintStyle = (paint?: Rgb) => paint && {
  '--paint': `rgb(${paint.join(' ')})`,
  '--ink': getReadableKeyLabelStyle(...paint).color,
};

const capStyle = ({ item }: BoardKey, look: CapLook) => ({
  left: `${item.left}rem`,
  top: `${item.top}rem`,
  width: `${item.width}rem`,
  height: `${item.height}rem`,
  ...paintStyle(look.paint),
}) as CSSProperties;

const capClass = (look: CapLook) => [
  'aurora-key',
  look.selected && 'aurora-key-selected',
  look.advanced && 'is-advanced',
  look.inert && 'is-inert',
  look.paint && 'is-painted',
  look.quick && 'is-quick',
  look.armed && 'is-hover',
  (look.modified || look.calibration === 'done') && 'is-marked',
  look.calibration && `is-${look.calibration}`,
].filter(Boolean).join(' ');

function drawLive(cap: HTMLElement, name: string, live: LiveCap) {
  const [fill, value] = cap.querySelectorAll<HTMLElement>('[data-live]');
  const depth = Math.min(Math.max(live.depth ?? 0, 0), 1);
  fill.hidden = !depth;
  fill.style.height = `${depth * 100}%`;
  value.textContent = live.value ?? '';
  cap.ariaLabel = live.name ?? name;
}

function CapView({ at, look, live }: KeyCapProps) {
  const cap = useRef<HTMLButtonElement>(null);
  const { name } = look;
  useLayoutEffect(() => live?.attach(at.id, (values) => drawLive(cap.current!, name, values)), [live, at.id, name]);
  const passive = look.passive || look.inert;
  return (
    <button ref={cap} type="button" tabIndex={-1} data-key={at.id} data-tip={look.tip} title={look.title}
      className={capClass(look)} style={capStyle(at, look)}
      aria-label={name} aria-pressed={look.selected} aria-disabled={passive || undefined}>
      <span className="top">
        {live && <i className="fill" data-live hidden />}
        <CapFace look={look} width={at.item.width} />
        {live && <span className="value" data-live />}
      </span>
    </button>
  );
}

/** One cap of a board. It is drawn again only when something that it shows has changed. */
export const KeyCap = memo(CapView, (before, after) =>
  before.live === after.live && before.at.id === after.at.id && before.at.item === after.at.item
  && sameData(before.look, after.look));
