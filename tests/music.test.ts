/*
 * Scenarios work the Music Reactive switch in a browser page and look at the result on the
 * keyboard, in the page's canvases and in the captured streams. makeUpSound runs before each of
 * them, and the streams it hands out are read back from window.madeUpSound. The usual path is a
 * click on the switch, then plays or rests for the keyboard, and where it matters a look at
 * whether the tracks have ended. Some scenarios replace getDisplayMedia once more, to decide when
 * and how a capture is answered.
 */
import { expect } from 'vitest';
import type { Page } from 'playwright-core';
import { elapse, show, type TestApp } from './harness';
import { holds, placeOf, REMAP_PAGE, RemapPage } from './remapPage';
import { scenario } from './scenario';
import { stored } from './support/database';
import { plays, rests } from './support/liveLight';
import { makeUpSound } from './support/madeUpSound';
import { requests } from './support/wire';

const MUSIC_PAGE = '/light-sync/music';
/**
 * Both are key usages of the USB HID keyboard page; placeOf turns them into a place among the
 * colours.
 */
const ESCAPE = 0x29;
const KEY_U = 0x18;

const powerOf = (page: Page) => page.getByRole('switch', { name: 'Music Reactive' });

/**
 * Compared with the second byte of a request, which is its command.
 */
const LIGHT = '1d';

/**
 * The colours are one string of hex digits and a place counts bytes, so it is doubled: place 9
 * gives digits 18 to 23, the red, green and blue of one key.
 */
const colourAt = async (app: TestApp, place: number) =>
  (await app.keyboard().light()).colours.slice(2 * place, 2 * place + 6);

/** Whether pictures of light are drawn on the page. */
const draws = (page: Page) =>
  page.evaluate(async () => {
    // The prototype is shared by the 2D contexts of the page, so drawing on one canvas is enough
    // to be noticed, whichever it is.
    const surface = CanvasRenderingContext2D.prototype;
    const { clearRect } = surface;
    let isDrawn = false;
    // A plain function, as this has to be the context that was called; an arrow function would
    // lose it.
    surface.clearRect = function(...area) {
      isDrawn = true;
      clearRect.apply(this, area);
    };
    await new Promise((resolve) => {
      setTimeout(resolve, 500);
    });
    // Has to be put back, as draws is polled: each further call would otherwise wrap the wrapper
    // of the one before.
    surface.clearRect = clearRect;
    return isDrawn;
  });

