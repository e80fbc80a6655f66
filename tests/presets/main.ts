/*
 * Builds a page that shows each chosen preset as a picture and as a keyboard lit by it, and offers
 * test functions to outside callers on `window.presets`. For each preset a worker is opened,
 * loaded and started; its frames come back to a draw callback that paints both canvases. A timer
 * feeds the worker made-up sound and screen data. The `show` parameter of the address picks the
 * presets, and codes set on `window.codes` before the page loads are shown besides.
 */
import { CANVAS2D_PRESETS } from '@/pages/lightSync/data/imperativePresets';
import {
  evalPresetCodes,
  openPresetWorker,
  playOnStage,
  type PresetFrame,
  type PresetRequest,
} from '@/workers/presets';
import { keys } from './keys';

declare global {
  interface Window {
    /** Codes to show, by name: set before the page loads. */
    codes?: Record<string, string>;
    presets: typeof presets;
  }
}

/** How long frames take, in ms, inside the interpreter and without it. */
const measure = (frames: number) =>
  new Promise<Record<string, { native: number[]; guest: number[] }>>((resolve, reject) => {
    const worker = new Worker(new URL('./measure.worker.ts', import.meta.url), { type: 'module' });
    worker.onmessage = ({ data }) => resolve(data);
    worker.onerror = reject;
    worker.postMessage(frames);
  });

const presets = { openPresetWorker, playOnStage, evalPresetCodes, measure };
window.presets = presets;

/** Music of its own: a beat, and tones that wander. */
function soundAt(time: number): PresetRequest {
  // Jumps to 1 at each half second and decays from there: after 140 ms it is e^-1, about 0.37, and
  // just before the next beat about 0.03.
  const beat = Math.exp(-((time % 500) / 140));
  const frequencyData = Uint8Array.from({ length: 1024 }, (_, i) => {
    const tone = 0.5 + 0.5 * Math.sin(i / 9 + time / 400) * Math.sin(i / 31 - time / 700);
    return 255
      * Math.min(
        1,
        (0.35 + 0.65 * beat * Math.exp(-i / 60)) * tone * Math.exp(-i / 700) + 0.5 * beat * Math.exp(-i / 12),
      );
  });
  const mid = 0.3 + 0.2 * Math.sin(time / 400);
  return {
    type: 'update-audio',
    audio: { frequencyData, bass: beat, mid, treble: 0.25, average: 0.3, binCount: 1024 },
  };
}

function screenAt(time: number): PresetRequest {
  const data = new Uint8ClampedArray(160 * 100 * 4);
  for (let i = 0; i < 160 * 100; i++) {
    const [x, y] = [i % 160, Math.floor(i / 160)];
    data.set(
      [127 + 127 * Math.sin(x / 30 + time / 900), 90 + 90 * Math.sin(y / 20 + time / 1300), 180 - x, 255],
      i * 4,
    );
  }
  return { type: 'update-screen', screenFrame: { data, width: 160, height: 100 } };
}

function show(id: string, code?: string): void {
  const figure = document.createElement('figure');
  figure.innerHTML =
    '<figcaption></figcaption><canvas width="800" height="500"></canvas> <canvas width="800" height="500"></canvas>';
  figure.firstElementChild!.textContent = id;
  document.getElementById('sheet')!.append(figure);
  const [picture, keyboard] = [...figure.querySelectorAll('canvas')].map((canvas) => canvas.getContext('2d')!);
  const draw = ({ data, width, height }: PresetFrame) => {
    picture.putImageData(new ImageData(data, width, height), 0, 0);
    keyboard.clearRect(0, 0, width, height);
    for (const key of keys) {
      // The first of the four bytes of the pixel under the middle of the key. A middle at x 100, y
      // 50 in a picture 800 wide gives (50 * 800 + 100) * 4 = 160400.
      const at = (Math.round(key.y + key.height / 2) * width + Math.round(key.x + key.width / 2)) * 4;
      const [r, g, b, a] = data.subarray(at, at + 4);
      keyboard.fillStyle = a > 10 ? `rgb(${r}, ${g}, ${b})` : '#000';
      keyboard.beginPath();
      keyboard.roundRect(key.x + 2, key.y + 2, key.width - 4, key.height - 4, 5);
      keyboard.fill();
    }
  };
  const worker = openPresetWorker({
    frame: draw,
    error: (message) => {
      figure.firstElementChild!.textContent = `${id}: ${message}`;
    },
  });
  worker.post(code ? { type: 'load-custom-preset', code } : { type: 'load-preset', presetId: id });
  worker.post({ type: 'start' });
  setInterval(() => {
    worker.post(soundAt(performance.now()));
    worker.post(screenAt(performance.now()));
  }, 50);
}

const asked = new URLSearchParams(location.search).get('show');
// Without the parameter the built-in presets are shown, `a,b` shows these two, and `none` leaves
// only what `window.codes` brings.
if (asked !== 'none') { for (const id of asked?.split(',') ?? CANVAS2D_PRESETS.keys()) show(id); }
for (const [name, code] of Object.entries(window.codes ?? {})) show(name, code);
