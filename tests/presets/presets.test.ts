/*
 * Checks in a real browser that presets run inside the interpreter draw what a page would draw,
 * find no way out of it, and end with a named error or are stopped when they are bad. One page is
 * opened before the tests and shared by them; a test that plays a preset opens a worker there and
 * judges the pictures, errors and refusals that come back. `play` is the common path for this, and
 * `paint` wraps a bare piece of drawing code into a preset for it. Other tests watch the memory of
 * the browser's processes, the messages to a stage, or codes that are read without being played.
 */
import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { CANVAS2D_PRESETS } from '@/pages/lightSync/data/imperativePresets';
import type { PresetRequest } from '@/workers/presets';
import { limits } from '@/workers/presets/sandbox/limits';
import { operations } from '@/workers/presets/sandbox/operations';
import { drawings } from './drawings';
import { openPresets } from './serve';

let page: Page;
let close: () => Promise<void>;

beforeAll(async () => {
  ({ page, close } = await openPresets());
});
// When opening the page fails, `close` was never set; the question mark keeps that from adding a
// second error to the first.
afterAll(() => close?.());

/**
 * Gathered inside the page and handed back to the test, so it holds plain values only. `lit` is
 * counted when the wanted number of frames is reached; a run that ends earlier, by a refusal or a
 * hang, leaves it at 0.
 */
interface Played {
  errors: string[];
  frames: number;
  /** The pixel in the middle of the last picture. */
  color: number[];
  /** How many of its pixels light a key. */
  lit: number;
  /**
   * Set when the worker was reported as hung, which ends the run at once, whatever was still
   * wanted.
   */
  hung: boolean;
}

/**
 * Sends the messages, and looks on until so many pictures came, no preset is left or the worker was ended; none means until
 * the first error. Who asks for several wants good ones: a frame that a busy machine could not draw in time does not count.
 */
const play = (messages: PresetRequest[], frames = 3): Promise<Played> =>
  page.evaluate(([sent, wanted]) => new Promise((resolve) => {
    const played: Played = { errors: [], frames: 0, color: [], lit: 0, hung: false };
    // Set by an error about time, and cleared by the next picture, which is then not counted.
    let isLate = false;
    // Each load may be refused, so the run ends by refusals only when none of the loads is left.
    // With a good and an unknown preset the count goes from 2 to 1, and the good one plays on.
    let presets = sent.filter(({ type }) => type.startsWith('load-')).length;
    const end = () => {
      worker.close();
      resolve(played);
    };
    const worker = window.presets.openPresetWorker({
      frame({ data, width, height }) {
        if (isLate) return void (isLate = false);
        // The first byte of the pixel in the middle: for 800 by 500 it is (250 * 800 + 400) * 4 =
        // 801600.
        const at = (height / 2 * width + width / 2) * 4;
        played.color = [...data.subarray(at, at + 4)];
        if (++played.frames < wanted) return;
        // A pixel counts when its alpha is above 10 and its three colours add up to more than 60:
        // an opaque (20, 20, 20) does not, (0, 61, 0) does.
        for (let i = 0; i < data.length; i += 4)
          if (data[i + 3] > 10 && data[i] + data[i + 1] + data[i + 2] > 60) played.lit++;
        end();
      },
      error(message) {
        // Only a run that wants several frames forgives a frame that ran out of time. With 0 or 1
        // wanted the same message is kept as an error, because tests that look for `interrupted`
        // play that way.
        isLate = wanted > 1 && /interrupted|took too long/.test(message);
        if (!isLate) played.errors.push(message);
        // With 0 wanted no number of pictures can end the run by itself early, so the first error
        // does. A code that neither fails nor hangs still ends here at its first counted picture.
        if (wanted === 0) end();
      },
      refused(message) {
        played.errors.push(message);
        // No picture comes any more.
        if (!--presets) end();
      },
      hung() {
        played.hung = true;
        end();
      },
    });
    for (const message of sent) worker.post(message);
  }), [messages, frames] as const);

/**
 * Leaving out `frames` passes undefined on, for which `play` puts in its default of 3.
 */
const playCode = (code: string, frames?: number) =>
  play([{ type: 'load-custom-preset', code }, { type: 'start' }], frames);

const GREEN = [0, 255, 0, 255];
/**
 * The code can use `ctx`, `state`, `input`, `params` and `c`, and the state that it gets is an
 * empty object that lasts from frame to frame. It must not end in a line comment, which would
 * swallow the closing braces.
 */
const paint = (code: string) =>
  `{ setup: () => ({}), render(ctx, state, input, params) { const c = ctx.canvas2d; ${code} } }`;
/**
 * The mark of success in many tests: it covers the whole picture, so the middle pixel that `play`
 * reads equals `GREEN`, unless something is painted over it.
 */
const green = "c.fillStyle = '#0f0'; c.fillRect(0, 0, ctx.width, ctx.height);";

// Only one of the two loads is refused, so `play` goes on to its third picture. That the first
// preset still paints is told by the alpha of the middle pixel alone.
test('a preset that is unknown leaves the one that plays alone', async () => {
  const { errors, color } = await play([
    { type: 'load-preset', presetId: 'rainbow-sweep' },
    { type: 'start' },
    { type: 'load-preset', presetId: 'nope' },
  ]);
  expect(errors).toEqual(['未知的 canvas2d 预设: nope']);
  expect(color[3]).toBeGreaterThan(200);
});

const loud: PresetRequest = {
  type: 'update-audio',
  audio: { frequencyData: Array(1024).fill(200), bass: 0.8, mid: 0.6, treble: 0.4, average: 0.6, binCount: 1024 },
};
const white: PresetRequest = {
  type: 'update-screen',
  screenFrame: { data: Array(160 * 100 * 4).fill(255), width: 160, height: 100 },
};

test.each([...CANVAS2D_PRESETS])('%s lights keys, and only with what it needs', async (presetId, { requires }) => {
  // What the preset says it requires picks the message: sound first, else a white screen. Without
  // such a need the value is undefined or false, and nothing is sent.
  const input = requires?.audio ? loud : requires?.screen && white;
  const start: PresetRequest[] = [{ type: 'load-preset', presetId }, { type: 'start' }];
  const { errors, lit } = await play([...(input ? [input] : []), ...start], 10);
  expect(errors).toEqual([]);
  expect(lit).toBeGreaterThan(300);
  // Without the input it asked for, such a preset must run and light not a single pixel. This
  // shows that the light counted above came from the input.
  if (input) expect((await play(start)).lit).toBe(0);
});

