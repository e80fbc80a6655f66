/*
 * Draws three animated shapes through the editor page, saves and recolours them, takes the work
 * through export and import, and then compares the light on the keyboard with the preview canvas.
 * A script that runs before the page's own wraps the light engine as it is defined on the window.
 * When the test asks for a hold, the wrapper reads the canvas in the same call in which a frame
 * goes out, and repeats that frame until it is let go. So both sides can be compared at leisure,
 * however late the light arrives.
 */
import { text as textOf } from 'node:stream/consumers';
import { expect } from 'vitest';
import { elapse, show } from '../harness';
import { scenario } from '../scenario';
import type { KeySamplePoint } from '@shared/lightScene';
import { plays } from '../support/liveLight';
import { EDITOR, EditorPage } from './editorPage';
import { LIBRARY, LibraryPage } from './libraryPage';
import { PreviewPage } from './previewPage';

/** How far a light may be from the picture above it, of 255. One under the faint edge of a shape stays dark. */
const stepsFrom = (light: string) => (light === '000000' ? 10 : 3);

/** Of each light that has a key: what the stage shows there. */
type Moment = { light: number; colour: number[] }[];

declare global {
  interface Window {
    /** Keeps the next frame on the keys, and tells what the stage showed then. */
    holdLight: () => Promise<Moment>;
    letLightGo: () => void;
  }
}

/** Runs in the page before its scripts: the light can be stopped where the picture is known. */
function watchLight(): void {
  // Emptied and refilled in place when a device is added, since the sampler closes over this
  // array. Until then a look gives an empty moment.
  const keys: KeySamplePoint[] = [];
  /** A keyboard without frames would go back to its own effect: it gets this one again and again. */
  let held: Parameters<NonNullable<typeof window.lightEngine>['syncLightData']> | undefined;
  let tell: ((moment: Moment) => void) | undefined;
  const look = (): Moment => {
    // A new surface for each look, painted black first, so that transparent parts of the picture
    // count as dark keys. Drawing at 800 by 500 brings the canvas to the scale in which the key
    // centres are looked up.
    const surface = new OffscreenCanvas(800, 500).getContext('2d')!;
    const [, tree] = document.querySelectorAll<HTMLCanvasElement>('.stage-area .box > div canvas');
    surface.fillRect(0, 0, 800, 500);
    surface.drawImage(tree, 0, 0, 800, 500);
    const colourAt = (x: number, y: number) => [...surface.getImageData(Math.round(x), Math.round(y), 1, 1).data];
    // The index counts colour parts, three to a light: 6 is light 2. The fourth part of a pixel,
    // its alpha, is cut off.
    return keys.map(({ rgbIndex, centerX, centerY }) => ({
      light: rgbIndex / 3,
      colour: colourAt(centerX, centerY).slice(0, 3),
    }));
  };
  const watched = (engine: NonNullable<typeof window.lightEngine>): typeof engine => ({
    ...engine,
    addDevice(device) {
      keys.splice(0, keys.length, ...device.keyPositions);
      return engine.addDevice(device);
    },
    syncLightData(...frame) {
      // While a frame is held it goes out in place of each new one. A hold should therefore begin
      // after the last one was let go, or the old frame is sent once more while the new picture is
      // read.
      engine.syncLightData(...held ?? frame);
      if (!tell) return;
      // Kept and looked at without any await, so no other picture can be drawn in between.
      // Clearing the callback afterwards keeps later frames from replacing the held one.
      held = frame;
      tell(look());
      tell = undefined;
    },
  });
  // Taken out before the replacement below, which would otherwise call itself without end.
  const { defineProperty } = Object;
  Object.defineProperty = (target, name, descriptor) => {
    const isEngine = name === 'lightEngine';
    return defineProperty(target, name, isEngine ? { ...descriptor, value: watched(descriptor.value) } : descriptor);
  };
  window.holdLight = () =>
    new Promise((resolve) => {
      tell = resolve;
    });
  window.letLightGo = () => {
    held = undefined;
  };
}

