import { type CSSProperties, useId } from 'react';
import './arcBorder.css';

/** A thin arc that wanders round the edge of the box that holds it. */
export function ArcBorder({ colour }: { colour: string }) {
  const id = useId();
  return (
    <>
      <svg width="0" height="0" className="absolute" aria-hidden>
        <filter id={id} x="-5%" y="-5%" width="110%" height="110%">
          <feTurbulence type="fractalNoise" baseFrequency="0.035" numOctaves="3" seed="4" />
          <feDisplacementMap in="SourceGraphic" scale="7" xChannelSelector="R" yChannelSelector="G" />
        </filter>
      </svg>
      <i className="arc-border" style={{ '--arc': colour, '--jagged': `url(#${id})` } as CSSProperties} aria-hidden />
    </>
  );
}
