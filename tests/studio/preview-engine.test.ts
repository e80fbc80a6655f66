/*
 * Checks the preview model from inside a browser page that is built from the Vite config in the
 * engine folder. One page serves all the tests here: each of those that play something asks
 * window.newPreview() for a model, which also ends the one before. Most steps run in the page
 * through page.evaluate, so plain data goes in and comes out, while colours, camera tracks,
 * workers and marks in localStorage are polled from Node. Made-up pictures take the place of
 * camera and screen. What is changed on the window outlives a test, so browser functions that are
 * replaced are put back, and a test that depends on the patience of the pictures sets it first.
 */
import path from 'node:path';
import { Run } from '@leafer/core';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { markAsForeign } from '@/data/presets';
import { elapse } from '../harness';
import { openBuiltPage } from '../support/builtPage';
import { makeUpPictures } from '../support/madeUpPictures';

let page: Page;
/**
 * Stays undefined when the page could not be opened, which the teardown has to bear.
 */
let close: () => Promise<void>;

beforeAll(async () => {
  // The parentheses are needed: a statement that began with a brace would be read as a block, not
  // as an assignment to the two variables above.
  ({ page, close } = await openBuiltPage(path.join(import.meta.dirname, 'engine/vite.config.ts')));
  // The page's own script puts newPreview on the window some time after loading. A test that ran
  // sooner would call undefined.
  await page.waitForFunction(() => window.newPreview);
  // Playwright sends the function to the page as text, so it can use nothing from the module it
  // was written in.
  await page.evaluate(makeUpPictures);
});
// When opening failed there is nothing to close, and a second error here would only hide the
// first.
afterAll(() => close?.());

/**
 * Goes by the state and not by the length of the list, because a track that has ended may still
 * stand in it.
 */
const liveTracks = () =>
  page.evaluate(() => window.madeUpPictures.tracks.filter(({ readyState }) => readyState === 'live').length);
/**
 * An evaluated function takes a single argument, so both coordinates travel as one tuple and are
 * spread again in the page. The answer is red, green, blue and alpha; four zeros mean that nothing
 * is drawn there.
 */
const colourAt = (x: number, y: number) => page.evaluate((at) => window.previewAt(...at), [x, y] as const);
/**
 * Plays source text as an imperative preset of the user in a new preview. The text is handed over
 * as an argument since the page cannot see variables of this file.
 */
const playCode = (code: string) =>
  page.evaluate((played) => {
    const preset = { id: 'a', name: '', mode: 'imperative', params: [], _sourceCode: played };
    window.newPreview().playPreset(preset as never, {}, 'user');
  }, code);

test('a material moves by its keyframes in a loop, and whatever is damaged in it is left out', async () => {
  const [stayed, ...results] = await page.evaluate(async () => {
    const preview = window.newPreview();
    const rect = (x: number, fill: string) => ({ x, y: 0, width: 50, height: 50, fill });
    // Damaged on purpose: a type that does not exist, a null among the objects, an id used twice,
    // keyframes in the wrong order, an unknown property, keyframes for an object that is not there
    // and a string where a list belongs.
    preview.playMaterial({
      id: 'm',
      name: '',
      objects: [
        { id: 'a', type: 'rect', name: '', data: rect(0, '#000000') },
        { id: 'b', type: 'cube', name: '', data: {} },
        null,
        { id: 'a', type: 'rect', name: '', data: rect(300, '#ffffff') },
      ],
      timeline: {
        duration: 1000,
        keyframes: {
          a: [
            { time: 1000, properties: { x: 100, fill: '#ffffff', nonsense: 1 } },
            { time: 0, properties: { x: 0, fill: '#000000' } },
          ],
          gone: [{ time: 0, properties: {} }],
          c: 'no',
        },
      },
    } as never);
    const element = preview.store.getState().objects.get('a')!.stageElement;
    // At the start x is 0, so any other value proves that the film runs. Paused at 0, it could not
    // be told from one that never began.
    while (!element.x) await new Promise(requestAnimationFrame);
    preview.materials.pauseAnimation();
    const paused = element.x;
    // A fifth of the whole film: had the pause not worked, x would have moved on by now.
    await new Promise((resolve) => setTimeout(resolve, 200));
    const isStill = element.x === paused;
    // The first and the last moment lie outside the film of 1000 ms. They are brought back to 0
    // and 1000, and the store reports those times too.
    const moments = [-1, 250, 500, 750, 5000].map((time) => {
      preview.materials.setCurrentTime(time);
      return [preview.store.getState().timeline.currentTime, element.x, element.fill];
    });
    return [isStill, ...moments];
  });
  expect(stayed).toBe(true);
  // The values ease in and out by a cubic curve. A quarter of the way gives 4 × 0.25³ = 0.0625, so
  // x is 6.25 and the grey 255 × 0.0625 ≈ 16, which is #10; three quarters give 0.9375, so 93.75
  // and #ef.
  expect(results).toEqual([
    [0, 0, '#000000'],
    [250, 6.25, '#101010'],
    [500, 50, '#808080'],
    [750, 93.75, '#efefef'],
    [1000, 100, '#ffffff'],
  ]);
});

