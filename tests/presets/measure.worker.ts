/*
 * Times the same presets drawn by the browser directly and run through the interpreter, and posts
 * the durations back by file name. A message with the number of frames starts it. Each measured
 * file is taken twice, as a module for the direct run and as raw text for the interpreter. Both
 * sides get surfaces of one size, the same sound and the same frame times.
 */
import type { HybridMusicPreset } from '@/data/presets';
import { newSurface, type Context2d } from '@/lib/surface';
import { BuiltInPreset } from '@/workers/presets/builtInPreset';
import type { RunningPreset } from '@/workers/presets/runningPreset';
import { openPreset } from '@/workers/presets/sandbox/openPreset';

const modules = import.meta.glob<HybridMusicPreset>('./measured/*.js', { eager: true, import: 'default' });
const texts = import.meta.glob<string>('./measured/*.js', { eager: true, import: 'default', query: '?raw' });

/** What a preset finds on a page. */
Object.assign(globalThis, { document: { createElement: () => readable(new OffscreenCanvas(1, 1)) } });
function readable(canvas: OffscreenCanvas): OffscreenCanvas {
  // A canvas keeps the context of its first `getContext` call, so the later call of a preset gets
  // this one, with its setting for frequent reads.
  canvas.getContext('2d', { willReadFrequently: true });
  return canvas;
}

const audio = {
  frequencyData: Uint8Array.from({ length: 1024 }, (_, i) => (i * 7) % 256),
  bass: 0.5,
  mid: 0.4,
  treble: 0.3,
  average: 0.4,
  binCount: 1024,
};

function frame(preset: RunningPreset, surface: Context2d, number: number): number {
  const start = performance.now();
  surface.clearRect(0, 0, 800, 500);
  preset.render(16, number * 16);
  // Drawing waits until somebody reads it.
  surface.getImageData(0, 0, 800, 500);
  return performance.now() - start;
}

/** The same drawing by the browser itself and inside the interpreter, turn by turn. */
addEventListener('message', ({ data: frames }: MessageEvent<number>) => {
  measure(frames).then(postMessage, (error) =>
    setTimeout(() => {
      // Thrown from a timer it is an uncaught error, which reaches `onerror` of whoever opened the
      // worker; a rejected promise would not.
      throw error;
    }));
});

async function measure(frames: number) {
  const results: Record<string, { native: number[]; guest: number[] }> = {};
  for (const [file, preset] of Object.entries(modules)) {
    const own = newSurface(800, 500);
    const strange = newSurface(800, 500);
    // Cuts everything up to `export default` and a closing semicolon, so that a bare object
    // literal is left.
    const code = texts[file].replace(/^[\s\S]*?export default /, '').replace(/;\s*$/, '');
    const native = new BuiltInPreset(preset, own);
    const guest = await openPreset(code, strange.canvas);
    for (const each of [native, guest]) {
      each.setAudio(audio);
      each.setup({});
    }
    const times = results[file.replace(/^.*\/|\.js$/g, '')] = { native: [] as number[], guest: [] as number[] };
    for (let i = 0; i < frames; i++) {
      times.native.push(frame(native, own, i));
      times.guest.push(frame(guest, strange, i));
    }
    guest.cleanup();
  }
  return results;
}
