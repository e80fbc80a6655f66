/** Thresholds that spread evenly over each block of four by four pixels. */
const spread = [0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5].map((step) => step / 16 - 0.5);

const cell = 16;
const edge = 0.3;
const ripple = { every: 7000, speed: 0.06, width: 9 };

/** A fixed random height from 0 to 1 for each point of a grid. */
function height(x: number, y: number): number {
  const mixed = Math.imul(Math.imul(x, 374761393) ^ Math.imul(y, 668265263), 1274126177);
  return ((mixed ^ (mixed >>> 15)) & 0xffff) / 0xffff;
}

const ease = (share: number) => share * share * (3 - 2 * share);
const between = (from: number, to: number, share: number) => from + (to - from) * share;

/** Soft hills over the grid of heights. */
function hills(x: number, y: number): number {
  const left = Math.floor(x);
  const top = Math.floor(y);
  const across = ease(x - left);
  const above = between(height(left, top), height(left + 1, top), across);
  const below = between(height(left, top + 1), height(left + 1, top + 1), across);
  return between(above, below, ease(y - top));
}

/** Draws the pattern of a moment, one canvas pixel for each of its pixels, in the canvas's own text colour. */
export function pixelField(context: CanvasRenderingContext2D): (time: number) => void {
  const { width, height: rows } = context.canvas;
  const picture = context.createImageData(width, rows);
  const fade = (at: number, length: number) => Math.min(1, Math.min(at + 1, length - at) / (length * edge));

  return (time) => {
    const drift = time / 9000;
    const turn = Math.floor(time / ripple.every);
    const centre = { x: height(turn, 1) * width, y: height(turn, 2) * rows };
    const age = time % ripple.every;
    for (let y = 0, at = 3; y < rows; y++) {
      for (let x = 0; x < width; x++, at += 4) {
        const ground = hills(x / cell + drift, y / cell - drift) * 0.6 + hills(x / 6 - drift, y / 6 + drift) * 0.4;
        const away = Math.abs(Math.hypot(x - centre.x, y - centre.y) - age * ripple.speed) / ripple.width;
        const wave = away < 1 ? (1 - away) * (1 - age / ripple.every) * 0.35 : 0;
        const level = (ground + wave + spread[(y % 4) * 4 + (x % 4)] * 0.5 - 0.62) * 5;
        picture.data[at] = 255 * Math.max(0, Math.min(1, level)) * fade(x, width) * fade(y, rows);
      }
    }
    context.putImageData(picture, 0, 0);
    context.globalCompositeOperation = 'source-in';
    context.fillStyle = getComputedStyle(context.canvas).color;
    context.fillRect(0, 0, width, rows);
    context.globalCompositeOperation = 'source-over';
  };
}
