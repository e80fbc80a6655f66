/*
 * Plays the preview through the whole program, with made-up keyboards whose traffic can be read,
 * to see what a user sees on the page and on the keys. Each scenario begins on the hub and gets
 * the app; PreviewPage fills the library, presses the cards and reads the colours of the lights,
 * while plays and rests judge by the keyboard itself whether it is lit from outside. Three things
 * decide what comes back after a reload: the database, the address of the page and a mark in
 * localStorage. As page, workers and keyboards run side by side, results are polled, and fixed
 * waits stand where something must not happen.
 */
import { expect } from 'vitest';
import { PRODUCTS } from '../../stand-ins/keyboard/products';
import { acceptUpgrade, said } from '../firmware/upgrading';
import { elapse, show, type TestApp } from '../harness';
import { scenario } from '../scenario';
import { stored } from '../support/database';
import { plays, rests } from '../support/liveLight';
import { makeUpPictures } from '../support/madeUpPictures';
import { makeUpSound } from '../support/madeUpSound';
import { requests } from '../support/wire';
import { flat, PREVIEW, PreviewPage } from './previewPage';

/**
 * Written without the hash sign, as the lights are read.
 */
const RED = 'ff0000';
const BLACK = '000000';

/**
 * Red on the left 400 units of a stage 800 wide, and no keyframes. A keyboard across the middle
 * shows red and black, one that lies wholly on the left red alone, so the colours tell where it
 * is.
 */
const leftHalf = {
  id: 'half',
  name: 'Left half',
  timeline: { duration: 3000, keyframes: {} },
  objects: [{ id: 'obj_1', type: 'rect', name: '', data: { x: 0, y: 0, width: 400, height: 500, fill: '#ff0000' } }],
};

/**
 * Puts the film into the library and opens the preview with an address that names it, so it plays
 * without a card being pressed.
 */
async function playLeftHalf(app: TestApp): Promise<PreviewPage> {
  const preview = new PreviewPage(app);
  await preview.open({ materials: [leftHalf] }, { materialId: 'half', source: 'material', scope: 'user' });
  return preview;
}

scenario('a keyboard lies where it was dragged to, also after a reload', {
  keyboards: ['12924'],
  route: '/hub',
  before: makeUpSound,
}, async (app) => {
  const preview = await playLeftHalf(app);
  const { page } = preview;
  await page.getByRole('heading', { name: 'Left half' }).waitFor();
  // Distinct colours in sorted order, so that neither the number nor the order of the keys
  // matters. Black sorts before red.
  const colours = async () => [...new Set(await preview.lights())].sort();
  await expect.poll(colours).toEqual([BLACK, RED]);
  expect(await page.evaluate(() => window.lightEngine!.getStatus())).toMatchObject({
    mode: 'keyframe',
    deviceCount: 1,
  });

  // The keyboard on the stage can also be moved with the arrow keys. As many steps back as forth
  // must bring back both colours.
  const mover = page.getByRole('slider', { name: 'Merrow 87' });
  for (let step = 0; step < 7; step++) await mover.press('Shift+ArrowLeft');
  await expect.poll(colours).toEqual([RED]);
  for (let step = 0; step < 7; step++) await mover.press('Shift+ArrowRight');
  await expect.poll(colours).toEqual([BLACK, RED]);

  const box = (await page.locator('.stage-area .box').boundingBox())!;
  // Works in coordinates of the stage box. The move goes in steps, so that the page sees a drag
  // and not a jump.
  const drag = async ([fromX, fromY]: [number, number], [toX, toY]: [number, number]) => {
    await page.mouse.move(box.x + fromX, box.y + fromY);
    await page.mouse.down();
    await page.mouse.move(box.x + toX, box.y + toY, { steps: 4 });
    await page.mouse.up();
  };
  await drag([400, 250], [50, 210]);
  await expect.poll(colours).toEqual([RED]);
  // Until this row is there the place has not been stored.
  await expect.poll(async () => (await stored<{ x: number }>(page, 'devicePositions')).length).toBe(1);
  // Whoever drags it off the stage can still take hold of it.
  await drag([50, 210], [1200, 210]);
  // Let go far to the right at 1200, the keyboard is taken hold of again at 760: it has stopped at
  // the edge of the stage.
  await expect.poll(colours).toEqual([BLACK]);
  await drag([760, 210], [-300, 210]);
  await expect.poll(colours).toEqual([RED]);
  // A place is kept half a second after the hand let go.
  await elapse(page, 700);

  await page.reload();
  // Red alone means that both the film and the place to the left have come back; in its first
  // place the keyboard would show black too.
  await expect.poll(colours).toEqual([RED]);
  // From the sidebar, and though it is no longer in the library.
  await show(page, '/hub');
  // Neither the library nor the address names the film here, so it has to come from what the
  // program has stored.
  await preview.open({}, null as never);
  await expect.poll(colours).toEqual([RED]);
  await page.getByRole('button', { name: '更多' }).click();
  await page.getByRole('menuitem', { name: '清除历史记录' }).click();
  await page.getByText('History cleared').waitFor();
  // Clearing the history empties both tables, the places as well as the last choice.
  expect([await stored(page, 'devicePositions'), await stored(page, 'userPreferences')]).toEqual([[], []]);
});