scenario('the keyboard shows the music, also behind other pages and between changes, until the switch is off', {
  keyboards: ['12924'],
  route: MUSIC_PAGE,
  before: makeUpSound,
}, async (app) => {
  const { page } = app;
  await powerOf(page).click();
  await page.getByText('Running').waitFor();
  await plays(app.keyboard());
  await expect.poll(() => draws(page)).toBe(true);
  // From the tray nobody sees the page, which counts as visible there.
  await page.evaluate(() => window.windowBridge!.minimize());
  // Drawing ends with the window out of sight while the keyboard goes on, so the light must not
  // hang on the drawing of the page.
  await expect.poll(() => draws(page)).toBe(false);
  await plays(app.keyboard());
  await app.onDesktop({ fire: 'second-instance' });
  await expect.poll(() => draws(page)).toBe(true);

  await page.getByRole('radio', { name: 'Heart Burst' }).click();
  const heart = await placeOf(app, KEY_U);
  await expect.poll(() => colourAt(app, heart)).toBe('ff2d55');
  await page.getByLabel('Heart Color').fill('#10f020');
  await expect.poll(() => colourAt(app, heart)).toBe('10f020');
  await page.getByRole('radio', { name: 'Row Bars' }).click();
  // With both ends of the gradient red, whatever lies between them is red too, and only its
  // brightness is left to change with the sound.
  for (const stop of [1, 2]) await page.getByLabel(`Theme Color ${stop}`).fill('#ff0000');
  const escape = await placeOf(app, ESCAPE);
  // Red at any brightness but none: 7f0000 matches, 000000 and 7f0100 do not.
  await expect.poll(() => colourAt(app, escape)).toMatch(/^(?!00)..0000$/);

  await show(page, REMAP_PAGE);
  const remap = new RemapPage(page);
  await remap.cap('F5').waitFor();
  await remap.tab('Other Keys');
  // The light has to be flowing before the key is changed, or there would be nothing that could
  // get in between.
  await plays(app.keyboard());
  const start = await app.keyboard().now();
  await remap.drag(remap.tile('Mute'), remap.cap('F5'));
  await remap.told('Key updated');
  const commands = requests(await app.keyboard().log(start)).map((hex) => hex.slice(2, 4));
  const isChange = (command: string) => command !== LIGHT;
  // Cuts from the first request that is no light to the last one: of 1d 17 17 1d the middle two
  // stay. If there is none, both searches give -1 and slice(-1, 0) is empty, which the next check
  // catches.
  const change = commands.slice(commands.findIndex(isChange), commands.findLastIndex(isChange) + 1);
  // A single request has no gap for light to slip into, so the check after this one would hold
  // without proving anything.
  expect(change.length).toBeGreaterThan(1);
  expect(change).not.toContain(LIGHT);
  await plays(app.keyboard());

  await show(page, MUSIC_PAGE);
  await powerOf(page).click();
  await page.getByText('Stopped').waitFor();
  await rests(app.keyboard());
  // One capture was made, with a video and an audio track. Both must have been stopped, or the
  // browser would go on sharing after the switch is off.
  expect(
    await page.evaluate(() =>
      window.madeUpSound.streams.flatMap((stream) => stream.getTracks().map((track) => track.readyState))
    ),
  ).toEqual(['ended', 'ended']);

  // Set before the reload, so that the page finds the wish for less motion as it starts.
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.reload();
  // Without music the board shows the keyboard's own light, also before anybody was on its pages.
  await page.waitForFunction(() => {
    // The canvas may not be there yet; the missing value then counts as false and the wait goes
    // on.
    const board = document.querySelector<HTMLCanvasElement>('canvas.gap');
    return board?.getContext('2d')!.getImageData(0, 0, board.width, board.height).data.some(Boolean);
  });
  await powerOf(page).click();
  await page.getByRole('radio', { name: 'Row Bars', checked: true }).waitFor();
  expect(await page.getByLabel('Theme Color 1').inputValue()).toBe('#ff0000');
  // The board stands still, in these colours.
  await page.waitForFunction(() => {
    // Only the leftmost twentieth is looked at.
    const board = document.querySelector<HTMLCanvasElement>('canvas.gap')!;
    const { data } = board.getContext('2d')!.getImageData(0, 0, board.width / 20, board.height);
    // A pixel is four bytes, red, green, blue and alpha, so each fourth index is a red one. 255,
    // 0, 0 passes; 255, 40, 0 does not, as green and blue must add up to 0.
    return data.some((red, at) => at % 4 === 0 && red > 200 && data[at + 1]! + data[at + 2]! === 0);
  });
  const [{ musicModeSettings }] = await stored<{ musicModeSettings: object }>(page, 'musicSettings');
  // The heart colour is kept although another mode was chosen after it.
  expect(musicModeSettings).toMatchObject({ heartJumping: { heartColor: '#10f020' } });
});