// Each row holds a type, its data and its keyframes. Among them are whole turns, growth while
// mirrored, a path whose points begin away from its origin, shapes that are already turned in
// their data, one that just fades, and a line with a single keyframe.
test.each([
  ['rect', { width: 100, height: 60 }, [{ rotation: 0 }, { rotation: 360 }]],
  ['star', { scaleX: -1, width: 90, height: 90 }, [{ rotation: 0, scale: 1 }, { rotation: 400, scale: 2 }]],
  ['path', { path: 'M 40 40 L 90 40 L 90 70 Z' }, [{ rotation: 0 }, { rotation: 90 }]],
  ['rect', { width: 100, height: 60, rotation: 45, scale: 2 }, [{ rotation: 45 }, { rotation: 405 }]],
  ['rect', { width: 100, height: 60, rotation: 45 }, [{ rotation: 45, opacity: 1 }, { rotation: 45, opacity: 0 }]],
  ['line', { points: [0, 0, 100, 0], rotation: 30 }, [{ x: 300, y: 200, rotation: 30 }]],
])('a %s that only turns does so where it is', async (type, data, moments) => {
  const middles = await page.evaluate(([kind, shape, turns]) => {
    const { materials, store } = window.newPreview();
    // The position in the list makes the time: the first keyframe stands at 0, the second at 1000
    // ms.
    const keyframes = { a: turns.map((properties, at) => ({ time: 1000 * at, properties })) };
    const objects = [{ id: 'a', type: kind, name: '', data: { x: 300, y: 200, ...shape } }];
    materials.loadMaterialForPreview({ id: 'm', name: '', objects, timeline: { duration: 1000, keyframes } } as never);
    const { stageElement: element } = store.getState().objects.get('a')!;
    // The middle of the box stays put when a shape turns about it, whereas x and y may change.
    // Rounding swallows the small errors of the arithmetic, and the joined text lets a Set compare
    // by value.
    const middleOf = (shown: typeof element) => {
      const { x, y, width, height } = shown.getBounds('box', 'local');
      return [x + width / 2, y + height / 2].map(Math.round).join();
    };
    // The same class, built straight from the data and without the preview, shows where the shape
    // belongs. The moments below are measured against it.
    const drawn = new (element.constructor as new(data: object) => typeof element)({ x: 300, y: 200, ...shape });
    return [
      middleOf(drawn),
      ...[0, 300, 700, 1000, 0, 600].map((time) => {
        // The times also jump backwards, from 1000 to 0 and on to 600, so that a shift left over
        // from an earlier moment would show.
        materials.setCurrentTime(time);
        return middleOf(element);
      }),
    ];
  }, [type, data, moments] as const);
  // One entry means that the shape as drawn and its six moments share one middle.
  expect(new Set(middles).size).toBe(1);
});