test('the screen of one colour gives every key that colour, a little more vivid', async () => {
  const data = Array.from({ length: 160 * 100 * 4 }, (_, i) => [200, 100, 50, 255][i % 4]);
  const { color } = await play([
    { type: 'load-preset', presetId: 'screen-ambience' },
    { type: 'update-screen', screenFrame: { data, width: 160, height: 100 } },
    { type: 'start' },
  ]);
  // More vivid means that the channels move apart: red rises from 200 to 212, green falls from 100
  // to 96 and blue from 50 to 37, so the spread grows from 150 to 175.
  expect(color).toEqual([212, 96, 37, 255]);
});

test('parameters, sound and screen reach a preset that is already loaded', async () => {
  // Returns before it paints unless each value has arrived, so a missing one leaves the picture
  // without green. The second screen message has two bytes where one pixel needs four; the 9 of
  // the message before it must still be there. The colour is red at loading and becomes green only
  // by `update-params`.
  const code = paint(`
    const { audio, screen } = input;
    if (audio.frequencyData[1] !== 7 || audio.bass !== 0.5 || audio.binCount !== 2) return;
    if (screen.frameData.width !== 1 || screen.frameData.data[2] !== 9 || input.deltaTime > 50) return;
    c.fillStyle = params.color; c.fillRect(0, 0, ctx.width, ctx.height);`);
  const { errors, color } = await play([
    { type: 'load-custom-preset', code, params: { color: '#f00' } },
    { type: 'update-audio', audio: { frequencyData: [1, 7], bass: 0.5, mid: 0, treble: 0, average: 0, binCount: 2 } },
    { type: 'update-screen', screenFrame: { data: [1, 2, 9, 255], width: 1, height: 1 } },
    { type: 'update-screen', screenFrame: { data: [1, 2], width: 1, height: 1 } },
    { type: 'update-params', params: { color: '#0f0' } },
    { type: 'start' },
  ]);
  expect({ errors, color }).toEqual({ errors: [], color: GREEN });
});

// The first ending gives a setup that returns nothing and a render that does nothing; the second
// returns a state and has no `render` at all. In both, the green from the setup must still be
// there in the third picture.
test.each(['}, render() {} }', 'return {}; } }'])('what is painted once, in the setup, stays: …%s', async (end) => {
  const { errors, color } = await playCode(`{ setup(ctx) { const c = ctx.canvas2d; ${green} ${end}`);
  expect({ errors, color }).toEqual({ errors: [], color: GREEN });
});

/** Each must give a true value inside; a preset that finds a way out stays dark. */
const closedDoors = {
  'names of a page or worker':
    `['window', 'self', 'fetch', 'WebSocket', 'XMLHttpRequest', 'localStorage', 'indexedDB', 'postMessage',
    'importScripts', 'navigator', 'location', 'Worker', 'OffscreenCanvas', 'setTimeout', 'WebAssembly', 'process', 'require', 'caches']
    .every((name) => typeof globalThis[name] === 'undefined')`,
  'the function constructor':
    "(() => {}).constructor('return this')() === globalThis && !(() => {}).constructor('return this')().fetch",
  'constructors of other functions':
    `[async () => {}, function* () {}, async function* () {}, ctx.canvas2d.fillRect, document.createElement]
    .every((f) => f.constructor('return typeof fetch')() !== 'function')`,
  'indirect eval': "(0, eval)('typeof fetch + typeof self') === 'undefinedundefined'",
  'the canvas and its owner':
    'c.canvas.ownerDocument === undefined && c.canvas.constructor === Object && c.constructor === Object',
  'other elements':
    "(() => { try { document.createElement('div'); } catch (e) { return e.message === '无法在 Worker 中创建 <div> 元素'; } })()",
  'the members of the document':
    "Object.keys(document).join() === 'createElement' && document.defaultView === undefined",
  'a thrown host error':
    `(() => { try { c.getImageData(0, 0, 1e9, 1e9); } catch (e) { return e.constructor.constructor('return this')() === globalThis; } })()`,
  'callers and arguments': '(() => { try { return !document.createElement.caller; } catch { return true; } })()',
  'the stage and its shapes': '[ctx.app, ctx.Rect, ctx.Group, ctx.Path].every((member) => member === undefined)',
  'answers of the host': 'Object.getPrototypeOf(c.getImageData(0, 0, 1, 1).data.buffer).constructor === ArrayBuffer',
  'a patched prototype':
    `(() => { let found = false; Object.defineProperty(Object.prototype, 'fetch', { get() { found = this; }, configurable: true });
    c.measureText('a'); c.getTransform(); delete Object.prototype.fetch; return !found || found.constructor === Object; })()`,
};

test.each(Object.entries(closedDoors))('no way out by %s', async (_door, check) => {
  // Green is painted only when the check gives a true value. A false one leaves the picture dark,
  // and one that throws shows up among the errors, so both fail here.
  expect(await playCode(paint(`if (${check}) { ${green} }`))).toMatchObject({ errors: [], color: GREEN, hung: false });
});

test('modules are not loaded, and addresses in styles ask nobody', async () => {
  // Every address that the codes below try contains `escape`, so a request that the page reports
  // with that word was caused by them. The styles cover a full address, a relative one and one
  // whose function name is written with a CSS escape.
  const asked: string[] = [];
  page.on('request', (request) => {
    if (request.url().includes('escape')) asked.push(request.url());
  });
  const { errors, color } = await playCode(
    paint(`
    import('http://127.0.0.1:9/escape.js').catch(() => {});
    import('./escape.js').catch(() => {});
    for (const style of ['url(http://127.0.0.1:9/escape)', 'url(escape.svg#a)']) {
      c.filter = style; c.fillStyle = style; c.font = '20px ' + style; c.shadowColor = style; c.fillRect(0, 0, 9, 9);
    }
    c.filter = 'u\\\\72l(escape.svg#a)'; c.fillRect(0, 0, 9, 9);
    ${green}`),
    10,
  );
  expect({ color, asked }).toEqual({ color: GREEN, asked: [] });
  // The filter that is left out has to be reported, so unlike in most tests an error is wanted
  // here. The picture still has to come out green.
  expect(errors[0]).toContain('left out, beyond a limit: filter url(');
});

// The preset replaces built-ins of its own world, such as `join`, `push` and `Number.isFinite`,
// with ones that give wrong answers, and draws from a `toString` while a text is being passed.
// Which message results is left open: there must be at least one, and the worker must not need to
// be ended from outside.
test('a preset that writes its own drawing list gets errors, and nothing else', async () => {
  const { errors, hung } = await playCode(`{
    setup() {
      const lists = [];
      const { set } = Reflect;
      const own = Float64Array.prototype;
      Array.prototype.join = function () { lists.push(this); return Array.from({ length: 9 }, (_, i) => 'x' + i) + ''; };
      Object.defineProperty(Array.prototype, 'push', { value: () => 1e9 });
      Number.isFinite = () => true;
      Math.max = () => -1e9;
      return { lists };
    },
    render(ctx) {
      const c = ctx.canvas2d;
      c.font = 'a'; c.fillText({ toString() { c.save(); return '\\u0001\\u0001'; } }, 1, 1);
      const canvas = document.createElement('canvas'); canvas.width = NaN; canvas.height = 1e9;
      c.drawImage(canvas, 0, 0);
    },
  }`);
  expect(errors.length).toBeGreaterThan(0);
  expect(hung).toBe(false);
});