scenario('a capture without sound, refused, or answered too late leaves nothing open', {
  keyboards: ['12924'],
  route: MUSIC_PAGE,
  before: makeUpSound,
}, async (app) => {
  const { page } = app;
  const power = powerOf(page);
  // Sorted, so that the expected lists do not depend on the order in which a stream names its
  // tracks.
  const tracks = () =>
    page.evaluate(() =>
      window.madeUpSound.streams.flatMap((stream) =>
        stream.getTracks().map((track) => `${track.kind} ${track.readyState}`)
      ).sort()
    );
  await page.evaluate(() => {
    const capture = navigator.mediaDevices.getDisplayMedia.bind(navigator.mediaDevices);
    // Does nothing until the third capture is asked for, which puts its own resolve here.
    let answer = () => {};
    const answers = [
      async () => {
        const stream = await capture();
        // A track that is taken out of the stream is no longer listed by it, so from this capture
        // only the video track is counted below.
        stream.getAudioTracks().forEach((track) => stream.removeTrack(track));
        return stream;
      },
      async () => {
        throw new DOMException('no', 'NotAllowedError');
      },
      async () => {
        await new Promise<void>((resolve) => {
          answer = resolve;
        });
        return capture();
      },
    ];
    // Each request takes the next answer in order; once the three are used up, captures work as
    // before.
    navigator.mediaDevices.getDisplayMedia = () => (answers.shift() ?? capture)();
    // Wrapped in a function, because answer is replaced later: handing over its present value
    // would keep the empty one for good.
    Object.assign(window, { answerNow: () => answer() });
  });

  await power.click();
  await page.getByText('Please enable audio sharing.').waitFor();
  expect(await tracks()).toEqual(['video ended']);
  // The second answer is the refusal. It brings no stream, so all there is to check is that the
  // switch is off again.
  await page.getByRole('button', { name: 'Retry' }).click();
  await page.getByText('Stopped').waitFor();
  expect(await power.getAttribute('aria-checked')).toBe('false');

  await power.click();
  expect(await power.getAttribute('aria-checked')).toBe('true');
  // Switched off while the capture is still unanswered. The stream that comes afterwards belongs
  // to nobody and has to be stopped at once.
  await power.click();
  await page.evaluate(() => (window as unknown as { answerNow(): void }).answerNow());
  // One video track from the first capture, and both tracks of the late one.
  await expect.poll(tracks).toEqual(['audio ended', 'video ended', 'video ended']);
  expect(await power.getAttribute('aria-checked')).toBe('false');

  for (const kind of ['video', 'audio']) {
    await power.click();
    await plays(app.keyboard());
    await page.evaluate((ended) => {
      const tracks = window.madeUpSound.streams.at(-1)!.getTracks();
      // A track fires this event when its source ends, not when a script stops it, so it is sent
      // by hand. Either kind alone must end the music.
      tracks.find((track) => track.kind === ended)!.dispatchEvent(new Event('ended'));
    }, kind);
    await page.getByText('Stopped').waitFor();
  }
});

scenario('music whose sound comes late leaves a keyboard alone that is calibrated meanwhile', {
  keyboards: ['12819'],
  route: MUSIC_PAGE,
  before: makeUpSound,
}, async (app) => {
  const { page } = app;
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await page.evaluate(() => {
    const capture = navigator.mediaDevices.getDisplayMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getDisplayMedia = async () => {
      await new Promise<void>((resolve) => {
        // Each request leaves its own resolve here, so answerNow lets go the latest one.
        Object.assign(window, { answerNow: resolve });
      });
      return capture();
    };
  });
  const calibrations = {
    '/keyboard-driver/axis': async () => {
      await press('Calibration Mode');
      await page.getByRole('button', { name: 'Exit Calibration' }).waitFor();
    },
    '/keyboard-driver/light-effect': async () => {
      await press('Color Calibration');
      await press('Start Calibration');
      await page.getByRole('button', { name: 'Looks Correct' }).waitFor();
    },
  };
  // The order matters: the music is switched on, the keyboard goes into calibration, and only then
  // does the sound arrive.
  for (const [path, calibrate] of Object.entries(calibrations)) {
    await show(page, MUSIC_PAGE);
    await powerOf(page).click();
    await show(page, path);
    await calibrate();
    await page.evaluate(() => (window as unknown as { answerNow(): void }).answerNow());
    const ended = () =>
      page.evaluate(() => {
        const tracks = window.madeUpSound.streams.at(-1)?.getTracks() ?? [];
        // The length is asked for as well, since every() is true for an empty list, which is what
        // there is before the capture is answered.
        return tracks.length > 0 && tracks.every(({ readyState }) => readyState === 'ended');
      });
    await expect.poll(ended).toBe(true);
  }
  // Counted over both rounds: no frame of light may have reached the keyboard at all.
  expect((await app.keyboard().light()).frames).toBe(0);
});