test('a film that holds up the page again and again does not count as seen whole, though its time goes on', async () => {
  const marks = await page.evaluate(async () => {
    const preview = window.newPreview();
    const mark = () => localStorage.getItem('preset-being-played');
    const elapse = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
    // Reads the mark in the same task as the call, so the mark must have been written before
    // playMaterial returns. It is what a later start finds if the page dies meanwhile.
    const play = (id: string) => {
      preview.playMaterial({ id, name: '', objects: [], timeline: { duration: 600 } } as never);
      return mark();
    };
    const first = play('light');
    // The mark changes by itself once the film of 600 ms has been seen whole.
    while (mark() === first) await elapse(50);
    const seen = mark();
    play('heavy');
    // Four rounds of 200 ms of rest and 1100 ms of work make more than five seconds, many times
    // the length of the film, and yet its mark has to stay the bare 'heavy'.
    for (let drawing = 0; drawing < 4; drawing++) {
      await elapse(200);
      // An empty loop keeps the page's only thread busy, as a slow drawing would. A timer would
      // leave it free.
      for (const end = performance.now() + 1100; performance.now() < end;);
    }
    await elapse(200);
    // What was seen whole may be cut short when it is chosen again.
    return [first, seen, mark(), play('light')];
  });
  expect(marks).toEqual(['light', 'seen whole light', 'heavy', 'survived light']);
});

test('a click on what plays leaves it as it is: the keyboards would show a mark too', async () => {
  await page.evaluate(() => {
    const data = { x: 100, y: 100, width: 200, height: 200, fill: '#ff0000' };
    const objects = [{ id: 'a', type: 'rect', name: '', data }];
    window.newPreview().playMaterial({ id: 'm', name: '', objects, timeline: null } as never);
  });
  // The click may come only when the square is there; on an empty stage it would prove nothing.
  await expect.poll(() => colourAt(200, 200)).toEqual([255, 0, 0, 255]);
  await page.locator('#canvas').click({ position: { x: 200, y: 200 } });
  // Until then it could become a double click.
  await elapse(page, 400);
  // x = 100 is the left edge of the square, where the frame of a selection would be drawn. The
  // middle would stay red either way.
  expect(await colourAt(100, 200)).toEqual([255, 0, 0, 255]);
});

/**
 * A preset as a user would write it, kept as text because the preview takes source code. The sheet
 * is blue until a frame comes and then takes the colour of the frame's first pixel: data that
 * begins with 255, 0, 0 gives 'rgb(255, 0, 0)'. Blue therefore means that no camera picture has
 * arrived.
 */
const cameraCode = `{ id: 'mine', name: 'Mine', mode: 'imperative', params: [],
  setup({ app, Rect }) {
    const { cameraCapturerService } = __LV_CAMERA_PRESET__;
    cameraCapturerService.start();
    const rect = new Rect({ width: 800, height: 500, fill: '#0000ff' });
    app.tree.add(rect);
    return { rect };
  },
  render({ canvas2d }, { rect }) {
    const frame = __LV_CAMERA_PRESET__.cameraCapturerService.getLatestFrame();
    if (frame) rect.fill = 'rgb(' + [...frame.data.slice(0, 3)].join(', ') + ')';
  } }`;

test('the host is given no address of a picture that the page itself would not load', async () => {
  const given = await page.evaluate(() => {
    const scenes: { shapes: { properties: object }[] }[] = [];
    // A host that just collects the scenes it is given, so that their shapes can be looked at.
    Object.assign(window, { lightEngine: { loadScene: (scene: never) => scenes.push(scene) } });
    const objects = ['data:image/png;base64,', 'http://127.0.0.1:9/'].map((url, id) => ({
      id: String(id),
      type: 'image',
      name: '',
      data: { url },
    }));
    window.newPreview().playMaterial({ id: 'm', name: '', objects, timeline: null } as never);
    // The page is shared, and the tests after this one are to play without a host.
    Reflect.deleteProperty(window, 'lightEngine');
    // Asks whether the key is there at all, not whether it is empty. The picture itself stays in
    // the scene without its address, and two answers in total show that the scene was handed over
    // once.
    return scenes.flatMap(({ shapes }) => shapes.map(({ properties }) => 'url' in properties));
  });
  expect(given).toEqual([true, false]);
});

