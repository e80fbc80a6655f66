/*
 * Checks the drawing of shapes, the arithmetic of keyframes and key colours, and the light engine
 * from a loaded scene to the bytes it sends. Shapes go onto a surface of 60 × 60 and are judged by
 * the alpha of single pixels. The engine plays against a made-up keyboard that records the colours
 * of its packets, under a faked interval and clock, so that ticks fall at 90, 180 and 270 ms.
 * Pictures are really fetched, in one case from a server that the test starts itself.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { LightScene, SceneShape, ShapeProperties } from '@shared/lightScene';
import { interpolateColor, interpolateProperties, resolveKeyframeAt } from '@shared/keyframes';
import { LightEngine } from './LightEngine';
import { loadPicture } from './pictures';
import { sampleKeyColors } from './sampleKeyColors';
import { SceneRenderer } from './SceneRenderer';

beforeEach(() => {
  // The clock is faked along with the interval, so that the engine measures 90 ms from tick to
  // tick. What is not listed, such as setTimeout, stays real.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'performance'] });
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const shape = (type: string, properties: ShapeProperties, zIndex = 0): SceneShape => ({
  id: type,
  type,
  properties,
  zIndex,
});
const red = '#ff0000';
const square = { x: 10, y: 10, width: 40, height: 40, fill: red };

/** Whether each point of a drawing of 60 × 60 is lit. */
function litAt(shapes: SceneShape[], ...points: [x: number, y: number][]): boolean[] {
  const renderer = new SceneRenderer(60, 60);
  renderer.renderShapes(shapes);
  const { data } = renderer.getImageData();
  // Four bytes a pixel with alpha last: the point 30, 30 is read at 4 * (60 * 30 + 30) + 3 = 7323.
  // Half transparent edges count as lit from 128 on.
  return points.map(([x, y]) => data[4 * (60 * y + x) + 3]! > 127);
}

// Each row lists points that must be lit, then points that must stay dark. Angles run clockwise
// from the right, since y grows downwards, so 0 to 180 degrees is the lower half of the ellipse.
// The bar of 40 × 4 around 30, 30 spans y 10 to 50 after its quarter turn. The line takes no
// notice of its x of 99, and at y 30.5 with a width of 1 it fills pixel row 30 exactly.
test.each<[string, string, ShapeProperties, [number, number][], [number, number][]]>([
  ['a rectangle', 'rect', square, [[11, 11], [48, 48]], [[9, 30], [51, 30]]],
  ['rounded corners', 'rect', { ...square, cornerRadius: 20 }, [[30, 11]], [[11, 11]]],
  ['a quarter turn about the centre', 'rect', { ...square, height: 4, y: 28, rotation: 90 }, [[30, 12]], [[12, 30]]],
  [
    'half an ellipse, closed by its diameter',
    'ellipse',
    { ...square, startAngle: 0, endAngle: 180 },
    [[30, 45]],
    [[30, 15]],
  ],
  ['a triangle that points up', 'polygon', { ...square, sides: 3 }, [[30, 13], [20, 38]], [[15, 15], [30, 46]]],
  ['a star with its gaps', 'star', { ...square, corners: 4 }, [[30, 12], [30, 30]], [[18, 18]]],
  [
    'a line of the default width, where its points say',
    'line',
    { x: 99, points: [5, 30.5, 55, 30.5], stroke: red },
    [[
      30,
      30,
    ]],
    [[30, 33]],
  ],
  ['a line of one point', 'line', { points: [5, 5], stroke: red }, [], [[5, 5]]],
  ['path data', 'path', { path: 'M0 0H20V20H0Z', fill: red }, [[10, 10]], [[25, 10]]],
  ['a picture that was never loaded', 'image', { ...square, url: 'file:///etc/hostname' }, [], [[30, 30]]],
  ['a kind that nobody knows', 'cloud', square, [], [[30, 30]]],
])('draws %s', (_name, type, properties, lit, dark) => {
  expect(litAt([shape(type, properties)], ...lit, ...dark)).toEqual([...lit.map(() => true), ...dark.map(() => false)]);
});