scenario('a wireless keyboard that is pulled out and put back shows the music again, and takes settings meanwhile', {
  keyboards: ['49271:12924'],
  route: MUSIC_PAGE,
  before: makeUpSound,
}, async (app) => {
  const { page } = app;
  await powerOf(page).click();
  // On each page the music must play before the keyboard is pulled out, and again after it is
  // back, without a click in between.
  for (const path of [MUSIC_PAGE, REMAP_PAGE, '/hub', '/settings']) {
    await show(page, path);
    await plays(app.keyboard());
    await app.keyboard().unplug();
    await elapse(page, 300);
    await app.keyboard().plug();
    await plays(app.keyboard());
  }

  // The sidebar forgets a keyboard that has gone; on the hub it still gets its music back.
  await show(page, MUSIC_PAGE);
  await plays(app.keyboard());
  await app.keyboard().unplug();
  await elapse(page, 500);
  await show(page, '/hub');
  await page.getByText('My Devices').waitFor();
  await app.keyboard().plug();
  await plays(app.keyboard());

  // The computer is awake, the keyboard is not.
  await app.keyboard().unplug();
  // This fault lasts until heal() is called; up to then the page asks to wake the keyboard.
  await app.keyboard().fault({ act: 'asleep', times: 0 });
  await app.keyboard().plug();
  await page.getByText('Wake the keyboard').waitFor();
  await app.keyboard().heal();
  await plays(app.keyboard());

  // Light gets no answer from here on, yet a key that is mapped meanwhile must still reach the
  // keyboard.
  await app.keyboard().fault({ command: '1d', act: 'silent', times: 0 });
  await show(page, REMAP_PAGE);
  const remap = new RemapPage(page);
  await remap.cap('F5').waitFor();
  await remap.tab('Other Keys');
  await remap.drag(remap.tile('Mute'), remap.cap('F5'));
  // 0x3e is the HID usage of F5, the key that Mute was dropped on.
  await holds(app, '17', await placeOf(app, 0x3e), [0x20, 0xe2, 0]);
  await app.keyboard().heal();
  await plays(app.keyboard());
});

scenario('the music goes with its user from keyboard to keyboard, also to one that comes later', {
  route: MUSIC_PAGE,
  before: makeUpSound,
}, async (app) => {
  const { page } = app;
  await powerOf(page).click();
  await page.getByText('Running').waitFor();
  // The music was running before there was any keyboard, and has to find this one by itself.
  await plays(await app.plugIn({ productId: 12913 }));

  await app.plugIn({ productId: 12913 });
  await show(page, '/hub');
  // Opening the second card moves the music: the second keyboard plays and the first must come to
  // rest.
  await page.locator('.showcase-card').nth(1).locator('.enter').click();
  await plays(app.keyboard(1));
  await rests(app.keyboard(0));

  // Its lighting has a tab for music only as long as that plays, or somebody is there.
  await show(page, '/keyboard-driver/light-effect');
  const tab = page.getByRole('tab', { name: 'Music Reactive' });
  await tab.click();
  // The music is on when this starts, so the first click ends it and the second brings it back;
  // the other order would fail.
  for (const changes of [rests, plays]) {
    await powerOf(page).click();
    await changes(app.keyboard(1));
  }
  await powerOf(page).click();
  await page.getByRole('tab', { name: 'Backlight' }).click();
  await tab.waitFor({ state: 'detached' });
  await show(page, MUSIC_PAGE);
  await powerOf(page).click();
  await plays(app.keyboard(1));

  // A computer that sleeps lets go of both.
  await show(page, MUSIC_PAGE);
  await page.getByText('Running').waitFor();
  for (const id of [0, 1]) await app.keyboard(id).unplug();
  // Waits until the page has noticed the loss, before it leaves for the hub.
  await page.locator('.light-line:not(.is-lit)').waitFor({ state: 'attached' });
  await show(page, '/hub');
  await page.getByText('My Devices').waitFor();
  await app.keyboard(0).plug();
  // It comes back under another path, so the path cannot be what the music knows it by.
  await app.keyboard(1).plug({ newPath: true });
  await plays(app.keyboard(1));
  // Another one may have stayed.
  await app.keyboard(1).unplug();
  await page.locator('.showcase-card').nth(1).waitFor({ state: 'detached' });
  await app.keyboard(1).plug({ newPath: true });
  await plays(app.keyboard(1));

  // A preview that cannot light a keyboard ends no music there.
  await show(page, '/light-sync/preview');
  await page.locator('.device-choice .ui-badge').nth(1).waitFor();
  await show(page, MUSIC_PAGE);
  await page.getByText('Running').waitFor();
  await plays(app.keyboard(1));
  // Off and on again, to show that the switch still works after the preview.
  await powerOf(page).click();
  await powerOf(page).click();
  await page.getByText('Running').waitFor();

  // Nobody is left to wonder why one of them stays as it is.
  const hint = page.getByText('This keyboard does not support Music Reactive.');
  // Asked before the unsupported keyboard is opened, so that the hint below can only come from
  // that one.
  expect(await hint.count()).toBe(0);
  await app.plugIn({ productId: 12737 });
  await show(page, '/hub');
  await page.locator('.showcase-card').nth(2).locator('.enter').click();
  await page.waitForURL(/keyboard-driver/);
  await show(page, MUSIC_PAGE);
  await hint.waitFor();
});
