import { newSurface, type Context2d } from '@/lib/surface';

/** A surface that keeps its picture from frame to frame, so that what moves leaves a trail. It begins black. */
export function newTrail(width: number, height: number): Context2d {
  const trail = newSurface(width, height);
  fade(trail, 1);
  return trail;
}

/** Covers all of it with black; what lay there shines through by the rest. */
export function fade(trail: Context2d, alpha: number): void {
  trail.globalCompositeOperation = 'source-over';
  trail.fillStyle = `rgba(0, 0, 0, ${alpha})`;
  trail.fillRect(0, 0, trail.canvas.width, trail.canvas.height);
}