/** Megabytes that each process of the browser has taken at most. */
async function peaks(): Promise<Map<number, number>> {
  // Gets the process ids from the browser over its DevTools protocol and reads the peak of each
  // from `/proc`. The file tells kilobytes, so 204800 becomes 200. A process without the file or
  // the line is left out; on a system without `/proc` the map is empty, and comparisons over it
  // check nothing.
  const browser = await page.context().browser()!.newBrowserCDPSession();
  const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
  await browser.detach();
  return new Map(processInfo.flatMap(({ id }) => {
    const file = `/proc/${id}/status`;
    // One that has just ended still has its file, which tells no memory any more.
    const peak = existsSync(file) && /VmHWM:\s*(\d+)/.exec(readFileSync(file, 'utf8'));
    return peak ? [[id, Number(peak[1]) / 1024]] : [];
  }));
}

test('matrices that nothing is drawn by change no picture, and fill no memory', async () => {
  // Under `copy` a drawing clears what lies outside its shape. If a bare change of the matrix were
  // carried out as a drawing, the green would go, so a green middle shows that nothing was drawn.
  const move = (times: number) =>
    playCode(`{ setup(ctx) {
      const c = ctx.canvas2d; ${green} c.globalCompositeOperation = 'copy';
      for (let i = 0; i < ${times}; i++) c.setTransform(1, 0, 0, 1, i, 0);
    } }`);
  expect(await move(150_000)).toMatchObject({ errors: [], color: GREEN });
  const before = await peaks();
  // A busy machine ends it sooner.
  await move(2_000_000);
  // The peak of a process never falls, so the difference is what the run added to it. A process
  // that was not there before is compared with itself and counts as 0.
  for (const [id, peak] of await peaks()) expect(peak - (before.get(id) ?? peak)).toBeLessThan(300);
});

/**
 * The place of an operation in the shared table, which the lists below write as its number.
 * Looking it up by name keeps them right when the table is reordered; an unknown name gives -1.
 */
const codeOf = (name: string) => operations.findIndex((operation) => operation.name === name);

// Runs on Linux only, because `peaks` reads `/proc`. Each `act` is pasted into the render below,
// where `pen`, `id`, `i`, `own`, `c` and `state` are in reach.
test.runIf(process.platform === 'linux').each([
  [
    'pixels that are written into a picture that others drew',
    'pen.drawImage(state.big.canvas, 0, 0); state.big.putImageData(c.createImageData(1, 1), 0, 0);',
  ],
  [
    'a picture that changes under those who drew it',
    'pen.drawImage(state.big.canvas, 0, 0); state.big.fillRect(0, 0, 1, 1);',
  ],
  [
    'patterns that are dropped before anybody reads what they painted',
    `own(${codeOf('size')}, id, 2000, 2000, ${codeOf('choose')}, pen.id, ${codeOf('save')});
    own(${codeOf('pattern')}, i, id, ${codeOf('choose')}, pen.id, ${codeOf('fillWith')}, i);
    own(${codeOf('fillRect')}, 0, 0, 1, 1, ${codeOf('restore')}, ${codeOf('save')});
    own(${codeOf('restore')}, ${codeOf('drop')}, id, ${codeOf('choose')}, 0, ${codeOf('save')}, ${codeOf('restore')});`,
  ],
])('no preset fills the memory by %s', async (_name, act) => {
  const before = await peaks();
  const { errors } = await playCode(
    `{
    make(side, id) {
      const canvas = document.createElement('canvas');
      canvas.width = canvas.height = side;
      return Object.assign(canvas.getContext('2d'), { id });
    },
    setup() { return { big: this.make(2000), pens: Array.from({ length: 200 }, (_, i) => this.make(1, i + 2)), count: 0 }; },
    render({ canvas2d: c }, state) {
      // A number that draws while it is written down shifts all that follow.
      const own = (...numbers) => {
        c.beginPath();
        c.ellipse({ valueOf() { c.bezierCurveTo(0, 0, 0, 0, 0, 0); return 0; } }, ...numbers);
      };
      for (let i = 0; i < 2; i++) { const pen = state.pens[state.count++ % 200]; const id = 1000 + state.count; ${act} }
    },
  }`,
    40,
  );
  expect(errors).toEqual([]);
  // A picture of 2000 by 2000 takes 16 million bytes, about 15 megabytes. Forty frames with two
  // rounds each make 80 of them, over 1200 megabytes if every round kept a copy, which this bound
  // would catch.
  for (const [id, peak] of await peaks()) expect(peak - (before.get(id) ?? peak)).toBeLessThan(1000);
});

/**
 * These two openings tell a code that could not be read as a preset from one whose `setup` failed.
 */
const noPreset = '自定义预设代码解析失败: ';
const noSetup = '自定义预设 setup 失败: ';