// The setup in the first row does nothing, so whatever is seen there comes from the program
// itself. The second row asks for the screen as well, and still a single track may be live.
test.each([
  ['the camera preset of the program', {
    id: 'camera-ambience',
    params: [],
    _sourceCode: '{ setup() { return {}; } }',
  }],
  ['a preset of the user', { id: 'mine', params: [], requires: { screen: {} }, _sourceCode: cameraCode }],
])('%s shows the camera in a mirror, nothing records the screen, and no camera stays on', async (_name, preset) => {
  // With no patience the made-up camera answers at once.
  await page.evaluate((played) => {
    window.madeUpPictures.patience = 0;
    window.newPreview().playPreset({ name: '', mode: 'imperative', ...played } as never, {}, 'user');
  }, preset);
  // The white quarter at the left of the picture is at the right.
  await expect.poll(() => colourAt(20, 20)).toEqual([255, 0, 0, 255]);
  // The mirror can be seen only where the whole picture is shown. The preset of the user paints
  // the stage in one colour.
  if (preset.id === 'camera-ambience') expect(await colourAt(780, 20)).toEqual([255, 255, 255, 255]);
  expect(await liveTracks()).toBe(1);
  // A new preview ends the one before it, and the camera has to go off with that one.
  await page.evaluate(() => window.newPreview());
  await expect.poll(liveTracks).toBe(0);

  // Whoever is asked for the camera answers when nobody needs it any more.
  await page.evaluate(async (played) => {
    // The camera answers after 300 ms but the preview is cleared after 250, so the picture arrives
    // when nobody waits for it and has to be ended on arrival.
    window.madeUpPictures.patience = 300;
    const preview = window.newPreview();
    preview.playPreset({ name: '', mode: 'imperative', ...played } as never, {}, 'user');
    await new Promise((resolve) => {
      setTimeout(resolve, 250);
    });
    preview.clear();
  }, preset);
  // Goes well past the late answer. Asked sooner, the count would be 0 for the wrong reason.
  await elapse(page, 400);
  expect(await liveTracks()).toBe(0);
  expect(await colourAt(20, 20)).toEqual([0, 0, 0, 0]);
});

// Each row gives what the cleanup does after its last wish, and the width that must count in the
// end: it returns, throws, hangs for good, or takes long while the next preset has already asked
// for 320.
test.each([
  ['', 160],
  ['; throw 1', 160],
  ['; for (;;);', 160],
  // The next one has a wish of its own by then.
  ['; new Array(1e7).indexOf(1)', 320],
])('a preset puts back what it has changed before the next one plays: cleanup%s', async (end, width) => {
  const sized = (size: number) => `cameraCapturerService.updateConfig({ sampleWidth: ${size} });`;
  // Builds a preset whose setup hands the camera on to its cleanup, with one piece of code put
  // into each of them.
  const code = (
    wish: string,
    cleanup = '',
  ) => `{ setup() { const { cameraCapturerService } = __LV_CAMERA_PRESET__; ${wish} return { cameraCapturerService }; },
      render() {}, cleanup(ctx, { cameraCapturerService }) { ${cleanup} } }`;
  const cameraNow = () =>
    page.evaluate(() => [window.captures.camera.getSampleSize().width, window.captures.camera.isRunning()]);
  // The cleanup also starts the camera. That must have no effect, which is why the polls below
  // expect it not to be running.
  await playCode(code(sized(640), `cameraCapturerService.start(); ${sized(160)} ${end}`));
  await expect.poll(cameraNow).toEqual([640, false]);
  // Where 160 is expected the next preset asks for nothing, so the number can only come from the
  // cleanup of the first.
  await playCode(code(width === 160 ? '' : sized(width)));
  await expect.poll(cameraNow).toEqual([width, false]);
  // A poll is content with the first match. Once a single worker is left the old one can say
  // nothing more, and the width is read again to see that it has stayed.
  await expect.poll(() => page.workers().filter((worker) => worker.url().includes('imperative')).length).toBe(1);
  expect(await cameraNow()).toEqual([width, false]);
});