test('properties at a moment: eased between keyframes, held before and after them', () => {
  const keyframes = [
    { time: 0, properties: { x: 0, fill: '#000000', strokeCap: 'butt', opacity: 1 } },
    { time: 1000, properties: { x: 100, fill: '#ffffff', strokeCap: 'round', y: 7 } },
  ];
  const at = (time: number) => resolveKeyframeAt<ShapeProperties>(keyframes, time);
  // Halfway, a value that cannot be blended already comes from the later keyframe. `opacity` stays
  // because the earlier one has it, while `y`, known only to the later one, is absent.
  expect([at(-10), at(500), at(1200)]).toEqual([
    keyframes[0]!.properties,
    { x: 50, fill: '#808080', strokeCap: 'round', opacity: 1 },
    keyframes[1]!.properties,
  ]);
  // Steady motion would give 25 here; the easing gives 4 * 0.25³ = 0.0625 of the way to 100.
  expect(at(250)?.x).toBe(6.25);
  expect(resolveKeyframeAt([], 0)).toBeUndefined();
  expect(interpolateColor('#000000', '#ffffff', 0.5)).toBe('#808080');
  expect(interpolateProperties({ dashPattern: [1] }, { dashPattern: [2] }, 0.49)).toEqual({ dashPattern: [1] });
});

test('samples one colour a key: the picture, else what lies over it, else black', () => {
  const main = { width: 2, height: 1, data: [1, 2, 3, 255, 9, 9, 9, 10] };
  const over = { width: 2, height: 1, data: [0, 0, 0, 0, 4, 5, 6, 255] };
  const keys = [[0, -5], [3, 1], [6, 99], [10, 0]].map(([rgbIndex, centerX]) => ({
    rgbIndex: rgbIndex!,
    centerX: centerX!,
    centerY: 0,
  }));
  // Key 0 is clamped from -5 to pixel 0. Keys 3 and 6 land on pixel 1, whose alpha of 10 is too
  // faint to count, so the overlay answers with 4, 5, 6. Key 10 would need places 10 to 12 of a
  // frame that ends at 11 and is left out.
  expect(sampleKeyColors(main, over, keys, 12)).toEqual([1, 2, 3, 4, 5, 6, 4, 5, 6, 0, 0, 0]);
  expect(sampleKeyColors(main, null, keys, 9)).toEqual([1, 2, 3, 0, 0, 0, 0, 0, 0]);
  // What fades on the canvas fades on the keys.
  expect(sampleKeyColors({ ...main, data: [200, 255, 0, 51] }, null, keys.slice(0, 1), 3)).toEqual([40, 51, 0]);
});

/**
 * Starts an engine with one keyboard that has a single key in the middle of the canvas. `scene`
 * comes last in the spread, so a test can replace the mode or the size.
 */
async function playing(scene: Partial<LightScene>) {
  const engine = new LightEngine();
  const frames: number[][] = [];
  engine.setHIDService({
    // Eight bytes stand before the colours in what is written. The answer repeats the first seven
    // of them.
    writeAndWaitResponse: async (_path, data) => {
      frames.push(data.slice(8));
      return Uint8Array.from([...data.slice(0, 7), 0x55]);
    },
  });
  engine.addDevice({
    deviceId: 'a',
    path: 'a',
    dataLength: 31,
    maxIndex: 3,
    keyPositions: [{ rgbIndex: 0, centerX: 30, centerY: 30 }],
  });
  await engine.loadScene({ mode: 'keyframe', canvasWidth: 60, canvasHeight: 60, ...scene });
  engine.start();
  return { engine, frames };
}