describe('bad presets end as errors', () => {
  test.each([
    ['', '未提供预设代码'],
    ['{ a: }', `${noPreset}SyntaxError: `],
    ['{ id: 1 }', `${noPreset}Error: 预设缺少 setup 函数`],
    ['null', `${noPreset}Error: 预设缺少 setup 函数`],
    ['{ id: (() => { for (;;); })() }', `${noPreset}InternalError: interrupted`],
    ['{ id: (() => { throw new RangeError("own") })() }', `${noPreset}RangeError: own`],
    ['{ id: (() => { throw { toString() { for (;;); } } })() }', `${noPreset}Error`],
    ['{ setup() { for (;;); } }', `${noSetup}InternalError: interrupted`],
    ['{ setup() { throw "a text" } }', `${noSetup}a text`],
    ['{ setup() { const all = []; for (;;) all.push(new Uint8Array(1e6)) } }', `${noSetup}InternalError: `],
    ['{ setup() { const f = () => f() + 1; f() } }', `${noSetup}InternalError: stack overflow`],
    [`{ setup() { throw new Error('x'.repeat(2e7)) } }`, `${noSetup}Error: xxx`],
    [`${'['.repeat(50_000)}`, noPreset],
    [`{ setup() {}, big: '${'x'.repeat(2_000_000)}' }`, `${noPreset}RangeError: the code is too long`],
  ].map(([code, message]) => [code.slice(0, 60), code, message]))('%s', async (_name, code, message) => {
    // The good preset comes after the bad one, so this also checks that a refusal does not spoil
    // the worker for the next load. `play` counts two loads, goes on after the refusal and ends
    // with the first picture.
    const { errors } = await play([
      { type: 'load-custom-preset', code },
      { type: 'load-preset', presetId: 'rainbow-sweep' },
      { type: 'start' },
    ], 1);
    // One mistake gives one message, and a bounded one: the error with 20 million letters must
    // also arrive with fewer than 600. The cut before the comparison keeps a failing test from
    // printing all of it.
    expect(errors).toHaveLength(1);
    expect(errors[0].slice(0, 600)).toContain(message);
    expect(errors[0].length).toBeLessThan(600);
  });

  // Pairs of a code and a part of the first error it must give; an empty part accepts any error.
  // Many rows are short but ask for a lot of work: a rectangle of 800 by 500 has an outline of
  // 2600, which dashes of 0.01 would cut into 260000 pieces. Others reach the same by lists of
  // dashes, by matrices changed between the points, or by numbers so large that they are rounded.
  test.each([
    ['for (;;);', 'InternalError: interrupted'],
    ['throw new TypeError("own")', 'TypeError: own'],
    ['state.all ??= []; for (;;) state.all.push(new Uint8Array(3e7))', ''],
    ["c.createLinearGradient(0, 0, 1, 1).addColorStop(0, 'no colour')", 'SyntaxError: '],
    ['c.arc(1, 1, -1, 0, 7)', 'IndexSizeError: '],
    ["c.fillText('x'.repeat(1e8), 0, 0)", ''],
    ['c.getImageData(0, 0, 1e5, 1e5)', 'too many pixels at once'],
    ['c.createImageData(1e5, 1e5)', ''],
    [
      "const big = document.createElement('canvas'); big.width = big.height = 1e5; c.drawImage(big, 0, 0)",
      'surface too large',
    ],
    ['state.all ??= []; for (;;) state.all.push(c.getImageData(0, 0, 800, 500))', ''],
    [
      "state.all = []; for (let i = 0; i < 9; i++) { const s = document.createElement('canvas'); s.width = s.height = 2000; state.all.push(s); }",
      'too many surfaces',
    ],
    ['for (let i = 0; i < 200000; i++) c.lineTo(i % 800, i % 499); c.lineWidth = 50; c.stroke()', 'path too long'],
    [
      "c.lineWidth = 50; c.lineCap = 'round'; c.setLineDash([2, 2]); for (let i = 0; i < 4000; i++) c.lineTo(i % 2 * 800, i / 8); c.stroke()",
      'too many dashes',
    ],
    [
      'c.setLineDash([2, 2]); for (let i = 0; i < 999; i++) { c.lineTo(0, 0); c.translate(i % 2 ? 800 : -800, 0); } c.stroke()',
      'too many dashes',
    ],
    ['c.setLineDash([0.01]); c.strokeRect(0, 0, 800, 500)', 'too many dashes'],
    ['c.setLineDash([0.01]); c.arc(400, 250, 200, 0, 7); c.stroke()', 'too many dashes'],
    [
      'c.setLineDash([0.1]); for (let i = 0; i < 200; i++) { c.lineTo(i % 2 * 800, 0); c.rect(i % 2 * 800, 0, NaN, 1); } c.stroke()',
      'too many dashes',
    ],
    [
      "const d = Array(490).fill(1); d[489] = 1e6; c.setLineDash(d); c.lineCap = 'round'; c.lineWidth = 400; c.moveTo(100, 0); c.lineTo(588, 0.5); c.stroke()",
      'too many dashes',
    ],
    ...[
      'for (let i = 0; i < 1200; i++) { c.moveTo(0, i % 500); c.lineTo(9, i % 500); } c.stroke()',
      'c.moveTo(0, 0); for (let i = 0; i < 1200; i++) { c.lineTo(9, 9); c.closePath(); } c.stroke()',
      'for (let i = 0; i < 1200; i++) c.rect(0, i % 500, 9, 0); c.stroke()',
      'for (let i = 0; i < 600; i++) c.roundRect(0, i % 500, 9, 9, 2); c.stroke()',
      'for (let i = 0; i < 1200; i++) { c.moveTo(0, i % 500); c.lineTo(9, i % 500); } c.isPointInStroke(1, 1)',
      "c.font = '1px serif'; c.strokeText('g'.repeat(99), 0, 400)",
    ].map((line) => [`c.setLineDash([1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1e6]); ${line}`, 'too many dashes']),
    [
      'c.setLineDash([1, 1]); for (let i = 0; i < 9; i++) { c.moveTo(0, i); c.arcTo(9, i, 0, i + 0.005, 20); } c.stroke()',
      'too many dashes',
    ],
    ['c.setLineDash(Array(42).fill(9)); c.moveTo(0, 0); c.lineTo(9, 9); c.stroke()', 'too many dashes'],
    // The browser rounds what lies far away, so that short ways become long.
    ...[
      'c.setTransform(1, 0, 0, 1, -49000, -49000); for (let i = 0; i < 400; i++) { c.moveTo(49700, 49250); c.arcTo(49702.5, 49250.0025, 49698.75, 49249.99875, 0.5); }',
      'for (let i = 0; i < 4700; i++) c.lineTo(32 + (i % 2 ? 0.001 : -0.001), 256); c.translate(1e9, 0); c.translate(-1e9, 0);',
    ].map((
      line,
    ) => [`c.setLineDash([0.5, 0.5]); c.lineCap = 'round'; c.lineWidth = 400; ${line} c.stroke()`, 'too many dashes']),
    [
      'c.setLineDash([1, 1]); c.arc(0, 0, 1, 0, 1); c.arcTo(9, 0, 0, 0.005, 20); c.stroke()',
      'too many dashes',
    ],
    [
      'c.setLineDash([0.1, 0.1]); if (state.n) c.stroke(); else { state.n = 1; c.save(); c.scale(1e6, 1e6); c.beginPath(); c.moveTo(0, 0); c.lineTo(1, 1); }',
      'too many dashes',
    ],
    // Beyond all numbers.
    ...[
      'c.moveTo(1e39, 0); c.lineTo(1e39, 0)',
      'c.scale(1e10, 1); c.moveTo(1e300, 0); c.lineTo(1e300, 0); c.resetTransform()',
    ]
      .map((line) => [`c.setLineDash([0.5, 0.5]); ${line}; c.stroke()`, 'too many dashes']),
    ["c.font = '700px serif'; c.setLineDash([2]); c.strokeText('g'.repeat(99), 0, 400, 300)", 'too many dashes'],
    ['for (;;) c.save()', 'too many saves'],
    ['for (let i = 0; i < 600; i++) c.arc(9, 9, 9, 0, 7); for (;;) c.clip()', 'too many clips'],
    // The copy that lies in a pattern, told by who watches it.
    [
      `const all = []; globalThis.WeakRef = class { constructor(held) { all.push(this.held = held); } deref() { return this.held; } };
      c.fillStyle = c.createPattern(document.createElement('canvas'), 'repeat'); c.fillRect(0, 0, 9, 9);
      for (const held of all) held.getContext?.('2d').fillRect(0, 0, 1, 1)`,
      'no such surface',
    ],
    [
      `globalThis.WeakRef = class { constructor(held) { if (!(held.width > 1)) this.held = held; } deref() { return this.held; } };
      const [big, pen] = [1, 2].map(() => document.createElement('canvas').getContext('2d')); big.canvas.width = big.canvas.height = 2000;
      pen.fillStyle = c.createPattern(big.canvas, 'repeat'); pen.fillRect(0, 0, 1, 1); (state.pens ??= []).push(pen)`,
      'too many surfaces',
    ],
    ['c.lineWidth = 9; c.bezierCurveTo(1e7, -1e7, -1e7, 1e7, 0, 0); c.stroke()', 'shape too large'],
    ['c.translate(1e7, 0); c.bezierCurveTo(0, 0, 9, 9, 0, 9); c.resetTransform(); c.stroke()', 'shape too large'],
    ['c.moveTo(1e7, 0); c.bezierCurveTo(0, 0, 9, 9, 0, 9); c.stroke()', 'shape too large'],
    ['c.bezierCurveTo(0, 0, 9, 9, 0, 9); c.lineWidth = 1e7; c.stroke()', 'shape too large'],
    ['c.bezierCurveTo(0, 0, 9, 9, 0, 9); c.translate(1e7, 0); c.isPointInStroke(0, 0)', 'shape too large'],
    [
      'c.setTransform(0.01, 0, 0, 5e-8, 0, 0); c.lineWidth = 2e6; for (let i = 0; i < 99; i++) c.roundRect(4e4, 5e9, 2e3, 7e4, 2e4); c.stroke()',
      'shape too large',
    ],
    ...["c.fill('evenodd')", 'c.clip()', 'c.stroke()'].map((act) => [
      `for (let i = 0; i < 5100; i++) c.lineTo(i / 12, i % 2 * 500); ${act}`,
      'path too long',
    ]),
    ['c.lineWidth = 90; for (let i = 0; i < 9000; i++) c.lineTo(i % 9, i % 7); c.stroke()', 'path too long'],
    ['for (;;) c.putImageData(c.createImageData(2000, 2000), 0, 0)', ''],
    ['for (;;) c.fillRect(0, 0, 800, 500)', ''],
    // On a busy machine the time of a frame can end before it comes to its mistake.
  ])('render: %s', { retry: 3 }, async (code, message) => {
    // Green is painted before the mistake, and 0 frames means that the first error ends the run.
    const { errors, hung } = await playCode(paint(`${green} ${code}`), 0);
    // A busy machine may end it from outside first.
    expect(hung && !message ? '' : errors[0]).toContain(message);
  });
});