test('a preset that switches its camera off when it goes leaves that of the next one on', async () => {
  const isRunning = () => page.evaluate(() => window.captures.camera.isRunning());
  const workers = () => page.workers().filter((worker) => worker.url().includes('imperative')).length;
  await playCode(
    `{ setup() { const { cameraCapturerService: camera } = __LV_CAMERA_PRESET__; camera.start(); return { camera }; },
    render() {}, cleanup(ctx, { camera }) { camera.stop(); } }`,
  );
  await expect.poll(isRunning).toBe(true);
  await page.evaluate(() => {
    const preset = {
      id: 'b',
      name: '',
      mode: 'imperative',
      params: [],
      _sourceCode: '{ setup: () => 1, render() {} }',
    };
    // The next preset and the new start of the camera follow in one task, so a message from the
    // old worker, with its stop, can only be handled after them.
    window.newPreview().playPreset(preset as never, {}, 'user');
    return window.captures.camera.start();
  });
  // With one worker left, the cleanup of the first preset is over, and the camera must still be
  // on.
  await expect.poll(workers).toBe(1);
  expect(await isRunning()).toBe(true);
  // The test itself has started this camera and therefore has to stop it.
  await page.evaluate(() => window.captures.camera.stop());
});

test('who has refused the camera in a browser is not asked again whenever the preview is shown', async () => {
  const asked = await page.evaluate(async () => {
    const { mediaDevices } = navigator;
    const { getUserMedia } = mediaDevices;
    let times = 0;
    // Counts the requests and refuses each with the error that browsers give when the user says
    // no.
    mediaDevices.getUserMedia = () => {
      times++;
      return Promise.reject(new DOMException('', 'NotAllowedError'));
    };
    const preview = window.newPreview();
    const preset = { id: 'camera-ambience', name: '', mode: 'imperative', params: [], _sourceCode: '{}' };
    preview.playPreset(preset as never, {}, 'user');
    // Shown, hidden and shown again, with time in between for the refusal to arrive. Without a
    // memory of it the second showing would ask once more.
    for (const isWatched of [true, false, true]) {
      preview.setWatched(isWatched);
      await new Promise((resolve) => {
        setTimeout(resolve, 100);
      });
    }
    preview.clear();
    // The page is shared: left in place, this would refuse the camera to the tests that follow.
    mediaDevices.getUserMedia = getUserMedia;
    return times;
  });
  expect(asked).toBe(1);
});

test('a camera that is too much for the machine leaves the page time for its user', async () => {
  const calls = await page.evaluate(async () => {
    const { camera } = window.captures;
    const { getLatestFrame } = camera;
    let count = 0;
    // Costs 50 ms of the page's time at each call, like a camera picture on a machine that is too
    // slow for it.
    const work = () => {
      count++;
      for (const end = performance.now() + 50; performance.now() < end;);
      return null;
    };
    window.madeUpPictures.patience = 0;
    const preview = window.newPreview();
    const preset = { id: 'camera-ambience', name: '', mode: 'imperative', params: [], _sourceCode: '{}' };
    preview.playPreset(preset as never, {}, 'user');
    // Taking a frame and being told of one are both made dear, and both add to the same count.
    camera.getLatestFrame = work;
    camera.onFrame(work);
    // Lets forty calls pass first, so that what is measured is the steady state and not the
    // beginning.
    while (count < 40) await new Promise(requestAnimationFrame);
    const before = count;
    // A message to oneself waits in the queue like a click does. The calls made before it arrives
    // show how long a user would have to wait.
    const { port1, port2 } = new MessageChannel();
    await new Promise((resolve) => {
      port1.onmessage = resolve;
      port2.postMessage(null);
    });
    camera.getLatestFrame = getLatestFrame;
    camera.offFrame(work);
    preview.clear();
    return count - before;
  });
  // Seven calls of 50 ms are 350 ms at the most.
  expect(calls).toBeLessThan(8);
});

// playPreset answers whether the preset plays. The first one has no source code; the second has
// some, but its mode is not the imperative one.
test('what has no code, or is none of that kind, is not played', async () => {
  const played = await page.evaluate((code) => {
    const preview = window.newPreview();
    const preset = { id: 'mine', name: '', mode: 'imperative', params: [] };
    return [
      preview.playPreset(preset as never, {}, 'network'),
      preview.playPreset({ ...preset, mode: 'declarative', _sourceCode: code } as never, {}, 'user'),
    ];
  }, cameraCode);
  expect(played).toEqual([false, false]);
});