test('plays a scene of keyframes that follows the sound', async () => {
  const audioResponse = {
    enabled: true,
    type: 'color',
    frequencyBand: 'bass',
    sensitivity: 1,
    smoothing: 0.5,
    minValue: 0,
    maxValue: 1,
    colorMapping: { lowColor: '#000000', highColor: '#00ff00' },
  } as const;
  const { engine, frames } = await playing({
    shapes: [{ ...shape('rect', {}), audioResponse }],
    timeline: { duration: 100, isLooping: true, keyframes: { rect: [{ time: 0, properties: square }] } },
  });
  await vi.advanceTimersByTimeAsync(90);
  engine.updateAudio({ bass: 1, mid: 0, treble: 0, average: 0 } as never);
  await vi.advanceTimersByTimeAsync(180);
  // The first tick has heard no sound yet and shows the red of the keyframe. With bass at 1 and
  // smoothing 0.5 the next two reach 0.5 and 0.75 of the green, which is 128 and 191.
  expect(frames).toEqual([[255, 0, 0], [0, 128, 0], [0, 191, 0]]);
  // 1000 / 90 rounded. The rate outlasts the release below, because only a new start resets the
  // tick count.
  expect(engine.getStatus()).toEqual({ running: true, mode: 'keyframe', fps: 11, deviceCount: 1 });
  engine.release();
  expect(engine.getStatus()).toEqual({ running: false, mode: null, fps: 11, deviceCount: 0 });
});

test('a page that dies leaves no pause behind for the next one', async () => {
  const { engine, frames } = await playing({ mode: 'music-compute' });
  await engine.pauseSync();
  await engine.pauseDeviceSync('a');
  engine.release();
  engine.addDevice({ deviceId: 'a', path: 'a', dataLength: 31, maxIndex: 3, keyPositions: [] });
  engine.syncLightData([1, 2, 3]);
  // Checked without waiting: the frame has to reach the keyboard within the call itself, which a
  // remaining pause of either kind would prevent.
  expect(frames).toEqual([[1, 2, 3]]);
});

test('a scene that the page draws is held and sends nothing; without a scene nothing starts', async () => {
  const { engine, frames } = await playing({ mode: 'music-compute' });
  await vi.advanceTimersByTimeAsync(300);
  expect(frames).toEqual([]);
  engine.unloadScene();
  engine.start();
  expect(engine.isRunning()).toBe(false);
  // A shape without `properties` throws while the picture addresses are gathered, and the async
  // method turns that into a rejection.
  await expect(engine.loadScene({ mode: 'keyframe', shapes: [{ id: 'x', type: 'rect', zIndex: 0 } as never] })).rejects
    .toThrow();
});

/**
 * A picture of one pixel that carries its data in its address, so no server is needed.
 */
const dot = 'data:image/gif;base64,R0lGODlhAQABAIAAAP8AAP///yH5BAAAAAAALAAAAAABAAEAAAICRAEAOw==';

test('a scene has its pictures when it is drawn here, and none of the last one', async () => {
  const engine = new LightEngine();
  const shapes = [shape('image', { ...square, url: dot })];
  await engine.loadScene({ mode: 'keyframe', shapes } as LightScene);
  // Loading a scene only notes the addresses. `litAt` has a renderer of its own but shares the
  // picture cache with the engine.
  expect(litAt(shapes, [30, 30])).toEqual([false]);
  engine.start();
  // `start` does not wait for the pictures, so the test has to.
  await vi.waitFor(() => expect(litAt(shapes, [30, 30])).toEqual([true]));
  await engine.loadScene({ mode: 'keyframe', shapes: [] } as never);
  expect(litAt(shapes, [30, 30])).toEqual([false]);
});

test('loads pictures of the web up to a size, and no file of this computer', async () => {
  const server = createServer((_request, response) => {
    // The reader breaks off in the middle of the answer, and an error from writing on must not
    // fail the test.
    response.on('error', () => {}).writeHead(200);
    // 20 parts of 1 MiB exceed the limit of 16 MiB.
    for (let part = 0; part < 20; part++) response.write(Buffer.alloc(1 << 20));
    response.end();
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  expect(await loadPicture(dot)).toMatchObject({ width: 1, height: 1 });
  await expect(loadPicture('file:///etc/hostname')).rejects.toThrow('Only pictures');
  await expect(loadPicture('data:text/html,x')).rejects.toThrow('Only pictures');
  await expect(loadPicture(`http://127.0.0.1:${(server.address() as AddressInfo).port}`)).rejects.toThrow('too large');
  // `close` alone takes no new connections but waits for the open ones to end.
  server.closeAllConnections();
  server.close();
});