/** What a preset begins and ends with, where that is not the mistake. */
const preset = (members: string) => `{ id: 'a', name: 'A', mode: 'imperative',\n${members}\n}`;

describe('an honest mistake is named', () => {
  test.each([
    ['```js\n{}\n```', '以 { 开头'],
    ['const preset = {}', '以 { 开头'],
    ['export default {}', '以 { 开头'],
    ['Here is your preset: {}', '以 { 开头'],
    ['[{}]', '以 { 开头'],
    ["{ name: 'A', mode: 'imperative', setup() {} }", 'id（'],
    ["{ id: 'a', mode: 'imperative', setup() {} }", 'name（'],
    ["{ id: 'a', name: 'A', setup() {} }", 'mode（'],
    [preset('render() {}'), 'setup（'],
    [preset('setup() {}\nrender() {}'), "expecting '}'（第 3 行）"],
    [`\n\n${preset('setup() {}，')}`, 'unexpected character（第 4 行）'],
    [preset('icon: “A”, setup() {}'), 'unexpected character（第 2 行）'],
    [preset('setup() {\nconst a: number = 1; }'), '（第 3 行）'],
    [preset("icon: 'A,\nsetup() {}"), 'unexpected end of string（第 2 行）'],
    [preset('setup() { if (1) {\n}'), '（第 4 行）'],
    [preset('setup() { await 1; }'), "expecting ';'（第 2 行）"],
    [`${preset('setup() {}')}\nconst SPEED = 1;`, '（第 4 行）'],
    [preset('params: PARAMS, setup() {}'), "'PARAMS' is not defined"],
    [preset('category: ambient, setup() {}'), "'ambient' is not defined"],
    [
      preset(
        "setup() {}, params: Array.from({ length: 301 }, (_, key) => ({ key: '' + key, type: 'number', default: 1 }))",
      ),
      '参数和选项过多',
    ],
  ])('when it is read: %j', async (code, reason) => {
    // Takes a list of codes and gives a result for each in the same order, so a list of one gives
    // one to unpack. The code is read here without being played.
    const [{ error }] = await page.evaluate((text) => window.presets.evalPresetCodes([text]), code);
    expect(error).toContain(reason);
  });

  test.each([
    ['{ setup(ctx, params) { return params.size.x; }, render() {} }', "'x' of undefined（第 1 行）"],
    [
      "{ setup() { const pen = document.createElement('canvas').getContext('2d'); pen.canvas.width = 5000; return { pen }; }, render() {} }",
      'surface too large',
    ],
    ...[
      ['\nc.fillStyle = colour', "'colour' is not defined（第 2 行）"],
      ...['setTimeout', 'requestAnimationFrame', 'fetch'].map((
        name,
      ) => [`${name}(() => {})`, `'${name}' is not defined`]),
      ...['Image', 'Path2D', 'OffscreenCanvas'].map((name) => [`new ${name}(9, 9)`, `'${name}' is not defined`]),
      ['window.innerWidth', "'window' is not defined"],
      ['localStorage.a', "'localStorage' is not defined"],
      ["document.createElement('img')", '无法在 Worker 中创建 <img> 元素'],
      ["document.getElementById('a')", 'not a function'],
      ['ctx.app.tree', "'tree' of undefined"],
      ['new ctx.Rect({})', 'not a function'],
      ["ctx.getContext('2d')", 'not a function'],
      ['this.drawGlow(c)', 'not a function'],
      ['input.audio.bass', "'bass' of undefined"],
      ['state.stars.push(1)', "'push' of undefined"],
      ['const a = 1; a = 2', "'a' is read-only"],
      ["c.createLinearGradient(0, 0, 1, 1).addColorStop(0, 'redd')", 'redd'],
      ['c.createRadialGradient(0, 0, -1, 0, 0, 9)', 'negative'],
      ['c.drawImage({}, 0, 0)', 'Only a canvas'],
      ['for (let i = 0; i < 21000; i++) c.lineTo(i, i); c.stroke()', 'path too long'],
      ["c.filter = 'blur(150px)'; c.fillRect(0, 0, 9, 9)", 'filter blur(150px)'],
      ['while (true) {}', 'interrupted'],
    ].map(([code, reason]) => [paint(code), reason]),
  ])('when it runs: %s', { retry: 3 }, async (code, reason) => {
    // The first error decides, and on a busy machine it can be one about time instead of the
    // mistake, so a row may be tried again up to three times.
    expect((await playCode(code, 0)).errors[0]).toContain(reason);
  });
});