test('what was chosen for a parameter counts as long as its preset, edited meanwhile, still takes it', async () => {
  const chosen = await page.evaluate((code) => {
    const preview = window.newPreview();
    const number = { type: 'number', default: 1, min: 0, max: 10 };
    const select = { type: 'select', default: 'a', options: [{ label: 'A', value: 'a' }, { label: 'B', value: 2 }] };
    const params = [
      { key: 'kept', ...number },
      { key: 'narrower', ...number },
      { key: 'colour', type: 'color', default: '#00ff00' },
      { key: 'option', ...select },
      { key: 'lostOption', ...select },
    ];
    const preset = { id: 'mine', name: '', mode: 'imperative', canvas2d: true, params, _sourceCode: code };
    // In order: a zero, which is valid although falsy; a number above the maximum; a number where
    // a colour belongs; an option that is a number; and an option that is not on the list.
    const given = { kept: 0, narrower: 11, colour: 329, option: 2, lostOption: 'c' };
    preview.playPreset(preset as never, given, 'user');
    return preview.store.getState().presetParams;
  }, cameraCode);
  // What no longer fits falls back to the default and is not bent into range: 11 with a maximum of
  // 10 becomes 1, not 10.
  expect(chosen).toEqual({ kept: 0, narrower: 1, colour: '#00ff00', option: 2, lostOption: 'a' });
});

/**
 * Draws nothing, so only a live track would tell that it has reached the screen.
 */
const screenCode = `{ id: 'mine', name: 'Mine', mode: 'imperative', params: [],
  setup() { __LV_SCREEN_PRESET__.screenCapturerService.start(); return {}; }, render() {} }`;

// The origin is told by the scope, by a flag on the preset or by the code itself. In the edited
// row slice(1) takes off the opening brace, so that a property of the copier's own can stand
// before the mark.
test.each([
  ['from the network', 'network', {}, cameraCode],
  ['downloaded', 'user', { isFromNet: true }, cameraCode],
  ['copied', 'user', {}, markAsForeign(cameraCode)],
  ['copied long ago', 'user', {}, cameraCode.replace('{', '{ /* 来自网络素材库：不能使用舞台、摄像头和屏幕 */')],
  ['copied and edited', 'user', {}, `{ id: 'x', ${markAsForeign(cameraCode).slice(1)}`],
  ['copied, for the screen', 'user', {}, markAsForeign(screenCode)],
])("a stranger's preset gets neither stage nor captures: %s", async (_way, scope, marks, code) => {
  const requires = { screen: {} };
  const preset = { id: 'mine', name: '', mode: 'imperative', params: [], requires, ...marks, _sourceCode: code };
  const isPlaying = await page.evaluate(([played, from]) => {
    window.madeUpPictures.patience = 0;
    return window.newPreview().playPreset(played as never, {}, from as 'user');
  }, [preset, scope] as const);
  // Such a preset does play; it is only kept from stage and captures.
  expect(isPlaying).toBe(true);
  // Something that must not happen cannot be polled for, since the first look would be content. So
  // there is half a second in which it could.
  await elapse(page, 500);
  expect([await liveTracks(), await colourAt(20, 20)]).toEqual([0, [0, 0, 0, 0]]);
});

/**
 * As large as the stage, with a wide blur around it, so that each one costs a good deal to draw.
 */
const star =
  "new Star({ width: 800, height: 500, fill: '#ff00ff', shadow: { x: 0, y: 0, blur: 90, color: '#00ff00' } })";

