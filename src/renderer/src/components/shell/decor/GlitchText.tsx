import { useEffect, useId, useRef, useState } from 'react';
import { everyFrame } from './frames';

interface GlitchTextProps {
  /** A short title: it is drawn as a heading. */
  children: string;
  className?: string;
  colour?: string;
  /** Milliseconds from one disturbance to the next, and how long each lasts. */
  every: number;
  lasting: number;
  /** How far the lines of a fully disturbed text are torn apart, in pixels. */
  range: number;
  /** Strength between disturbances, and under the pointer: 0 to 1. */
  still: number;
  near?: number;
}

const frameTime = 50;

/** A heading like a picture with a bad signal: its lines slip sideways now and then. */
export function GlitchText(props: GlitchTextProps) {
  const { children, className, colour, every, lasting, range, still, near = still } = props;
  const id = useId();
  const noise = useRef<SVGFETurbulenceElement>(null);
  const shift = useRef<SVGFEDisplacementMapElement>(null);
  const [isNear, setNear] = useState(false);

  useEffect(() => {
    let time = 0;
    let last = 0;
    return everyFrame(frameTime, () => {
      time = (time + frameTime) % every;
      const strength = time < lasting ? 1 : isNear ? near : still;
      // A text at rest is not drawn again.
      if (!strength && !last) return;
      last = strength;
      noise.current!.setAttribute('seed', String(Math.floor(Math.random() * 1000)));
      shift.current!.setAttribute('scale', String(strength * range));
    });
  }, [every, lasting, range, still, near, isNear]);

  return (
    <>
      <h1
        className={className}
        style={{ color: colour, filter: `url(#${id})`, userSelect: 'none' }}
        onPointerEnter={() => setNear(true)}
        onPointerLeave={() => setNear(false)}
      >
        {children}
      </h1>
      <svg width="0" height="0" className="absolute" aria-hidden>
        <filter id={id} x="-10%" width="120%" y="0" height="100%" colorInterpolationFilters="sRGB">
          <feTurbulence ref={noise} type="fractalNoise" baseFrequency="0 0.4" />
          {/* Only the red part stays noise, so that nothing moves up or down. */}
          <feColorMatrix values="1 0 0 0 0  0 0 0 0 0.5  0 0 0 0 0.5  0 0 0 0 1" />
          <feDisplacementMap ref={shift} in="SourceGraphic" scale="0" xChannelSelector="R" yChannelSelector="G" />
        </filter>
      </svg>
    </>
  );
}
