/*
 * Draws one cap as a button placed in rem on the board, and keeps it cheap to update. There are
 * two paths for data: `look` goes through React, while readings from `live` are written straight
 * into the elements by the function that `liveDrawer` makes. The memo compares `look` by content,
 * so a caller may pass a fresh object each time, but `live` and `at.item` must keep their identity
 * to avoid a redraw.
 */
import { memo, useLayoutEffect, useRef, type CSSProperties } from 'react';
import { CapFace } from './CapFace';
import { describe, sameData, type CapLook } from './capLook';
import { getReadableKeyLabelStyle, type Rgb } from './ink';
import './keyCap.css';
import type { LiveCap, LiveCaps } from './liveCaps';
import type { PlacedKey } from './placement';

interface KeyCapProps {
  at: PlacedKey;
  look: CapLook;
  live?: LiveCaps;
}

/**
 * The custom properties are left out for an unpainted cap, so the stylesheet's own values hold.
 */
function paintStyle(paint?: Rgb) {
  if (!paint) return {};
  const { color, textShadow } = getReadableKeyLabelStyle(...paint);
  return { '--paint': `rgb(${paint.join(' ')})`, '--ink': color, textShadow };
}

const capStyle = ({ item }: PlacedKey, look: CapLook) =>
  ({
    left: `${item.left}rem`,
    top: `${item.top}rem`,
    width: `${item.width}rem`,
    height: `${item.height}rem`,
    ...paintStyle(look.paint),
  }) as CSSProperties;

const capClass = (look: CapLook) =>
  [
    'aurora-key',
    look.selected && 'aurora-key-selected',
    look.advanced && 'is-advanced',
    look.inert && 'is-inert',
    look.paint && 'is-painted',
    look.quick && 'is-quick',
    look.armed && 'is-hover',
    look.calibration && `is-${look.calibration}`,
  ].filter(Boolean).join(' ');

/** Where a reading stands on a cap, as a share of its height. */
const FIGURE = { top: 0.7, bottom: 0.88 };

/** Writes readings into the elements of a cap that React leaves alone. */
function liveDrawer(cap: HTMLElement, name: string) {
  // Relies on document order: the fill comes before the value in `CapView`. Both exist only when
  // `live` is given.
  const [fill, value] = cap.querySelectorAll<HTMLElement>('[data-live]');
  return (live: LiveCap) => {
    // A missing depth counts as 0, and readings outside 0 to 1 are cut to that range.
    const depth = Math.min(Math.max(live.depth ?? 0, 0), 1);
    const label = live.name ?? name;
    fill.hidden = !depth;
    // True while the lower edge of the fill runs through the figure: at 0.8 it does, at 0.9 it has
    // passed.
    fill.classList.toggle('is-behind', depth > FIGURE.top && depth < FIGURE.bottom);
    // Shifts the fill up by the part not yet reached: a depth of 0.25 gives -75%, a full one 0%.
    fill.style.transform = `translateY(${100 * depth - 100}%)`;
    value.textContent = live.value ?? '';
    value.title = live.title ?? '';
    // Compared first, so that readings at frame rate don't rewrite an unchanged accessible name.
    if (cap.ariaLabel !== label) cap.ariaLabel = label;
  };
}

function CapView({ at, look, live }: KeyCapProps) {
  const cap = useRef<HTMLButtonElement>(null);
  const { name } = look;
  // What `attach` returns serves as the effect's cleanup. A new name attaches again, because the
  // drawer holds the name it falls back to.
  useLayoutEffect(() => live?.attach(at.id, liveDrawer(cap.current!, name)), [live, at.id, name]);
  const passive = look.passive || look.inert;
  return (
    <button
      ref={cap}
      type="button"
      tabIndex={-1}
      data-key={at.id}
      data-tip={look.tip}
      title={look.title}
      className={capClass(look)}
      style={capStyle(at, look)}
      aria-label={name}
      aria-description={describe(look) || undefined}
      aria-pressed={look.selected ?? look.lights?.some(({ selected }) => selected)}
      aria-disabled={passive || undefined}
      aria-busy={look.onItsWay}
    >
      <span className="top" data-on-its-way={look.onItsWay ? '' : undefined}>
        {live && <i className="fill" data-live hidden />}
        <CapFace look={look} width={at.item.width} />
        {live && <span className="value" data-live />}
      </span>
    </button>
  );
}

/** One cap of a board. It is drawn again only when something that it shows has changed. */
export const KeyCap = memo(
  CapView,
  (before, after) =>
    before.live === after.live && before.at.id === after.at.id && before.at.item === after.at.item
    && sameData(before.look, after.look),
);
