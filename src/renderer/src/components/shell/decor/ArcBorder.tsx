/*
 * Draws the arc as an `<i>` whose angle is a CSS variable, roughened by an SVG noise filter. The
 * timer writes `--turn` straight to the element, so no frame renders React again.
 */
import { type CSSProperties, useEffect, useId, useRef } from 'react';
import { everyFrame } from './frames';
import './arcBorder.css';

/** Degrees a frame. */
const step = 3;

/** A thin arc that wanders round the edge of the box that holds it. */
export function ArcBorder({ colour }: { colour: string }) {
  const id = useId();
  const ring = useRef<HTMLElement>(null);

  useEffect(() => {
    // The first tick gives 43. At 3 degrees every 120 ms a full round takes 14.4 seconds, and 357
    // wraps to 0.
    let angle = 40;
    return everyFrame(120, () => {
      angle = (angle + step) % 360;
      ring.current!.style.setProperty('--turn', `${angle}deg`);
    });
  }, []);

  return (
    <>
      <svg width="0" height="0" className="absolute" aria-hidden>
        <filter id={id} x="-5%" y="-5%" width="110%" height="110%">
          <feTurbulence type="fractalNoise" baseFrequency="0.035" numOctaves="3" seed="4" />
          <feDisplacementMap in="SourceGraphic" scale="7" xChannelSelector="R" yChannelSelector="G" />
        </filter>
      </svg>
      <i
        ref={ring}
        className="arc-border"
        style={{ '--arc': colour, '--jagged': `url(#${id})` } as CSSProperties}
        aria-hidden
      />
    </>
  );
}