scenario('the next day a keyboard has the size that it was given, and shows what was saved last', {
  keyboards: ['12924'],
  route: '/hub',
  before: makeUpSound,
}, async (app) => {
  const preview = await playLeftHalf(app);
  const { page } = preview;
  const colours = async () => [...new Set(await preview.lights())].sort();
  await expect.poll(colours).toEqual([BLACK, RED]);
  const box = (await page.locator('.stage-area .box').boundingBox())!;
  // A keyboard has to be selected before its corners can be dragged.
  await page.mouse.click(box.x + 300, box.y + 215);
  // One corner onto the other: it can still be taken hold of.
  await page.mouse.move(box.x + 736, box.y + 363);
  await page.mouse.down();
  // Drags the lower right corner to the upper left, which would leave almost nothing of the
  // keyboard.
  await page.mouse.move(box.x + 70, box.y + 140, { steps: 4 });
  await page.mouse.up();
  await expect.poll(colours).toEqual([RED]);
  const sizes = async () =>
    (await stored<{ scaleX: number; scaleY: number }>(page, 'devicePositions'))
      .map(({ scaleX, scaleY }) => [scaleX.toFixed(1), scaleY.toFixed(1)]);
  // 0.3 is where the shrinking stops, in both directions.
  await expect.poll(sizes).toEqual([['0.3', '0.3']]);
  // Also in another port.
  await app.keyboard().unplug();
  // Another path counts as another place to keep, so a second row appears, and it has to begin
  // with the size of the first.
  await app.keyboard().plug({ newPath: true });
  await expect.poll(sizes).toEqual([['0.3', '0.3'], ['0.3', '0.3']]);

  const [{ data, ...shape }] = leftHalf.objects;
  // The same id with a new colour, as if the film had been edited. Opened without an address, the
  // preview plays the last choice, and in the library's version and not in an older copy.
  const edited = { ...leftHalf, objects: [{ ...shape, data: { ...data, fill: '#0000ff' } }] };
  await preview.open({ materials: [edited] });
  // Blue alone, without black: the small keyboard still lies in the left half.
  await expect.poll(colours).toEqual(['0000ff']);
});