// Four ways to be dear. The second adds ten stars a frame for 200 frames, unseen, and then shows
// all 2000 together. In the third the small dashes cover 2000 × 0.2 = 400, so a line of 390 never
// gets to the long ones at the end of the list: some 1950 entries for each of 900 lines. In the
// fourth the size is set to null after it was 90000, and the tiny dashes come last.
test.each([
  ['at once', `setup({ app }) { for (let i = 0; i < 1000; i++) app.tree.add(${star}); return {}; }, render() {}`],
  [
    'that were hidden until all were there',
    `setup({ app, Group }) {
      const group = new Group({ visible: false });
      app.tree.add(group);
      return { group, left: 200 };
    }, render({ Star }, state) {
      if (state.left-- > 0) for (let i = 0; i < 10; i++) state.group.add(${star});
      else state.group.visible = true;
    }`,
  ],
  [
    'with a list of dashes that begins anew with each line',
    `setup({ app, Path }) {
      const dashPattern = [...Array(2000).fill(0.2), 1e9, 1e9];
      const path = Array.from({ length: 900 }, (_, i) => 'M0 ' + i % 500 + 'H390').join('');
      app.tree.add(new Path({ path, stroke: 'red', strokeWidth: 40, strokeCap: 'round', dashPattern }));
      return {};
    }, render() {}`,
  ],
  [
    'with a size that was large before a bad one came, and stays',
    `setup({ app, Rect }) {
      const rect = new Rect({ width: 9e4, height: 9e4, stroke: 'red', strokeWidth: 40 });
      app.tree.add(rect);
      rect.width = rect.height = null;
      rect.dashPattern = [0.1, 0.1];
      return {};
    }, render() {}`,
  ],
])('a preset whose shapes are too dear for the page is ended, and the page answers: %s', async (_way, members) => {
  // Hands Star to a setup that takes just the app. The other rows do not match the replacement and
  // keep their own arguments.
  const dear = `{ id: 'a', name: '', mode: 'imperative', params: [], ${members.replace('{ app }', '{ app, Star }')} }`;
  // On a busy machine its worker can seem to hang before.
  const ended = page.waitForEvent(
    'console',
    (message) => /(占用过多时间|超出限制|没有响应)，已停止/.test(message.text()),
  );
  // A model cannot be sent to Node, so a handle keeps it in the page to be asked later. The wait
  // for the message above began before this, or a quick end could be missed.
  const preview = await page.evaluateHandle((code) => {
    const preset = { id: 'a', name: '', mode: 'imperative', params: [], _sourceCode: code };
    const model = window.newPreview();
    model.playPreset(preset as never, {}, 'user');
    return model;
  }, dear);
  await ended;
  expect(await preview.evaluate((model) => model.plays())).toBe(false);
  // An answer at all shows that the page is free again, and the zeros that the shapes are gone.
  expect(await colourAt(400, 250)).toEqual([0, 0, 0, 0]);
});

test('dashes that the browser would not take leave a line whole, and the page answers', async () => {
  // A canvas ignores a list of dashes with a negative number and keeps the one it has. That is why
  // a thin line with dashes of 0.2 is drawn first: if they were carried over to the 900 long
  // lines, the page would be held up.
  const code = `{ id: 'a', name: '', mode: 'imperative', params: [], setup({ app, Path }) {
    const line = { stroke: 'red', strokeWidth: 40, strokeCap: 'round' };
    app.tree.add(new Path({ ...line, path: 'M0 0H2', strokeWidth: 1, dashPattern: [0.2, 0.2] }));
    const path = Array.from({ length: 900 }, (_, i) => 'M0 ' + i % 500 + 'H390').join('');
    app.tree.add(new Path({ ...line, path, dashPattern: [-1, 1] }));
    return {};
  }, render() {} }`;
  await playCode(code);
  // The lines run from x = 0 to 390 at heights from 0 to 499, so this point lies within them, and
  // without gaps it is plainly red.
  await expect.poll(() => colourAt(200, 250)).toEqual([255, 0, 0, 255]);
});

test('shapes that would hold up the page are neither drawn nor looked for under the mouse', async () => {
  // Three hundred curves whose control points lie ten million and more away, though each ends at
  // 400, 250 on the stage. The text is put together in the preset's own code.
  const curves = "'M0 0' + 'C1e7 3e7 -2e7 1e7 400 250 '.repeat(300)";
  const code = `{ id: 'a', name: '', mode: 'imperative', params: [], setup({ app, Path, Rect }) {
    app.tree.add(new Path({ path: ${curves}, stroke: '#ff00ff', strokeWidth: 5 }));
    app.tree.add(new Rect({ width: 800, height: 500, fill: '#00ff00' }));
    return {};
  }, render() {} }`;
  await playCode(code);
  // Green is the sheet added after the curves: they do not keep what comes later from being drawn.
  await expect.poll(() => colourAt(400, 250)).toEqual([0, 255, 0, 255]);
  // The pointer goes to the very point where the curves end, which makes the library look for what
  // lies under it. The colour read next shows that the page still answers.
  await page.mouse.move(390, 240);
  await page.mouse.move(400, 250);
  expect(await colourAt(400, 250)).toEqual([0, 255, 0, 255]);
});

