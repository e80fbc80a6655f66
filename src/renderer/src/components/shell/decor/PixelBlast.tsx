import { useEffect, useRef } from 'react';
import { pixelField } from './pixelField';
import { wantsStillness } from './stillness';
import './pixelBlast.css';

export interface PixelBlastProps {
  /** Any colour of the style sheets. */
  colour: string;
  /** Side of one pixel of the pattern. */
  size?: number;
  opacity?: number;
}

const frameTime = 120;

/** A slow field of square pixels with a ripple now and then. Fills its container and takes no pointer input. */
export default function PixelBlast({ colour, size = 5, opacity = 0.4 }: PixelBlastProps) {
  const canvas = useRef<HTMLCanvasElement>(null);

  useEffect(() => {
    const element = canvas.current!;
    const context = element.getContext('2d')!;
    let draw = (_time: number) => {};
    const fit = () => {
      element.width = Math.ceil(element.clientWidth / size) || 1;
      element.height = Math.ceil(element.clientHeight / size) || 1;
      draw = pixelField(context);
      draw(performance.now());
    };
    const sizes = new ResizeObserver(fit);
    sizes.observe(element);
    if (wantsStillness()) return () => sizes.disconnect();

    let last = 0;
    const step = (now: number) => {
      frame = requestAnimationFrame(step);
      if (now - last < frameTime) return;
      last = now;
      draw(now);
    };
    let frame = requestAnimationFrame(step);
    return () => {
      sizes.disconnect();
      cancelAnimationFrame(frame);
    };
  }, [size]);

  return <canvas ref={canvas} className="pixel-blast" style={{ color: colour, opacity }} aria-hidden />;
}