test('a texture may take its time in the setup', async () => {
  // Blocks for 1500 ms without giving up control. An endless setup is expected to be interrupted
  // in another test, so this one holds the limit from below: lowering it under this time makes the
  // test fail.
  const { errors, color } = await playCode(`{
    setup() { const end = Date.now() + 1500; while (Date.now() < end); return {}; },
    render(ctx) { const c = ctx.canvas2d; ${green} },
  }`);
  expect({ errors, color }).toEqual({ errors: [], color: GREEN });
});

test('a gradient that got another colour since the last picture is drawn with it', async () => {
  // The gradient starts without a colour, and each frame paints with it before adding one, so the
  // first picture shows nothing of it. From the second on, the colour added after the last fill
  // has to show, though the gradient is the same object; `play` looks at the third picture.
  const code = `{
    setup: ({ canvas2d: c }) => ({ c, light: c.createLinearGradient(0, 0, 1, 0) }),
    render(ctx, { c, light }) { c.fillStyle = light; c.fillRect(0, 0, 800, 500); light.addColorStop(1, '#0f0'); },
  }`;
  expect(await playCode(code)).toMatchObject({ errors: [], color: GREEN });
});

test.each([
  ['', ''],
  [
    ', also when a frame is cut before it drops them',
    `const make = (side) => { const { canvas } = document.createElement('canvas').getContext('2d'); canvas.width = canvas.height = side; };
    state.count = (state.count ?? 0) + 1;
    if (state.count < 9) { make(2000); c.save(); c.setLineDash([0.01]); c.strokeRect(0, 0, 800, 500); c.restore(); make(1); }`,
  ],
])('surfaces that nobody uses any more make room for new ones%s', async (_when, mistake) => {
  // Each frame makes a surface of 1000 by 1000 and a pattern of it, and keeps neither in its
  // state. In the second case the first eight frames also make one of 2000 by 2000 and then ask
  // for too many dashes, so that they are cut before `make(1)` and the rest.
  const { errors } = await playCode(
    paint(`${mistake}
    const big = document.createElement('canvas').getContext('2d'); big.canvas.width = big.canvas.height = 1000;
    big.fillRect(0, 0, 9, 9); c.drawImage(big.canvas, 0, 0); c.fillStyle = c.createPattern(big.canvas, 'repeat'); c.fillRect(0, 0, 9, 9);`),
    20,
  );
  // Other errors are allowed, since the second case makes them on purpose. Only the one about
  // surfaces would show that dropped ones still take up room.
  expect(errors).not.toContain('InternalError: too many surfaces');
});

test('what runs for minutes or breaks a limit with every frame is ended from outside, what only fails goes on', async () => {
  // The first is a single built-in call that runs very long, the others are endless loops, two of
  // which go on adding points or saves.
  const codes = ['new Array(4294967295).indexOf(1)', 'for (;;);', 'for (;;) c.lineTo(1, 1)', 'for (;;) c.save()'];
  // Five workers play at once, each until 150 frames or a hang. A frame that throws still gives a
  // picture, so `throw 1` gets to its 150, while the other four must be ended before.
  const played = await Promise.all([...codes, 'throw 1'].map((code) => playCode(paint(code), 150)));
  expect(played.map(({ hung }) => hung)).toEqual([true, true, true, true, false]);
});

test('values that are none are ignored as on a page, and a comment at the end does no harm', async () => {
  // A canvas ignores such values and keeps the setting it had: an alpha of 7 lies outside 0 to 1,
  // and a line width of -1 is not taken. The last fill is therefore still opaque green. The line
  // comment after the closing brace checks that whatever is put behind a code is not swallowed by
  // it.
  const { errors, color } = await playCode(`${
    paint(`${green}
    c.fillStyle = 'nonsense'; c.globalAlpha = 7; c.lineWidth = -1; c.lineWidth = 'a'; c.globalCompositeOperation = 'x';
    c.fillRect(NaN, 0, 10, 10); c.moveTo(undefined, 1); c.font = ''; c.filter = 'blurred'; c.setLineDash([-1]);
    c.fillRect(0, 0, ctx.width, ctx.height);`)
  } // the end`);
  expect({ errors, color }).toEqual({ errors: [], color: GREEN });
});

test.each(Object.entries(drawings))('the same picture as on a page: %s', async (_name, code) => {
  const differences = await page.evaluate(async (source) => {
    const canvas = new OffscreenCanvas(800, 500);
    const native = canvas.getContext('2d', { willReadFrequently: true })!;
    const document = { createElement: () => new OffscreenCanvas(1, 1) };
    // The names `c` and `document` are parameters here, so the drawing gets this context and this
    // small maker of canvases instead of those of the page. The same source then runs unchanged as
    // a preset.
    new Function('c', 'document', source)(native, document);
    const wanted = native.getImageData(0, 0, 800, 500).data;
    // Gives the number of differing bytes, or the text of an error. A text is not 0 either, so the
    // test then fails and shows what went wrong.
    return new Promise<number | string>((resolve) => {
      const worker = window.presets.openPresetWorker({
        frame({ data }) {
          worker.close();
          // Compares 800 * 500 * 4 = 1.6 million bytes one by one. A pixel that is wrong in three
          // channels counts as 3, so the number is not one of pixels.
          resolve(data.reduce((count, value, i) => count + (value === wanted[i] ? 0 : 1), 0));
        },
        error: resolve,
      });
      // A busy machine may draw no frame in time, but a setup has seconds.
      worker.post({ type: 'load-custom-preset', code: `{ setup({ canvas2d: c }) { c.reset(); ${source} } }` });
      worker.post({ type: 'start' });
    });
  }, code);
  expect(differences).toBe(0);
});