test('a screen that is shared no more is asked for again, until the capture is stopped', async () => {
  const shown = await page.evaluate(async () => {
    const { screen } = window.captures;
    window.madeUpPictures.patience = 0;
    await screen.start();
    const first = await screen.waitForFirstFrame();
    // Ends the shared screen behind the back of the capture. The new colour tells a frame of the
    // next one from the last frame of this one.
    window.madeUpPictures.tracks.at(-1)!.stop();
    window.madeUpPictures.colour = '#00ff00';
    return { size: [first.width, first.height], colour: Array.from(first.data).slice(-4) };
  });
  // The last four bytes are the last pixel of the frame.
  expect(shown).toEqual({ size: [160, 100], colour: [255, 0, 0, 255] });
  // Green can only come from a screen asked for anew. Until a frame is there the list is empty and
  // the poll goes on.
  await expect.poll(() =>
    page.evaluate(() => Array.from(window.captures.screen.getLatestFrame()?.data ?? []).slice(-4))
  ).toEqual([0, 255, 0, 255]);

  await page.evaluate(async () => {
    // Now the answer takes its time, and the capture is stopped while a new request may still be
    // open. A screen that comes after that has to be ended too.
    window.madeUpPictures.patience = 200;
    window.madeUpPictures.tracks.at(-1)!.stop();
    await new Promise((resolve) => {
      setTimeout(resolve, 200);
    });
    await window.captures.screen.stop();
  });
  await elapse(page, 300);
  expect(await liveTracks()).toBe(0);
  // Waiting for a frame after the stop must fail and not hang. The error is turned into text so
  // that its message can be compared.
  expect(await page.evaluate(() => window.captures.screen.waitForFirstFrame().catch(String))).toContain(
    '屏幕捕获未运行',
  );
});

test('the name of a keyboard that tells nothing of its lights stands above it whole, however long', async () => {
  const name = 'A keyboard with one hundred and four lights, and a name for each';
  const drawn = await page.evaluate(async (productName) => {
    const { fillText } = CanvasRenderingContext2D.prototype;
    const texts: string[] = [];
    // Takes the place of the drawing of text and notes what would have been written. A name that
    // was cut or broken into lines would come in pieces.
    CanvasRenderingContext2D.prototype.fillText = function(text) {
      texts.push(text);
    };
    await window.newPreview().keyboards.createKeyboardDevice('0', { productName } as never, 'none');
    while (!texts.length) await new Promise(requestAnimationFrame);
    // Put back before returning, because later previews on this page write with it as well.
    CanvasRenderingContext2D.prototype.fillText = fillText;
    return texts[0];
  }, name);
  expect(drawn).toBe(name);
});

test('a closed stage is forgotten, though its place on the page stays', async () => {
  // Weak references do not keep their targets alive, and neither does the handle on the list of
  // them. The second newPreview closes the stage whose parts were noted.
  const closed = await page.evaluateHandle(() => {
    const { kit } = window.newPreview().stage;
    window.newPreview();
    return [kit!, kit!.app, kit!.editor].map((part) => new WeakRef<object>(part));
  });
  // One collection need not free everything, so the poll asks for another until nothing is left.
  const left = async () => {
    await page.requestGC();
    return closed.evaluate((parts) => parts.filter((part) => part.deref()).length);
  };
  await expect.poll(left).toBe(0);
});

test('the drawing library keeps no list of all that it has drawn', async () => {
  // Asks the library itself, in Node: a drawing that has ended still leaves one entry. Should this
  // fail, the care that stage.ts takes is no longer needed.
  Run.end(Run.start('a drawing'));
  expect(Object.keys(Run.idMap), 'it strikes its notes out now: stage.ts need not do without them').toHaveLength(1);
  // The same question to the page after it has drawn many times, where the list has to be empty.
  await page.evaluate(() => window.measureSampling(87, 10));
  expect(await page.evaluate(() => window.notesOfDrawings())).toBe(0);
});
