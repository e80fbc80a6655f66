import { useEffect, useRef } from 'react';
import { everyFrame } from './frames';
import { pixelField } from './pixelField';
import './pixelBlast.css';

export interface PixelBlastProps {
  /** Any colour of the style sheets. */
  colour: string;
  /** Side of one pixel of the pattern. */
  size?: number;
  opacity?: number;
}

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
    const stop = everyFrame(180, () => draw(performance.now()));
    return () => {
      sizes.disconnect();
      stop();
    };
  }, [size]);

  return <canvas ref={canvas} className="pixel-blast" style={{ color: colour, opacity }} aria-hidden />;
}