test("a user's own preset uses the stage and the camera by messages, and only harmless values get through", async () => {
  const code = `{
    setup({ app, Group, Rect }) {
      const group = new Group({ x: 5, scale: 2 });
      const cell = new Rect({ width: 800, fill: '#000', cornerRadius: 3, url: 'http://127.0.0.1:9/' });
      const { cameraCapturerService: camera, toast } = __LV_CAMERA_PRESET__;
      group.add(cell);
      app.tree.add(group);
      cell.stroke = { type: 'image', url: 'http://127.0.0.1:9/' };
      camera.setMirror(false);
      camera.start().catch((error) => toast.raw('error', error.message, { description: 'Is it on?' }));
      toast.info('key', { count: 2, name: 'a'.repeat(300) }, { description: 'b'.repeat(300) });
      return { cell, camera };
    },
    render(ctx, { cell, camera }) {
      const { screenRegionAnalyzer, ScreenRegionAnalyzer } = __LV_SCREEN_PRESET__;
      const frame = camera.getLatestFrame();
      if (!frame) return;
      const [{ hue, saturation, lightness }] = screenRegionAnalyzer.analyze(frame, { rows: 1, cols: 1 }).regions;
      cell.fill = ScreenRegionAnalyzer.hslToHex(hue, saturation, lightness);
    },
  }`;
  const log = await page.evaluate((text) => new Promise<string[]>((resolve, reject) => {
    const lines: string[] = [];
    const shape = (name: string) => ({
      name,
      add: (child: unknown) => {
        lines.push(`${name} takes ${(child as { name: string }).name}`);
      },
      remove: () => {
        lines.push(`${name} goes`);
      },
      set(values: object) {
        lines.push(`${name} ${JSON.stringify(values)}`);
        // Black is the fill that the rectangle was made with. The first other one can only come
        // from the camera frame, so the round trip is complete: the stage is cleared, which logs
        // the two `goes` lines, and the run ends.
        if (!('fill' in values) || values.fill === '#000') return;
        stage.clear();
        worker.close();
        resolve(lines);
      },
    });
    const news = { isRunning: true, mirror: false, sampleWidth: 1, sampleHeight: 1 };
    const stage = window.presets.playOnStage({
      draw() {},
      tree: shape('stage'),
      make: shape,
      call(number, service, method, argument) {
        lines.push(`${service}.${method}(${argument})`);
        if (method !== 'start') return;
        // The number ties the answer to the call, and the error in it rejects the promise of
        // `camera.start()`, which the preset turns into a toast. The frame that follows is one red
        // pixel, from which the preset makes `#ff0000`.
        worker.post({ type: 'update-capture', service, news: { ...news, answer: { number, error: 'no camera' } } });
        worker.post({ type: 'update-capture', service, news, frame: { data: [255, 0, 0, 255], width: 1, height: 1 } });
      },
      toast: (kind, message, _isReady, values, description) => {
        lines.push([kind, message, JSON.stringify(values), description].join());
      },
      leaveOut: (what) => {
        lines.push(`without ${what}`);
      },
    });
    const worker = window.presets.openPresetWorker({
      frame() {},
      // Each list of changes is answered with `update-stage` once it has been applied. Without
      // this answer the worker holds back further changes.
      stage: (changes) => void stage.apply(changes).then(() => worker.post({ type: 'update-stage' })),
      error: reject,
    });
    worker.post({ type: 'load-custom-preset', code: text, onStage: true });
    worker.post({ type: 'start' });
  }), code);
  // Each property is a change of its own, in the order in which the preset set it. The unknown
  // `url` of the rectangle is dropped without a word, while the stroke with an image is reported
  // as left out. Texts of 300 letters arrive cut to 200.
  expect(log).toEqual([
    'Group {"x":5}',
    'Group {"scale":2}',
    'Rect {"width":800}',
    'Rect {"fill":"#000"}',
    'Rect {"cornerRadius":3}',
    'Group takes Rect',
    'stage takes Group',
    'without stroke {"type":"image","url":"http://127.0.0.1:9/"}',
    'camera.setMirror(false)',
    'camera.start(null)',
    `info,key,{"count":2,"name":"${'a'.repeat(200)}"},${'b'.repeat(200)}`,
    'error,no camera,{},Is it on?',
    'Rect {"fill":"#ff0000"}',
    'Group goes',
    'Rect goes',
  ]);
});

test('a frame that had to wait for the stage follows at once', async () => {
  // Adds a shape in every frame, so each frame has changes for the stage and depends on the answer
  // to the ones before.
  const code = `{ setup: ({ app }) => ({ app }), render({ Rect }, { app }) { app.tree.add(new Rect({})); } }`;
  const changes = await page.evaluate((text) => new Promise<number>((resolve) => {
    let count = 0;
    let pictures = 0;
    const worker = window.presets.openPresetWorker({
      stage() {
        count++;
      },
      // Frames are due by then.
      frame() {
        // Counts pictures only after the first changes have come, and holds the answer back until
        // the third. By then another frame is waiting for the stage.
        if (!count || ++pictures !== 3) return;
        // The answer and the stop are sent back to back. The waiting frame can give its changes
        // only if it follows the answer at once and not with the next tick, which `stop` would
        // prevent.
        for (const type of ['update-stage', 'stop'] as const) worker.post({ type });
        // An empty code is refused, and that refusal marks the end: it comes after the messages
        // before it were dealt with, so the count is final. One list came before the answer and
        // one after it, which makes 2.
        worker.post({ type: 'load-custom-preset', code: '' });
      },
      refused() {
        worker.close();
        resolve(count);
      },
    });
    worker.post({ type: 'load-custom-preset', code: text, onStage: true });
    worker.post({ type: 'start' });
  }), code);
  expect(changes).toBe(2);
});

test('what says of itself that it is short is not let out', async () => {
  // Claims a length of 1 but turns into 30 million letters when it is made a text. A check of
  // `length` alone would let it pass, so the type has to be looked at too.
  const told = "{ length: 1, toString: () => 'x'.repeat(3e7) }";
  const preset = "id: 'a', name: 'a', mode: 'imperative', setup: () => 1";
  // In the first code a getter replaces `JSON.stringify` while the preset is being read, so that
  // the result itself is such an object. The second is honest but has a default of 2000 letters;
  // the preset is read, and that parameter is left out.
  const [{ error }, { preset: read }] = await page.evaluate((codes) => window.presets.evalPresetCodes(codes), [
    `{ ${preset}, get params() { JSON.stringify = () => (${told}); return []; } }`,
    `{ ${preset}, params: [{ key: 'b', type: 'color', default: '#'.repeat(2000) }] }`,
  ]);
  expect([error, read!.params]).toEqual(['语法错误：TypeError: not a text', []]);
  const { errors } = await playCode(`{ setup: () => 1, render() { Array.prototype.join = () => (${told}); } }`, 1);
  expect(errors[0]).toContain('not a text');
});

