import { useEffect, useRef } from 'react';
import { followWindow, isWindowInSight } from '@/lib/windowInSight';
import { showLightLine } from './lightLine';
import { drawLight, pictureSize, SPILL_REACH, type LightColours } from './lightPicture';
import type { PlacedKey } from './placement';

/** Colours that stay, or a function that is asked for each frame; null keeps the frame before. */
export type LightSource = LightColours | ((now: number) => LightColours | null);

interface BoardLightProps {
  keys: readonly PlacedKey[];
  width: string;
  height: string;
  source?: LightSource;
}

/** At most 30 pictures a second; a little less, because frames never come exactly on time. */
const FRAME_MS = 1000 / 30 - 2;

/** The line under the title bar follows every third of them. */
const LINE_MS = 100;

const DARK: LightColours = [];

const moves = () => !window.matchMedia('(prefers-reduced-motion: reduce)').matches;

/** Asks for frames while the canvas can be seen. Gives the function that ends it. */
function animate(
  canvas: HTMLCanvasElement,
  next: (now: number) => LightColours | null,
  draw: (colours: LightColours) => void,
) {
  let frame = 0;
  let last = -Infinity;
  const step = (now: number) => {
    frame = requestAnimationFrame(step);
    if (now - last < FRAME_MS) return;
    last = now;
    const colours = next(now);
    if (!colours) return;
    draw(colours);
    if (!moves()) cancelAnimationFrame(frame);
  };
  let isInView = false;
  const follow = () => {
    cancelAnimationFrame(frame);
    if (isInView && isWindowInSight()) frame = requestAnimationFrame(step);
  };
  const seen = new IntersectionObserver(([entry]) => {
    isInView = entry.isIntersecting;
    follow();
  });
  seen.observe(canvas);
  const stopFollowing = followWindow(follow);
  return () => {
    stopFollowing();
    seen.disconnect();
    cancelAnimationFrame(frame);
  };
}

/** The case of a keyboard with its light: between the caps, and on the desk around it. */
export function BoardLight({ keys, width, height, source = DARK }: BoardLightProps) {
  const gap = useRef<HTMLCanvasElement>(null);
  const spill = useRef<HTMLCanvasElement>(null);
  const size = { width: pictureSize(parseFloat(width)), height: pictureSize(parseFloat(height)) };
  const reach = pictureSize(2 * SPILL_REACH);
  const wider = `calc(100% + ${2 * SPILL_REACH}rem)`;
  const around = { inset: `${-SPILL_REACH}rem`, width: wider, height: wider };

  useEffect(() => {
    const pictures = [gap, spill].map((canvas) => canvas.current!.getContext('2d')!);
    const draw = (colours: LightColours) => drawLight(pictures[0], pictures[1], keys, colours);
    if (typeof source === 'function') {
      let last = -Infinity;
      return animate(gap.current!, source, (colours) => {
        draw(colours);
        if (performance.now() - last < LINE_MS) return;
        last = performance.now();
        showLightLine(keys, colours);
      });
    }
    // A blur needs the page's styles: drawn at once, it would hold up the page that is being opened.
    const frame = requestAnimationFrame(() => draw(source));
    return () => cancelAnimationFrame(frame);
  }, [keys, source, size.width, size.height]);

  return (
    <>
      <canvas
        ref={spill}
        className="spill"
        aria-hidden
        width={size.width + reach}
        height={size.height + reach}
        style={around}
      />
      <div className="keyboard-case" />
      <canvas ref={gap} className="gap" aria-hidden {...size} />
    </>
  );
}