scenario('presets keep their parameters, play on behind other pages, and stop with a click', {
  keyboards: ['12924'],
  args: ['--made-up-media'],
  route: '/hub',
  before: makeUpSound,
}, async (app) => {
  const preview = new PreviewPage(app);
  const { page } = preview;
  const endless = flat('endless', 'for (;;);');
  const screen = { ...flat('screen-ambience'), name: 'Screen' };
  // The presets are source text, so what they ask for is written into the text.
  screen.code = screen.code.replace('params:', "requires: { screen: { regions: 'grid' } }, params:");
  // These two fail at different times. The one draws with a name that does not exist, so it starts
  // and then fails; the other already fails in its setup and never gets to play.
  const [wrong, refused] = [flat('wrong', 'c.fillStyle = colours;'), flat('refused')];
  refused.code = refused.code.replace('return {}', 'return speed');
  await preview.open({ presets: [flat('a'), flat('b'), endless, wrong, refused, screen] });
  const told = (text: string) => page.locator('.ui-toast', { hasText: text }).waitFor();
  const first = async () => (await preview.lights())[0];
  const colour = page.getByLabel('Colour #');

  await preview.card('Preset a').click();
  await expect.poll(first).toBe(RED);
  await colour.fill('#00ff00');
  await expect.poll(first).toBe('00ff00');
  // The second preset has a parameter of the same name and must begin with its own default, not
  // with the green chosen for the first.
  await preview.card('Preset b').click();
  await expect.poll(first).toBe(RED);
  await preview.card('Preset endless').click();
  // The worker hangs, and nothing of the preset before it may stay on the keys.
  await expect.poll(first).toBe(BLACK);
  // Whoever wrote the code is told, and what cannot be loaded does not play.
  await preview.card('Preset wrong').click();
  await told("'colours' is not defined");
  // The name in the heading shows that it counts as playing in spite of the error.
  await page.getByRole('heading', { name: 'Preset wrong' }).waitFor();
  // For as long as it plays: longer than other messages stand there.
  await elapse(page, 5000);
  await told("'colours' is not defined");
  await preview.card('Preset refused').click();
  await told("'speed' is not defined");
  // The message belongs to what plays and goes with it.
  await page.locator('.ui-toast', { hasText: 'colours' }).waitFor({ state: 'detached' });
  // This heading stands there when nothing plays.
  await page.getByRole('heading', { name: '预览' }).waitFor();
  await app.onDesktop({ screen: ['#c86432'] });
  await preview.card('screen-ambience').click();
  await expect.poll(first).toBe('d46025');
  await preview.card('Preset a').click();
  // The green chosen before four other presets were played is still there.
  await expect.poll(first).toBe('00ff00');

  await show(page, '/hub');
  await page.locator('.material-preview').waitFor({ state: 'hidden' });
  // Off the page, the keyboard goes on being lit.
  await plays(app.keyboard());
  await show(page, PREVIEW);
  await expect.poll(first).toBe('00ff00');
  await colour.fill('#0000ff');
  // The way back carries what it was when it was picked, and does not begin it anew.
  const playing = () => page.workers().find((worker) => worker.url().includes('imperativePreset'));
  const before = playing();
  await page.goBack();
  await page.goBack();
  await page.locator('.material-preview').waitFor();
  await expect.poll(first).toBe('0000ff');
  expect(playing()).toBe(before);
  // Back to the default, red, after green and blue.
  await preview.button('重置').click();
  await expect.poll(first).toBe(RED);

  // A press on the card of what plays ends it.
  await preview.card('Preset a').click();
  await page.getByRole('heading', { name: '预览' }).waitFor();
  // The keyboard has its own light back.
  await rests(app.keyboard());
  // What was ended stays so.
  await show(page, '/hub');
  // The preview is opened once more by its address, and the ended preset must not start again.
  await page.locator('.material-preview').waitFor({ state: 'hidden' });
  await preview.comeWith();
  await page.locator('.material-preview').waitFor();
  await elapse(page, 300);
  expect(await preview.button('音频已开启').count()).toBe(0);
  // Only the light of the keyboards goes on.
  await expect.poll(() => page.workers().filter((worker) => worker.url().includes('imperativePreset')).length).toBe(0);
  // An address that names something which is not there leads to a message and back to the library.
  await preview.comeWith({ materialId: 'gone', source: 'material', scope: 'user' });
  await page.getByText('Material not found').waitFor();
  await page.waitForURL(/#\/light-sync\/library$/);
});

scenario(
  'who has tuned an edited preset finds his own choice, and the new defaults',
  { route: '/hub' },
  async (app) => {
    const preview = new PreviewPage(app);
    const { page } = preview;
    // Adds a second parameter to the same preset. The first closing bracket in the code ends its
    // list of parameters, and that is where it goes in.
    const edited = (colour: string) => {
      const second = `, { key: 'second', name: 'Second', type: 'color', default: '${colour}' }]`;
      const preset = flat('a');
      return { presets: [{ ...preset, code: preset.code.replace(']', second) }] };
    };
    const colours = () => Promise.all(['Colour #', 'Second #'].map((name) => page.getByLabel(name).inputValue()));
    await preview.open(edited('#111111'));
    await preview.card('Preset a').click();
    await page.getByLabel('Colour #').fill('#00ff00');
    await elapse(page, 300);
    await preview.open(edited('#222222'));
    // The chosen colour is kept, while the second, which nobody has touched, follows the new
    // default from #111111 to #222222.
    await expect.poll(colours).toEqual(['#00ff00', '#222222']);
    // What played last, and the same from its card.
    await preview.card('Preset a').click();
    await page.getByRole('heading', { name: '预览' }).waitFor();
    await preview.card('Preset a').click();
    await expect.poll(colours).toEqual(['#00ff00', '#222222']);
  },
);

scenario('a preset that a page did not survive waits for somebody to choose it', { route: '/hub' }, async (app) => {
  // Reads app.page at each call, because the page in use changes when one is killed.
  const workers = () => app.page.workers().filter((worker) => worker.url().includes('imperativePreset')).length;
  const preview = new PreviewPage(app);
  await preview.open({ presets: [flat('a'), flat('b')] });
  await preview.card('Preset a').click();
  await expect.poll(workers).toBe(1);
  // Left in this way the page is in order, and so after the reload the preset plays again by
  // itself.
  await show(app.page, '/hub');
  await app.page.reload();
  await show(app.page, PREVIEW);
  await expect.poll(workers).toBe(1);
  expect(await preview.card('Preset a').getAttribute('aria-pressed')).toBe('true');

  // However long it has played.
  await elapse(app.page, 1000);
  // Now the page dies while the preset plays, and the mark that it was playing stays behind.
  await app.killPage();
  const { card } = new PreviewPage(app);
  // Nor does it play when that page, which never played it, was left in order.
  for (let start = 0; start < 2; start++) {
    await app.page.reload();
    await show(app.page, PREVIEW);
    await card('Preset a').waitFor();
    // Time in which it could wrongly start. A poll for 0 would be content at once.
    await app.page.waitForTimeout(300);
    expect(workers()).toBe(0);
  }
  // Chosen by hand, it plays in spite of the mark.
  await card('Preset a').click();
  await expect.poll(workers).toBe(1);
});

scenario('so does a film, unless it was seen whole or its page left in order', { route: '/hub' }, async (app) => {
  // With 1e6 ms, more than a quarter of an hour, the long film never gets to its end here, and the
  // short one does after a tenth of a second.
  const film = (id: string, duration: number) => ({ ...leftHalf, id, name: id, timeline: { duration, keyframes: {} } });
  await new PreviewPage(app).open({ materials: [film('long', 1e6), film('short', 100)] });
  const mark = () => app.page.evaluate(() => localStorage.getItem('preset-being-played'));
  // Presses the card and waits for two notes: the mark in localStorage and the row in the
  // database. A page killed between the two would bring back the choice before this one.
  const choose = async (name: string, noted: string) => {
    await new PreviewPage(app).card(name).click();
    await expect.poll(mark).toBe(noted);
    // A page that dies before the database has it plays the last one again.
    await expect.poll(() => stored(app.page, 'userPreferences')).toMatchObject([{ materialId: name }]);
  };
  // Hides the imported helper of the same name within this scenario: here it looks at the heading,
  // not at a keyboard.
  const plays = (name: string) => app.page.getByRole('heading', { name }).waitFor();
  // The card is there and the heading still says that nothing plays, also after a while.
  const waits = async () => {
    await new PreviewPage(app).card('long').waitFor();
    await elapse(app.page, 300);
    await plays('预览');
  };
  // Writes a mark by hand, as if an earlier page had left it, and then starts the page again in
  // the usual way. If a film is playing meanwhile, going to the hub can still change that mark.
  const startAgain = async (noted: string) => {
    await app.page.evaluate((text) => localStorage.setItem('preset-being-played', text), noted);
    await show(app.page, '/hub');
    await app.page.reload();
    await show(app.page, PREVIEW);
  };
  // Seen whole, the short film may come back even after its page was killed.
  await choose('short', 'seen whole short');
  await app.killPage();
  await show(app.page, PREVIEW);
  await plays('short');

  // The long one was cut off in the middle, so it waits, although the address names it as well.
  await choose('long', 'long');
  await app.killPage();
  // It may be loaded again where it was.
  await new PreviewPage(app).comeWith({ materialId: 'long', source: 'material', scope: 'user' });
  await waits();
  // A browser that was killed, too, has lost what it stored last.
  await startAgain('survived short');
  await waits();
  // As an older version left it.
  await startAgain('');
  await plays('long');
  // The film is playing this time, so going to the hub turns the bare mark into 'survived long',
  // and the reload is free to play it.
  await startAgain('long');
  await plays('long');
  // Nor does anything speak against what nobody watches.
  await expect.poll(mark).toBe('long');
  await show(app.page, '/hub');
  await expect.poll(mark).toBe('survived long');
  // One that was seen whole may be cut short.
  await startAgain('seen whole long');
  await plays('long');
  await app.killPage();
  await show(app.page, PREVIEW);
  await plays('long');
  // After the killed page the mark is the bare name again, as when a film is chosen for the first
  // time.
  await expect.poll(mark).toBe('long');
});

const loud = flat('loud');
// Says in its own text that it needs sound; the same drawing without this never asks for any.
loud.code = loud.code.replace('params:', 'requires: { audio: true }, params:');

scenario('where the user would be asked to share something, only a preset that uses it asks, and once', {
  route: '/hub',
  before: makeUpSound,
}, async (app) => {
  const preview = new PreviewPage(app);
  const { page } = preview;
  await preview.open({ presets: [flat('quiet'), loud] });
  // Counts the streams ever given out, the ended ones too, so it can only grow. One more would
  // mean that the user had been asked again.
  const asked = () => page.evaluate(() => window.madeUpSound.streams.length);
  await preview.card('Preset quiet').click();
  await page.getByRole('heading', { name: 'Preset quiet' }).waitFor();
  expect(await asked()).toBe(0);
  await preview.card('Preset loud').click();
  await preview.button('音频已开启').waitFor();
  await show(page, '/hub');
  await page.locator('.material-preview').waitFor({ state: 'hidden' });
  await show(page, PREVIEW);
  await preview.button('音频已开启').waitFor();
  // Away to the hub and back, the sound is still the one that was granted before.
  expect(await asked()).toBe(1);
  // What is recorded can be ended, whatever plays by now.
  await preview.card('Preset quiet').click();
  await page.getByRole('heading', { name: 'Preset quiet' }).waitFor();
  // The button is there although the preset that plays now needs no sound, and it has to end the
  // track itself.
  await preview.button('音频已开启').click();
  await expect.poll(() => page.evaluate(() => window.madeUpSound.streams[0].getAudioTracks()[0].readyState)).toBe(
    'ended',
  );
});

scenario('behind other pages nothing goes on that no keyboard shows', {
  args: ['--made-up-media'],
  // Nobody knows where its lights are.
  keyboards: ['12819'],
  route: '/hub',
  before: makeUpSound,
}, async (app) => {
  const preview = new PreviewPage(app);
  const { page } = preview;
  // Starts the camera in its setup, as a preset of the user would. The code text is changed in
  // place once more.
  const camera = flat('film');
  camera.code = camera.code.replace('setup() {', 'setup() { __LV_CAMERA_PRESET__.cameraCapturerService.start();')
    .replace('canvas2d: true,', '');
  await preview.open({ presets: [loud, camera, flat('camera-ambience'), flat('quiet')], materials: [leftHalf] });
  // Counts the workers that keep time for the light; when there are none, nothing is being played
  // for a keyboard or for the stage.
  const timers = () => page.workers().filter((worker) => worker.url().includes('lightSync')).length;
  // The second half of a double click does not stop it.
  await preview.card('Preset loud').dblclick();
  await preview.button('音频已开启').waitFor();
  await expect.poll(timers).toBe(3);
  // The lights of this keyboard cannot be shown, so once the page is hidden nobody sees the preset
  // and its timers have to end.
  await show(page, '/hub');
  await expect.poll(timers).toBe(0);
  await show(page, PREVIEW);
  await preview.button('音频已开启').waitFor();
  await expect.poll(timers).toBe(3);
  await page.getByRole('heading', { name: 'Preset loud' }).waitFor();
  // The page counts as visible in the tray too.
  await page.evaluate(() => window.windowBridge!.minimize());
  await expect.poll(timers).toBe(0);
  // Starting the program a second time brings the window back, and the timers with it.
  await app.onDesktop({ fire: 'second-instance' });
  await expect.poll(timers).toBe(3);

  // Where no sound is needed, there is no button to end the listening.
  const sounds = () =>
    page.evaluate(() => window.madeUpSound.streams.map((stream) => stream.getAudioTracks()[0]!.readyState));
  await preview.card('Left half').click();
  // The film on the left half hears nothing, so the listening ends when it takes over.
  await expect.poll(sounds).not.toContain('live');
  // Nor does anybody listen for what has no use for it.
  await preview.card('Preset quiet').click();
  await page.getByRole('heading', { name: 'Preset quiet' }).waitFor();
  await elapse(page, 300);
  // The quiet preset must not begin to listen a moment later either.
  expect(await sounds()).not.toContain('live');
  await preview.card('Preset loud').click();
  await preview.button('音频已开启').waitFor();
  await preview.card('Preset quiet').click();
  await expect.poll(sounds).not.toContain('live');
  await preview.card('Preset loud').click();
  await preview.button('音频已开启').waitFor();

  // Started again while the last sound still ends, and stopped before the new one is there.
  const { length } = await sounds();
  await page.evaluate(() => {
    // A sound that never finishes closing holds the old capture in its ending for as long as the
    // test needs.
    AudioContext.prototype.close = () => new Promise(() => {});
    // The browser's method has to be called on its own object, hence the bind.
    const capture = navigator.mediaDevices.getDisplayMedia.bind(navigator.mediaDevices);
    // Holds the answer back until the test calls answerNow. That the function stands on the window
    // also shows that a request is open.
    navigator.mediaDevices.getDisplayMedia = async () => {
      await new Promise<void>((resolve) => {
        Object.assign(window, { answerNow: resolve });
      });
      return capture();
    };
  });
  await preview.button('音频已开启').click();
  // Two presses in two tasks: the first ends the preset, the second begins it again while the old
  // sound is still closing.
  await preview.card('Preset loud').evaluate((card: HTMLElement) => {
    card.click();
    // No press comes sooner.
    return scheduler.postTask(() => card.click(), { priority: 'user-blocking' });
  });
  await page.waitForFunction(() => 'answerNow' in window);
  // Ends the preset before its sound has been granted. Enter on the card does the same as a click.
  await preview.card('Preset loud').press('Enter');
  await page.getByRole('heading', { name: '预览' }).waitFor();
  await page.evaluate(() => (window as unknown as { answerNow(): void }).answerNow());
  // The stream arrives after the end, and its track has to be stopped at once instead of being
  // left to listen.
  await expect.poll(async () => (await sounds())[length]).toBe('ended');

  // The camera gets its pictures only here; the steps before needed none.
  await page.evaluate(makeUpPictures);
  const cameras = () =>
    page.evaluate(() => window.madeUpPictures.tracks.filter(({ readyState }) => readyState === 'live').length);
  // One preset of the user and one of the program itself. Both have to give the camera back while
  // the page is hidden and take it again on return.
  for (const name of ['Preset film', 'Preset camera-ambience']) {
    await preview.card(name).click();
    await expect.poll(cameras).toBe(1);
    await show(page, '/hub');
    await expect.poll(cameras).toBe(0);
    await show(page, PREVIEW);
    await expect.poll(cameras).toBe(1);
  }
  // Nobody films for the next one.
  await preview.card('Preset quiet').click();
  // Checked on the way out and on the way in, because coming back is when a camera might be
  // switched on for the preset before.
  for (const path of ['/hub', PREVIEW]) {
    await show(page, path);
    await expect.poll(cameras).toBe(0);
  }
  await elapse(page, 300);
  expect(await cameras()).toBe(0);
});

scenario('music stays on the keys when the headset is pulled out, and its end takes nobody from where he works', {
  args: ['--made-up-media'],
  keyboards: ['12924'],
  route: '/hub',
  before: makeUpSound,
}, async (app) => {
  const preview = new PreviewPage(app);
  const { page } = preview;
  // Red as long as the preset is given sound and black without, so the first light tells whether
  // the music arrives.
  const music = flat('music', "c.fillStyle = input.audio ? '#ff0000' : '#000000'; c.fillRect(0, 0, 800, 500);");
  music.code = music.code.replace('params:', 'requires: { audio: true }, params:');
  await preview.open({ presets: [music] });
  const first = async () => (await preview.lights())[0];
  const heard = () => page.evaluate(() => window.madeUpSound.streams.length);
  await preview.card('Preset music').click();
  await expect.poll(first).toBe(RED);
  await show(page, '/hub');
  await page.locator('.material-preview').waitFor({ state: 'hidden' });
  // By the standard stop() ends a track without any event, so the event is sent by hand, as it
  // would come when a device is pulled out.
  await page.evaluate(() => {
    const [track] = window.madeUpSound.streams[0].getAudioTracks();
    track.stop();
    track.dispatchEvent(new Event('ended'));
  });
  // A second stream has been taken up although the preview is hidden behind the hub.
  await expect.poll(heard).toBe(2);
  await expect.poll(first).toBe(RED);

  const worker = page.workers().find((each) => each.url().includes('imperativePreset'))!;
  // Hangs the worker for good. The call never comes back, so it is not awaited, and the error when
  // the worker is ended is swallowed.
  worker.evaluate('for (;;);').catch(() => {});
  await page.getByText('预设没有响应，已停止').waitFor();
  await elapse(page, 300);
  // The end is told by a message, and the user stays on the hub where he was.
  expect(page.url()).toMatch(/#\/hub$/);
  await show(page, PREVIEW);
  await page.getByRole('heading', { name: '预览' }).waitFor();

  // Whoever switches the sound off means it.
  await preview.card('Preset music').click();
  await expect.poll(first).toBe(RED);
  await preview.button('音频已开启').click();
  await expect.poll(first).toBe(BLACK);
  // The wait is far longer than it takes to take up a new stream, so a capture that restarts after
  // the button was pressed would be seen.
  const before = await heard();
  await elapse(page, 1500);
  expect([await heard(), await first()]).toEqual([before, BLACK]);
});

scenario('keyboards come and go while one that is silent holds nobody up', {
  keyboards: ['12924', '12924', '12819'],
  route: '/hub',
  before: makeUpSound,
}, async (app) => {
  const preview = await playLeftHalf(app);
  const { page } = preview;
  await plays(app.keyboard(1));
  // One whose lights nobody knows is drawn, and left alone.
  expect((await app.keyboard(2).light()).frames).toBe(0);

  await app.keyboard(0).fault({ command: '1d', act: 'silent', times: 0 });
  // Each keyboard has a clock of its own, so the start of the count is noted for each of them.
  const since = await Promise.all([0, 1].map((id) => app.keyboard(id).now()));
  // Held up, one would get as little as the other.
  await expect.poll(async () => {
    const [silent, other] = await Promise.all(
      since.map(async (from, id) => requests(await app.keyboard(id).log(from), /1d/).length),
    );
    // The silent one must still be tried more than once, and the other get over ten times as many
    // frames: with 2 for the one, at least 21 for the other.
    return silent! > 1 && other! > 10 * silent!;
  }).toBe(true);

  await app.keyboard(0).unplug();
  const selector = page.locator('.device-choice');
  // The keyboard that was pulled out is gone from the choice; the other two stay, also the one
  // that is not lit.
  await expect.poll(() => selector.locator('.ui-badge').allInnerTexts()).toEqual([
    'Merrow 87',
    'Merrow 87 with 104 lights',
  ]);
  await plays(app.keyboard(1));
  // Whoever selects all means those that are away, too.
  await selector.getByRole('button', { name: /^移除/ }).first().click();
  await selector.getByRole('button', { name: '选择设备' }).click();
  await page.getByRole('button', { name: '全选' }).click();
  await page.keyboard.press('Escape');
  // From here on it answers again; still silent it could not be seen to play.
  await app.keyboard(0).heal();
  // Behind other pages, and in another port.
  await show(page, '/hub');
  // It was away when all were selected and comes back at another port, with the preview hidden,
  // and still has to be lit.
  await app.keyboard(0).plug({ newPath: true });
  await plays(app.keyboard(0));
  await plays(app.keyboard(1));
  await show(page, PREVIEW);
  await selector.getByRole('button', { name: '选择设备' }).click();
  await page.getByRole('button', { name: '清空' }).click();
  await expect.poll(async () => (await page.evaluate(() => window.lightEngine!.getStatus())).deviceCount).toBe(0);
  // With nothing chosen both get their own light back.
  for (const id of [0, 1]) await rests(app.keyboard(id));
  // One worker is left for the preview that is still shown on the page.
  expect(page.workers().filter((worker) => worker.url().includes('lightSync')).length).toBe(1);
});

scenario('the preview gives way to whoever needs its keyboard alone, and comes back', {
  keyboards: ['12924', '12924'],
  route: '/hub',
  before: makeUpSound,
}, async (app) => {
  const preview = await playLeftHalf(app);
  const { page } = preview;
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  // Showing the preview is enough to take the keyboard back, and both colours on the first one
  // prove that the film is there.
  const comesBack = async () => {
    await show(page, PREVIEW);
    await expect.poll(async () => new Set(await preview.lights())).toEqual(new Set([RED, BLACK]));
  };
  /** Any other page takes the next keyboard when the one in use is pulled out. */
  const toHub = async () => {
    await show(page, '/hub');
    await page.getByRole('button', { name: /^Open controls/ }).first().waitFor();
  };
  /** Until the preview has taken it up again. */
  const replug = async (newPath: boolean) => {
    const lit = async () => (await page.evaluate(() => window.lightEngine!.getStatus())).deviceCount;
    // The count is read before the unplugging, and the badge has to go before the keyboard is
    // plugged in again. Otherwise the poll below could meet the old count and pass before the loss
    // was noticed.
    const before = await lit();
    await app.keyboard().unplug();
    await page.locator('.device-choice .ui-badge').nth(1).waitFor({ state: 'detached' });
    await app.keyboard().plug({ newPath });
    await expect.poll(lit).toBeGreaterThanOrEqual(before);
  };
  await plays(app.keyboard());

  const choose = async (effect: string) => {
    await show(page, '/keyboard-driver/light-effect');
    await page.getByRole('radio', { name: effect, exact: true }).click();
  };
  // The second byte of area 14 holds the number of the chosen effect: 3 after Vortex Spin, 2 after
  // Neon Glow.
  const holdsEffect = (value: number) => expect.poll(async () => (await app.keyboard().area('14'))[1]).toBe(value);

  await show(page, '/keyboard-driver/axis');
  await page.getByRole('switch', { name: 'Travel Test' }).click();
  // The question names the preview as the one that has the keyboard now.
  await page.getByRole('alertdialog').getByText('currently using Material Preview').waitFor();
  await press('Continue');
  // Only the keyboard that is tested is given up; the film goes on upon the second.
  await rests(app.keyboard());
  await plays(app.keyboard(1));
  // The preview still waits, and so it is in nobody's way.
  await choose('Vortex Spin');
  await holdsEffect(3);
  await show(page, '/light-sync/music');
  // Music takes the keyboard without a question, because the preview has already given way.
  await page.getByRole('switch', { name: 'Music Reactive' }).click();
  await plays(app.keyboard());
  // Until it is shown, the music plays on.
  await comesBack();

  await choose('Neon Glow');
  // This time the preview is back on the keyboard, so the change of effect has to be confirmed.
  await press('Confirm Switch');
  await holdsEffect(2);
  await rests(app.keyboard());
  // After the choice of an effect the preview keeps away, whether the keyboard returns to its old
  // port or to a new one. It comes back when it is shown.
  for (const newPath of [false, true]) {
    await replug(newPath);
    await rests(app.keyboard());
  }
  await plays(app.keyboard(1));
  await comesBack();
  await toHub();
  // Now that the preview has the keyboard again, it also keeps it through an unplugging.
  await replug(false);
  await plays(app.keyboard());

  await show(page, '/light-sync/music');
  await page.getByRole('switch', { name: 'Music Reactive' }).click();
  // The music has to ask, since the preview is on the keyboard.
  await press('Enable');
  await page.getByText('Running').waitFor();
  await toHub();
  // The keyboard comes back at another port, and this time it is the music that takes it up again.
  await replug(true);
  await plays(app.keyboard());
  await show(page, '/light-sync/music');
  await page.getByText('Running').waitFor();
  await plays(app.keyboard());
  // Through all of this the film on the second keyboard goes on.
  await plays(app.keyboard(1));
  await comesBack();
  await show(page, '/light-sync/music');
  // The preview took the keyboard back when it was shown, and that ends the music for good instead
  // of pausing it.
  await page.getByText('Stopped').waitFor();
  await plays(app.keyboard());
});

scenario('a film leaves its keyboard alone while that takes new firmware, and is back then', {
  keyboards: ['12700'],
  args: ['--firmware'],
  route: '/hub',
}, async (app) => {
  await playLeftHalf(app);
  await plays(app.keyboard());
  await acceptUpgrade(app);
  const question = app.page.getByRole('alertdialog', { name: 'Confirm before updating' });
  await question.getByRole('button', { name: 'Confirm' }).click();
  // Whoever looks at the window again disturbs nothing.
  await app.page.evaluate(() => window.windowBridge!.minimize());
  await app.onDesktop({ fire: 'second-instance' });
  await said(app, 'Firmware upgrade complete');
  // What the host sent, without the answers of the keyboard, in the order of the log.
  const sent = (await app.keyboard().log()).filter(({ from }) => from === 'host').map(({ hex }) => hex);
  const isStep = (hex: string) => hex.startsWith('0a');
  // From the first step of the upgrade to the last. Light frames before and after it are allowed
  // and must not count.
  const upgrade = sent.slice(sent.findIndex(isStep), sent.findLastIndex(isStep));
  // The length comes first: in an empty or very short list the absence of light frames would prove
  // nothing.
  expect([upgrade.length > 1000, upgrade.filter((hex) => hex.startsWith('061d'))]).toEqual([true, []]);
  // The film comes back by itself, without the preview being opened again.
  await plays(app.keyboard());
});

scenario('a keyboard that shows no music goes on with its film when some is turned on', {
  keyboards: ['12737'],
  route: '/hub',
  before: makeUpSound,
}, async (app) => {
  const { page } = await playLeftHalf(app);
  await show(page, '/light-sync/music');
  await page.getByText('This keyboard does not support Music Reactive.').waitFor();
  await page.getByRole('switch', { name: 'Music Reactive' }).click();
  // The music counts as running although this keyboard cannot show it, and so it must not take the
  // film's place there.
  await page.getByText('Running').waitFor();
  await plays(app.keyboard());
  // Also when something is changed there.
  await show(page, '/keyboard-driver/performance');
  await page.locator('#performance-win-lock').click();
  // Waits until the changed setting has reached the keyboard, since only then could it have
  // disturbed either of the two.
  await expect.poll(async () => requests(await app.keyboard().log(), /15/).length).toBeGreaterThan(0);
  await show(page, '/light-sync/music');
  await elapse(page, 300);
  await page.getByText('Running').waitFor();
});

scenario('music on one keyboard and the preview on another do not disturb each other', {
  keyboards: ['12924', '12924'],
  route: '/hub',
  before: makeUpSound,
}, async (app) => {
  const preview = await playLeftHalf(app);
  const { page } = preview;
  await plays(app.keyboard());
  // Takes the first keyboard out of the preview and so leaves it to the music, while the second
  // keeps the film.
  await page.getByRole('button', { name: /^移除/ }).first().click();
  await rests(app.keyboard());

  await show(page, '/light-sync/music');
  await page.getByRole('switch', { name: 'Music Reactive' }).click();
  await plays(app.keyboard());
  const seen = new Set<string>();
  // The film stands still, so thirty looks at the second keyboard must give one and the same
  // picture. Music that strayed there would change it.
  for (let look = 0; look < 30; look++) seen.add((await preview.lights(1)).join(''));
  expect(seen.size).toBe(1);
  await plays(app.keyboard(1));

  await show(page, PREVIEW);
  // The film was playing, so this press ends it.
  await preview.card('Left half').click();
  await rests(app.keyboard(1));
  // Whoever just looks at his keyboard on the stage keeps the music.
  await page.locator('.device-choice').getByRole('button', { name: '选择设备' }).click();
  await page.getByRole('button', { name: '全选' }).click();
  await page.keyboard.press('Escape');
  await expect.poll(async () => (await page.evaluate(() => window.lightEngine!.getStatus())).deviceCount).toBe(3);
  await plays(app.keyboard());
  // Only now does a film want the keyboard, and the music has to yield and is stopped.
  await preview.card('Left half').click();
  await expect.poll(async () => new Set(await preview.lights())).toEqual(new Set([RED, BLACK]));
  await show(page, '/light-sync/music');
  await page.getByText('Stopped').waitFor();
});

scenario('music that goes with its user ends where a film plays', {
  keyboards: ['12924', '12913'],
  route: '/hub',
  before: makeUpSound,
}, async (app) => {
  const { page } = await playLeftHalf(app);
  await plays(app.keyboard(1));
  await page.getByRole('button', { name: '移除 Merrow 87' }).click();
  await rests(app.keyboard());
  await show(page, '/light-sync/music');
  await page.getByRole('switch', { name: 'Music Reactive' }).click();
  // From here the music is on the first keyboard and the film on the second.
  await plays(app.keyboard());

  await show(page, '/keyboard-driver/light-effect');
  // Music follows the keyboard that the user switches to. That one is taken by the film, so the
  // music ends instead of pushing it aside.
  await page.locator('.device-switcher').click();
  await page.getByRole('option', { name: 'Merrow 80 8K' }).click();
  await rests(app.keyboard());
  await plays(app.keyboard(1));
  await show(page, '/light-sync/music');
  await page.getByText('Stopped').waitFor();
});

scenario('a calibration of the colours has its keyboard alone, and the preview comes back', {
  route: '/hub',
}, async (app) => {
  // It has one light a key, like its plain sister, and their colours can be calibrated.
  await app.plugIn({ productId: 12819, info: PRODUCTS[12924]!.info });
  const { page } = await playLeftHalf(app);
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await plays(app.keyboard());
  await show(page, '/keyboard-driver/light-effect');
  await press('Color Calibration');
  // The list has to be exactly this one entry: nothing else is using the keyboard.
  expect(await page.getByRole('alertdialog').getByRole('listitem').allTextContents()).toEqual(['Material Preview']);
  await press('Stop and Continue');
  await press('Start Calibration');
  await press('Looks Correct');
  // The calibration has the keyboard, and the light of the film is off it.
  await rests(app.keyboard());
  // Nothing plays for nobody.
  await expect.poll(() => page.workers().filter((worker) => worker.url().includes('lightSync')).length).toBe(0);
  // The preview still waits: nothing is to be stopped once more.
  await show(page, '/keyboard-driver/performance');
  await page.getByRole('switch').first().waitFor();
  await show(page, '/keyboard-driver/light-effect');
  await press('Color Calibration');
  // Follows directly on the first press. Had the preview taken the keyboard up again in between,
  // the question whether to stop it would stand in the way.
  await press('Start Calibration');
  // Leaving for the preview in the middle of a calibration gives the keyboard back to the film.
  await show(page, PREVIEW);
  await plays(app.keyboard());
});