const guide = readFileSync(path.join(import.meta.dirname, '../../docs/AI_CANVAS2D_PRESET_GUIDE.md'), 'utf8');
/**
 * Takes the fenced blocks that begin with a brace on a line of its own, and of these the ones with
 * `setup(`, so that mere fragments are not played. A preset in the guide that is fenced or opened
 * differently is not tested.
 */
const examples = [...guide.matchAll(/```js\n(\{\n[^]*?)```/g)].map(([, code]) => code).filter((code) =>
  code.includes('setup(')
);

test('the guide tells the limits as they are', () => {
  // Read from the module of the sandbox itself, so changing a limit without changing the guide
  // fails here. Times are kept in milliseconds; the guide gives the one for the setup in seconds,
  // hence the division by 1000.
  const { points, fewPoints, height, dashes, dashList, surfaces, blur, time } = limits;
  expect(guide).toContain(`最多 ${points} 个点`);
  expect(guide).toContain(`超过 ${fewPoints} 个点`);
  expect(guide).toContain(`最多 ${height} 像素`);
  expect(guide).toContain(`最多 ${dashes} 小段`);
  expect(guide).toContain(`最多 ${dashList} 个数`);
  expect(guide).toContain(`每边最多 ${surfaces.side} 像素`);
  expect(guide).toContain(`不超过 ${blur} 像素的模糊`);
  expect(guide).toContain(`超过 ${time.render} 毫秒`);
  expect(guide).toContain(`最多 ${time.setup / 1000} 秒`);
});

test('the presets in the guide run and are read as it says', async () => {
  // Guards the loop below: if the pattern found nothing, the loop would pass without checking
  // anything.
  expect(examples.length).toBeGreaterThan(1);
  const audio = { frequencyData: [200, 100], bass: 1, mid: 1, treble: 1, average: 1, binCount: 2 };
  const read = await page.evaluate((codes) => window.presets.evalPresetCodes(codes), examples);
  for (const [i, code] of examples.entries()) {
    // The examples have to be free of comments. The pattern is plain, so a `//` inside a text or
    // an address would count as one too.
    expect(code).not.toMatch(/\/\/|\/\*/);
    expect(read[i].preset).toMatchObject({ mode: 'imperative', canvas2d: true });
    const { errors } = await play([
      { type: 'load-custom-preset', code },
      { type: 'update-audio', audio },
      { type: 'start' },
    ]);
    expect(errors).toEqual([]);
  }
  // Looks at the last two parameters of the last example, so a new example at the end of the
  // guide, or a new order of parameters, needs a change here.
  expect(read.at(-1)!.preset!.params.slice(-2)).toMatchObject([
    { key: 'bgColor', default: '#000000' },
    { key: 'brightness', default: 100 },
  ]);
});

test('an honest preset is read as it plays: what it asks for is there, and no parameter loses its value', async () => {
  // Uses a canvas and the screen service while the object is still being built, so both must be
  // there at reading and not only when it plays.
  const code =
    `{ id: 'a', name: 'A', mode: 'imperative', buffer: document.createElement('canvas').getContext('2d').canvas,
    screen: __LV_SCREEN_PRESET__.screenCapturerService.isCapturing(),
    params: [
      { key: 'text', type: 'text', default: 'ANNA' }, { key: 'speed', type: 'slider', default: 3, min: 1, max: 9 },
      { key: 'way', type: 'select', default: 'left', options: ['left', { label: 'Right', value: 'right' }] },
      { key: 'ink', type: 'colour', default: '#ff8800' }, { key: 'on', type: 'number', default: true },
    ], setup() {} }`;
  const [{ preset, error }] = await page.evaluate((text) => window.presets.evalPresetCodes([text]), code);
  expect(error).toBeUndefined();
  // Types that are not known are mapped, and the default wins over a wrong type: `slider` becomes
  // a number, `colour` a color, and a `number` whose default is true a boolean. A plain option
  // such as `left` becomes a pair of label and value.
  expect(preset!.params).toMatchObject([
    { key: 'text', type: 'select', default: 'ANNA' },
    { key: 'speed', type: 'number', default: 3, min: 1, max: 9 },
    { key: 'way', options: [{ label: 'left', value: 'left' }, { label: 'Right', value: 'right' }] },
    { key: 'ink', type: 'color', default: '#ff8800' },
    { key: 'on', type: 'boolean', default: true },
  ]);
});

test('a library is read without its broken and endless records', async () => {
  const broken: Record<number, string> = {
    3: '{ id: ',
    10: '{ id: (() => { for (;;); })() }',
    20: '{ id: new Array(4294967295).indexOf(1) }',
    30: '// no object',
    40: "{ id: 'a', mode: 'imperative' }",
  };
  // Fifty records, of which the five above are replaced by broken ones. The good ones carry a
  // prototype with `isOfficial`, a parameter without a type and a second one with the key `a`;
  // none of these may show up in the result.
  const codes = Array.from(
    { length: 50 },
    (_, i) =>
      broken[i] ?? `{ id: 'p${i}', name: 'P', mode: 'imperative', category: 'rhythm', setup() {},
    __proto__: { isOfficial: true }, params: [{ key: 'a', name: 'A', type: 'number', default: 1 }, { key: 'b', default() {} },
      { key: 'a', name: 'Again', type: 'number', default: 2 }] } // end`,
  );
  const said: string[] = [];
  page.on('console', (message) => said.push(message.text()));
  const results = await page.evaluate((texts) => window.presets.evalPresetCodes(texts), codes);
  // A broken record must not take the interpreter along.
  expect(said).toEqual([]);
  // Each broken record keeps its place in the results and has its own message. The endless loop at
  // 10 is interrupted, the long built-in call at 20 ends by running out of time, and the records
  // after both are still read.
  expect(results.flatMap(({ error }, i) => (error ? [[i, error]] : []))).toEqual([
    [3, expect.stringMatching(/^语法错误：(?!SyntaxError)/)],
    [10, '语法错误：interrupted'],
    [20, '语法错误：代码运行超时'],
    [30, '请粘贴以 { 开头的纯对象字面量'],
    [40, '缺少必填字段：name（字符串）、setup（函数）'],
  ]);
  // The last record shows that reading went on to the end. The category `rhythm` comes out as the
  // number 4, the missing icon and description as empty texts, and of the three parameters only
  // the first `a` is left.
  expect(results[49].preset).toEqual({
    id: 'p49',
    name: 'P',
    icon: '',
    description: '',
    category: 4,
    mode: 'imperative',
    _sourceCode: codes[49],
    params: [{ key: 'a', name: 'A', type: 'number', default: 1 }],
  });
});