scenario('a windmill turns, a heart breathes and a sun rises on the keys as they were drawn', {
  keyboards: ['12924'],
  route: '/hub',
  before: watchLight,
}, async (app) => {
  const editor = new EditorPage(app);
  const library = new LibraryPage(app);
  const preview = new PreviewPage(app);
  const { page } = app;
  await library.signIn();
  await show(page, EDITOR);
  const canvas = (await page.locator('.effect-creator .canvas').boundingBox())!;
  const drag = async (from: [number, number], to: [number, number]) => {
    await page.mouse.move(canvas.x + from[0], canvas.y + from[1]);
    await page.mouse.down();
    await page.mouse.move(canvas.x + to[0], canvas.y + to[1], { steps: 5 });
    await page.mouse.up();
  };
  // The space after the name keeps a label from matching a longer one that begins alike.
  const set = async (name: string, value: string) => {
    await page.locator('.properties-panel').getByRole('button', { name: new RegExp(`^${name} `) }).click();
    await page.keyboard.type(value);
    await page.keyboard.press('Enter');
  };

  await editor.add('星形', '闪光');
  await drag([485, 335], [585, 285]);
  await set('缩放', '1.8');
  await editor.button('添加').click();
  // Steps of 120 degrees, one second apart, end at 360, which must count as a whole turn and not
  // as a return to 0.
  for (const [time, angle] of [[1000, '120'], [2000, '240'], [3000, '360']] as const) {
    await editor.at(time);
    await set('旋转', angle);
    await editor.button('添加').click();
  }

  await editor.at(0);
  await editor.add('自定义', '爱心');
  await drag([400, 250], [250, 200]);
  await editor.field('填充 #').fill('#ff2040');
  await set('缩放', '2');
  await editor.button('添加').click();
  await editor.at(1500);
  await set('缩放', '4');
  await set('透明度', '30');
  await editor.button('添加').click();
  await editor.at(3000);
  await set('缩放', '2');
  await set('透明度', '100');
  await editor.button('添加').click();

  await editor.at(0);
  await editor.add('椭圆', '圆形');
  await drag([470, 320], [400, 400]);
  await editor.field('填充 #').fill('#ffcc00');
  await editor.button('添加').click();
  await editor.at(3000);
  await drag([400, 400], [400, 120]);
  await editor.button('添加').click();
  await editor.at(0);

  await editor.button('保存素材').click();
  await page.getByPlaceholder('请输入素材名称').fill('Morning');
  await page.keyboard.press('Enter');
  await page.getByRole('heading', { name: 'Morning', level: 1 }).waitFor();

  // A day later the sun rises in another colour, and is red on its way.
  await app.restart();
  await show(page, LIBRARY);
  await library.choose('Morning', '编辑');
  await editor.layer('椭圆').click();
  await editor.field('填充 #').fill('#ff6600');
  await editor.at(1500);
  await editor.field('填充 #').fill('#ff0000');
  const { timeline } = await editor.update();
  const { keyframes } = JSON.parse(timeline) as { keyframes: Record<string, { properties: { fill: string } }[]> };
  // The third list belongs to the sun, which was added last. Its end keeps the old yellow, as only
  // 0 and 1500 were recoloured.
  expect(Object.values(keyframes)[2].map(({ properties }) => properties.fill)).toEqual([
    '#ff6600',
    '#ff0000',
    '#ffcc00',
  ]);

  // The file that it is exported as leads back to it.
  await show(page, LIBRARY);
  // The wait begins before the click, or a quick download could go unnoticed.
  const file = page.waitForEvent('download');
  await library.choose('Morning', '导出');
  const exported = await textOf(await (await file).createReadStream());
  await library.press('导入AI素材');
  await page.getByLabel('预设代码').fill(exported);
  await library.press('导入素材');
  await page.getByRole('heading', { name: 'Morning (导入)', level: 1 }).waitFor();
  await plays(app.keyboard());
  const seen = new Set<string>();
  for (let moment = 0; moment < 10; moment++) {
    const colours = await page.evaluate(() => window.holdLight());
    const far = async () => {
      const lights = await preview.lights();
      // A light is six hex digits, two to a part: in ff8000 part 1 is 80, which is 128. One part
      // that is too far off is enough to report the key.
      return colours.filter(({ light, colour }) =>
        colour.some((part, at) =>
          Math.abs(part - Number.parseInt(lights[light].slice(2 * at, 2 * at + 2), 16)) > stepsFrom(lights[light])
        )
      );
    };
    // Polled, since the light may reach the keyboard after the picture was read. The held frame
    // keeps the target still meanwhile.
    await expect.poll(far).toEqual([]);
    seen.add(JSON.stringify(colours));
    await page.evaluate(() => window.letLightGo());
    await elapse(page, 270);
  }
  // A film that stood still would match at each look too, so the looks themselves must differ.
  expect(seen.size).toBeGreaterThan(5);
});
