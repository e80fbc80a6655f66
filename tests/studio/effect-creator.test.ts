import { createCanvas, loadImage } from '@napi-rs/canvas';
import { expect } from 'vitest';
import { elapse, pressByReader, pressEscape, show } from '../harness';
import { scenario } from '../scenario';
import { stored } from '../support/database';
import { EDITOR, EditorPage } from './editorPage';
import { drawn, LIBRARY, LibraryPage, listOf } from './libraryPage';
import { PREVIEW } from './previewPage';

scenario('a drawn effect is animated, saved, changed and opened again as it was', { route: EDITOR }, async (app) => {
  const editor = new EditorPage(app);
  const { page } = app;
  await editor.signIn();
  await editor.add('矩形', '基础矩形');
  await editor.field('X').fill('100');
  await editor.button('添加').click();
  await editor.at(1000);
  await editor.field('X').fill('300');
  await editor.button('添加').click();
  await editor.at(250);
  await editor.button('添加').click();
  await editor.at(0);

  // Whoever would lose a drawing does not quit by Enter.
  await page.getByRole('button', { name: 'Close', exact: true }).click();
  await page.getByRole('button', { name: 'Quit' }).waitFor();
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Cancel' }).click();

  await editor.button('保存素材').click();
  await page.getByPlaceholder('请输入素材名称').fill('  退潮 ');
  // Held for long, it would press the button that the dialog gives the focus back to.
  await page.keyboard.down('Enter');
  await editor.button('另存为').and(page.locator(':focus')).waitFor();
  await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await page.getByRole('heading', { name: '退潮', level: 1 }).waitFor();
  const [first] = await editor.saved();
  const { timeline, ...rest } = JSON.parse(first.timeline);
  expect(rest).toEqual({});
  const keyframes: { time: number; properties: { x: number } }[] = timeline.keyframes.obj_1;
  expect(keyframes.map(({ time, properties }) => [time, properties.x])).toEqual([[0, 100], [250, 112.5], [1000, 300]]);

  const updated = await editor.update();
  expect(JSON.parse(updated.timeline)).toEqual(timeline);
  expect(updated.objects).toBe(first.objects);
  const id = /update\?id=(.+)/.exec(updated.path)![1];

  await page.reload();
  await page.getByRole('heading', { name: '新建素材' }).waitFor();
  await editor.handOver(id);
  await page.getByRole('heading', { name: '退潮', level: 1 }).waitFor();
  expect(await page.evaluate(() => history.state.usr)).toBeNull();
  const again = await editor.update();
  expect([again.objects, again.timeline]).toEqual([updated.objects, updated.timeline]);

  // What plays is what was saved last.
  await show(page, PREVIEW);
  await page.getByRole('combobox', { name: '类型' }).click();
  await page.getByRole('option', { name: '动态效果' }).click();
  await page.locator('.compact-material-card', { hasText: '退潮' }).click();
  const playing = async () => JSON.stringify(await stored(page, 'userPreferences'));
  await expect.poll(playing).toContain('退潮');
  await show(page, EDITOR);
  await editor.add('星形', '太阳');
  await editor.layer('星形 2').waitFor();
  await editor.update();
  await show(page, PREVIEW);
  await expect.poll(playing).toContain('星形 2');

  // Another page takes its place for a while: nothing is lost, and a material from the library asks first.
  await show(page, EDITOR);
  await editor.field('X').fill('20');
  await show(page, '/hub');
  await page.locator('.effect-creator').waitFor({ state: 'hidden' });
  await editor.handOver(id);
  await page.getByText('当前编辑器有未保存的内容').waitFor();
  await page.getByRole('button', { name: '取消' }).click();
  expect((await editor.update()).shapes.map((shape) => [shape.name, shape.data.zIndex])).toEqual([
    ['矩形 1', 1],
    ['星形 2', 2],
  ]);

  // Without a mouse: the top layer goes down, and the focus with it.
  const readAloud = async (place: string) => {
    await page.getByText(place, { exact: true }).waitFor({ state: 'attached' });
    // The drag library listens for the next key a moment later.
    await elapse(page, 50);
  };
  await editor.layer('星形 2').locator('.grip').press('Space');
  await readAloud('1 / 2');
  await page.keyboard.press('ArrowDown');
  await readAloud('2 / 2');
  await page.keyboard.press('Space');
  await expect.poll(() => page.locator('.layer-item .name').allInnerTexts()).toEqual(['矩形 1\n矩形', '星形 2\n星形']);
  await expect.poll(() => editor.layer('星形 2').locator(':focus').count()).toBe(1);

  // Let go beside the list, a layer stays where it was.
  const list = (await page.locator('.object-list').boundingBox())!;
  for (
    const [name, x, y, order] of [
      ['矩形 1', 400, 100, ['矩形 1\n矩形', '星形 2\n星形']],
      ['星形 2', 20, -15, ['矩形 1\n矩形', '星形 2\n星形']],
      ['星形 2', 20, 10, ['星形 2\n星形', '矩形 1\n矩形']],
    ] as const
  ) {
    await editor.layer(name).locator('.grip').hover();
    await page.mouse.down();
    await page.mouse.move(list.x + x, list.y + y, { steps: 5 });
    await page.locator('.layer-item.is-floating').waitFor();
    await page.mouse.up();
    await page.locator('.layer-item.is-floating').waitFor({ state: 'detached' });
    expect(await page.locator('.layer-item .name').allInnerTexts()).toEqual(order);
  }
  // Whoever listens hears which one is selected.
  await editor.layer('星形 2').click();
  expect(await page.getByRole('button', { name: '星形 2', pressed: true }).count()).toBe(2);
});

scenario('a photograph is kept as large as the stage, a small picture as it is', { route: EDITOR }, async (app) => {
  const editor = new EditorPage(app);
  await editor.signIn();
  const input = app.page.locator('.shape-toolbar input');
  await input.setInputFiles({ name: 'broken.png', mimeType: 'image/png', buffer: Buffer.from('no picture') });
  const failure = app.page.getByRole('alertdialog', { name: '图片加载失败，请重试' });
  await failure.waitFor();
  await app.page.keyboard.press('Enter');
  await failure.waitFor({ state: 'detached' });
  const files = [[2400, 1800], [300, 150]].map(([width, height]) => {
    const canvas = createCanvas(width, height);
    canvas.getContext('2d').fillRect(0, 0, width / 2, height);
    return canvas.toBuffer('image/png');
  });
  for (const [at, height] of ['150', '100'].entries()) {
    const file = { name: 'picture.png', mimeType: 'image/png', buffer: files[at] };
    await input.setInputFiles(file);
    await expect.poll(() => editor.field('高度').inputValue()).toBe(height);
  }
  await editor.button('保存素材').click();
  await app.page.keyboard.press('Enter');
  await editor.button('更新').waitFor();
  const [photograph, small] = (await editor.update()).shapes.map(({ data }) => data.url as string);
  expect(small).toBe(`data:image/png;base64,${files[1].toString('base64')}`);

  const { width, height } = await loadImage(photograph);
  expect([width, height]).toEqual([730, 547]);
  const context = createCanvas(width, height).getContext('2d');
  context.drawImage(await loadImage(photograph), 0, 0);
  const opacityAt = (x: number) => context.getImageData(x, 300, 1, 1).data[3];
  expect([opacityAt(100), opacityAt(600)]).toEqual([255, 0]);
});

scenario('who saves by keys without being signed in gets there by keys', { route: EDITOR }, async (app) => {
  const editor = new EditorPage(app);
  const { page } = app;
  await editor.add('矩形', '基础矩形');
  await page.keyboard.press('Tab');
  await editor.button('保存素材').press('Enter');
  await page.getByPlaceholder('请输入素材名称').fill('Tide');
  await page.keyboard.press('Enter');
  await page.getByRole('alertdialog').getByText('Please sign in first').waitFor();
  // A message would be gone by now.
  await elapse(page, 5000);
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await page.waitForURL(/#\/login$/);
});

scenario('whoever draws on during a slow save, and saves again, has both works', { route: EDITOR }, async (app) => {
  const editor = new EditorPage(app);
  const library = new LibraryPage(app);
  const { page } = app;
  const name = page.getByPlaceholder('请输入素材名称');
  await editor.signIn();
  let answer = () => {};
  const answered = new Promise<void>((resolve) => (answer = resolve));
  await page.route('**/userElectronMaterials/save**', (route) => answered.then(() => route.continue()), { times: 1 });
  await editor.add('矩形', '基础矩形');
  await editor.button('保存素材').click();
  await name.fill('First');
  await page.keyboard.press('Enter');
  await library.press('取消');
  await editor.add('星形', '太阳');
  await editor.button('保存素材').click();
  await name.fill('Second');
  answer();
  // The name that is typed now stays.
  await library.told('Material saved');
  await page.keyboard.press('Enter');
  await page.getByRole('heading', { name: 'Second', level: 1 }).waitFor();
  const works = (await editor.saved()).map((saved) => [saved.name, JSON.parse(saved.objects).length]);
  expect(works).toEqual([['First', 1], ['Second', 2]]);
  expect(await editor.update()).toMatchObject({ name: 'Second', shapes: [{ type: 'rect' }, { type: 'star' }] });
});

scenario('a slow save takes no other canvas, and an update no new name', { route: '/hub' }, async (app) => {
  const editor = new EditorPage(app);
  const library = new LibraryPage(app);
  const { page } = app;
  const saveAs = async (name: string, button = '保存素材') => {
    await editor.button(button).click();
    await page.getByPlaceholder('请输入素材名称').fill(name);
    await page.keyboard.press('Enter');
  };
  await library.signIn();
  await show(page, EDITOR);
  await editor.add('矩形', '基础矩形');
  await saveAs('First');
  await page.getByRole('heading', { name: 'First', level: 1 }).waitFor();
  const { path } = await editor.update();

  await editor.button('清空').click();
  await editor.add('星形', '太阳');
  await page.getByText('Material saved').waitFor({ state: 'detached' });
  await app.onService({ trouble: { path: '/userElectronMaterials/save', delay: 4000 } });
  await editor.field('X').fill('20');
  await saveAs('Slow');
  const saved = library.told('Material saved');
  await show(page, LIBRARY);
  await library.choose('First', '编辑');
  // On a busy machine it is saved by now, and nothing is asked.
  const opened = page.getByRole('heading', { name: 'First', level: 1 });
  await page.getByRole('button', { name: '继续' }).or(opened).first().click();
  await saved;
  await page.getByRole('heading', { name: 'First', level: 1 }).waitFor();
  expect(await editor.update()).toMatchObject({ path, name: 'First', shapes: [{ type: 'rect' }] });

  await show(page, LIBRARY);
  await library.choose('First', '属性');
  await page.getByPlaceholder('请输入素材名称').fill('Renamed');
  await page.keyboard.press('Enter');
  await library.told('Properties updated');
  await library.press('音乐律动', 'radio');
  await library.card('Renamed').waitFor({ state: 'detached' });
  await show(page, EDITOR);
  await page.getByRole('heading', { name: 'Renamed', level: 1 }).waitFor();
  expect(await editor.update()).toMatchObject({ path, name: 'Renamed' });

  // Saved as another one meanwhile, it stays that when the answer to an update comes.
  await app.onService({ trouble: { path: '/userElectronMaterials/update', delay: 2500 } });
  await editor.add('椭圆', '圆形');
  await editor.update();
  await saveAs('Copy', '另存为');
  await page.getByRole('heading', { name: 'Copy', level: 1 }).waitFor();
  await editor.button('更新').and(page.locator('[aria-busy=false]')).waitFor();
  expect(await editor.update()).toMatchObject({ name: 'Copy' });

  // A new one begins with an empty canvas, and goes on when it was never saved.
  for (const layers of [0, 1]) {
    await show(page, LIBRARY);
    await library.press('创建素材');
    await page.getByRole('heading', { name: '新建素材' }).waitFor();
    expect(await page.locator('.layer-item').count()).toBe(layers);
    await editor.add('椭圆', '圆形');
  }

  // Who signs out takes the drawing along, and no step leads back to it: so that is asked about.
  const isFirstStep = () => editor.field('撤销 (Ctrl+Z)').and(page.locator(':disabled')).waitFor();
  await show(page, '/profile');
  await library.press('Sign out');
  await page.getByText('The drawing in the light studio is not saved').waitFor();
  await library.press('Cancel');
  await library.signOut({ isAsked: true });
  await library.signIn();
  await show(page, EDITOR);
  await page.getByRole('heading', { name: '新建素材' }).waitFor();
  expect(await page.locator('.layer-item').count()).toBe(0);
  await isFirstStep();

  // When the service ends the session, it waits for the same user, and for nobody else.
  const endSession = async () => {
    await app.onService({ trouble: { path: '/userElectronMaterials/page', status: 401, body: { code: 4001 } } });
    await show(page, LIBRARY);
    await page.locator('.material-library').getByText('登录后可查看我的素材').waitFor();
  };
  await editor.add('椭圆', '圆形');
  for (const [userId, layers] of [[undefined, 1], ['77', 0]] as const) {
    await endSession();
    await library.signIn(userId);
    await show(page, EDITOR);
    await page.getByRole('heading', { name: '新建素材' }).waitFor();
    expect(await page.locator('.layer-item').count()).toBe(layers);
  }

  // What is begun while nobody is signed in is there for whoever signs in to save it.
  await editor.add('星形', '太阳');
  await endSession();
  await show(page, EDITOR);
  await editor.button('清空').click();
  await editor.add('椭圆', '圆形');
  await saveAs('Mine');
  await library.press('WeChat Sign In');
  await library.signIn();
  await show(page, EDITOR);
  await editor.layer('椭圆').waitFor();
  // No step leads back to what was drawn before.
  await isFirstStep();
});

scenario(
  'undo brings back which work is drawn, and only what is not saved is asked about',
  { route: '/hub' },
  async (app) => {
    const editor = new EditorPage(app);
    const library = new LibraryPage(app);
    const { page } = app;
    const titled = (name: string) => page.locator('.effect-creator h1', { hasText: name }).waitFor();
    const edit = async (name: string) => {
      await show(page, LIBRARY);
      await library.choose(name, '编辑');
    };
    /** What the question before quitting says; Enter must not lose a drawing. */
    const isTold = async () => {
      await library.press('Close');
      await page.getByRole('button', { name: 'Quit' }).waitFor();
      const count = await page.getByText('The drawing in the light studio is not saved').count();
      await library.press('Cancel');
      // Until then Ctrl+Z would be the question's.
      await page.getByRole('button', { name: 'Quit' }).waitFor({ state: 'detached' });
      return count > 0;
    };
    await library.signIn();
    for (const [name, tool, variant] of [['One', '矩形', '基础矩形'], ['Two', '星形', '太阳']]) {
      await show(page, EDITOR);
      await editor.add(tool, variant);
      await editor.button('保存素材').click();
      await page.getByPlaceholder('请输入素材名称').fill(name);
      await page.keyboard.press('Enter');
      await titled(name);
      await editor.button('清空').click();
    }

    // The wrong card, taken back: the work before it goes on, under its own name.
    await edit('One');
    await titled('One');
    await editor.add('椭圆', '圆形');
    await edit('Two');
    await page.getByText('加载此素材将会覆盖').waitFor();
    // A press beside the question does not keep Enter from answering it.
    await page.mouse.click(9, 900);
    await page.keyboard.press('Enter');
    await titled('Two');
    // Whoever uses keys begins at its title.
    await page.locator('.effect-creator h1:focus').waitFor();
    expect(await isTold()).toBe(false);
    await page.keyboard.press('Control+z');
    await titled('One');
    expect(await isTold()).toBe(true);
    expect(await editor.update()).toMatchObject({ name: 'One', shapes: [{ type: 'rect' }, { type: 'ellipse' }] });
    await library.told('Material updated');
    await edit('Two');
    await titled('Two');

    // What the service has not taken is not saved, also when it is opened from its card.
    await app.onService({ trouble: { path: '/userElectronMaterials/update', status: 500 } });
    await editor.add('椭圆', '圆形');
    await editor.button('更新').click();
    await library.told('Failed to update material');
    await app.onService({ trouble: { path: '/userElectronMaterials/page', status: 500, times: 0 } });
    await edit('Two');
    await library.press('继续');
    await editor.layer('椭圆').waitFor();
    expect(await isTold()).toBe(true);
    await page.reload();
    await edit('Two');
    await editor.layer('椭圆').waitFor();
    expect(await isTold()).toBe(true);
    await app.onService({ heal: true });
    expect((await editor.update()).shapes).toMatchObject([{ type: 'star' }, { type: 'ellipse' }]);
    await expect.poll(isTold).toBe(false);

    // Each press on the button sends what is there, also while the one before is on its way.
    await app.onService({ trouble: { path: '/userElectronMaterials/update', delay: 3000 } });
    await editor.add('矩形', '基础矩形');
    expect((await editor.update()).shapes).toHaveLength(3);
    // The layer below comes under the second press.
    await editor.layer('矩形').getByRole('button', { name: '删除' }).dblclick();
    await editor.button('更新').click({ force: true });
    await expect.poll(async () => JSON.parse((await editor.saved()).at(-1)!.objects)).toHaveLength(2);
    await expect.poll(isTold).toBe(false);
    await app.onService({ heal: true });

    // A new one asks as well. What is deleted is a new drawing again.
    await editor.add('矩形', '基础矩形');
    await show(page, LIBRARY);
    await library.press('创建素材');
    await page.getByText('新建素材将会清空画布').waitFor();
    await library.press('取消');
    await show(page, LIBRARY);
    await library.choose('Two', '删除');
    await library.press('删除');
    await library.told('Material deleted');
    await show(page, EDITOR);
    await titled('新建素材');
    await editor.button('保存素材').waitFor();
  },
);

scenario('an update whose answer is lost was no other computer, and one without a network is kept', {
  route: EDITOR,
}, async (app) => {
  const editor = new EditorPage(app);
  const library = new LibraryPage(app);
  const { page } = app;
  await editor.signIn();
  await editor.add('矩形', '基础矩形');
  await editor.button('保存素材').click();
  await page.getByPlaceholder('请输入素材名称').fill('First');
  await page.keyboard.press('Enter');
  await page.getByRole('heading', { name: 'First', level: 1 }).waitFor();

  await editor.add('椭圆', '圆形');
  await page.route('**/userElectronMaterials/update**', async (route) => {
    await route.fetch();
    await route.abort();
  }, { times: 1 });
  await editor.button('更新').click();
  await library.told('Failed to update material');
  await editor.add('椭圆', '圆形');
  await editor.button('更新').click();
  await library.told('Material updated');

  await app.onService({ trouble: { away: true, times: 0 } });
  await editor.add('星形', '太阳');
  await page.getByText('Failed to update material').waitFor({ state: 'detached' });
  await editor.button('更新').click();
  await library.told('Failed to update material');
  await page.reload();
  await show(page, LIBRARY);
  await library.choose('First', '编辑');
  await editor.layer('星形').waitFor();
});

scenario(
  'what another computer has saved is shown, or asked about before an update',
  { route: '/hub' },
  async (app) => {
    const editor = new EditorPage(app);
    const library = new LibraryPage(app);
    const { page } = app;
    let updateTime = 1e12;
    const saveElsewhere = async (...names: string[]) => {
      const shapes = names.map((name, at) => ({ id: `obj_${at}`, type: 'rect', name, data: { width: 9, height: 9 } }));
      const data = { ...drawn(1, 'Shared'), updateTime: ++updateTime, objects: JSON.stringify(shapes) };
      const answers = { page: listOf([data]).body, findById: { code: 200, data }, update: { code: 200, data: true } };
      await app.onService({ heal: true });
      for (const [path, body] of Object.entries(answers))
        await app.onService({ trouble: { path: `/userElectronMaterials/${path}`, body, times: 0 } });
    };
    await saveElsewhere('One');
    await library.signIn();
    await library.choose('Shared', '编辑');
    await editor.layer('One').waitFor();
    await saveElsewhere('One', 'Two');
    await show(page, LIBRARY);
    await library.card('2 个图形').waitFor();
    await show(page, EDITOR);
    await editor.layer('Two').waitFor();
    // They lie in the order in which they came.
    expect(await page.locator('.layer-item .name').allInnerTexts()).toEqual(['Two\n矩形', 'One\n矩形']);

    await editor.add('椭圆', '圆形');
    await saveElsewhere('Three');
    for (const answer of ['取消', '继续']) {
      expect(await editor.saved()).toEqual([]);
      await editor.button('更新').click();
      await page.getByText('此素材已在别处修改').waitFor();
      await library.press(answer);
    }
    await library.told('Material updated');
    const [{ objects }] = await editor.saved();
    expect(JSON.parse(objects)).toMatchObject([{ name: 'One' }, { name: 'Two' }, { type: 'ellipse' }]);

    // Whoever has gone on to something else is not asked about that.
    await editor.add('椭圆', '圆形');
    await saveElsewhere('Four');
    let answer = () => {};
    const answered = new Promise<void>((resolve) => (answer = resolve));
    await page.route('**/userElectronMaterials/findById**', (route) => answered.then(() => route.continue()));
    await editor.button('更新').click();
    await editor.button('清空').click();
    await editor.add('矩形', '基础矩形');
    answer();
    await library.told('Failed to update material');
    expect(await page.getByText('此素材已在别处修改').count()).toBe(0);

    // After a start an older one may be stored here, and the list takes its time.
    await page.unrouteAll();
    await saveElsewhere('Five');
    await page.route('**/userElectronMaterials/page**', (route) => route.abort());
    await page.reload();
    await show(page, LIBRARY);
    await library.choose('Shared', '编辑');
    await editor.layer('Five').waitFor();
    await editor.add('星形', '太阳');
    expect((await editor.update()).shapes).toMatchObject([{ name: 'Five' }, { type: 'star' }]);
  },
);

scenario('panels, canvas and keys change one and the same shape', { route: EDITOR }, async (app) => {
  const editor = new EditorPage(app);
  const { page } = app;
  const shown = (name: string) => editor.field(name).inputValue();
  await editor.add('矩形', '胶囊形');

  // With the handles, in a field, on a slider, and by a value typed beside it.
  const canvas = (await page.locator('.effect-creator .canvas').boundingBox())!;
  await page.mouse.move(canvas.x + 400, canvas.y + 240);
  await page.mouse.down();
  await page.mouse.move(canvas.x + 300, canvas.y + 140, { steps: 5 });
  await page.mouse.up();
  await expect.poll(() => shown('X')).toBe('250');
  await editor.field('宽度').fill('-5');
  expect([await shown('宽度'), await shown('Y')]).toEqual(['-5', '110']);
  await editor.field('宽度').fill('90');
  await editor.field('宽度').press('ArrowRight');
  await editor.button('透明度 100%').click();
  await page.keyboard.type('50');
  await page.keyboard.press('Enter');
  await editor.button('透明度 50%').click();
  await page.keyboard.press('Enter');
  await editor.button('透明度 50%').click();
  await page.keyboard.type('30');
  await page.mouse.click(canvas.x + 5, canvas.y + 5);
  await editor.layer('矩形 1').click();
  await editor.button('透明度 30%').waitFor();
  // A colour that was not typed to its end is the last one again.
  for (const typed of ['#12ab34', '#ff']) {
    await editor.field('填充 #').press('Control+a');
    await page.keyboard.type(typed);
    await page.keyboard.press('Tab');
    expect(await shown('填充 #')).toBe('#12ab34');
  }
  await editor.button('切换到混合').click();
  await editor.button('左下 50px').waitFor();

  // One step back, whatever has the focus, and nothing was lost on the way. Behind a dialog nothing goes: there it undoes
  // what is typed.
  await elapse(page, 600);
  await editor.button('填充').click();
  await page.getByRole('dialog', { name: '填充' }).getByRole('slider').first().click();
  await expect.poll(() => shown('填充 #')).not.toBe('#12ab34');
  await page.keyboard.press('Control+z');
  await expect.poll(() => shown('填充 #')).toBe('#12ab34');
  await page.keyboard.press('Escape');
  await editor.add('星形', '闪光');
  await editor.button('保存素材').click();
  const name = page.getByPlaceholder('请输入素材名称');
  const proposed = await name.inputValue();
  await page.keyboard.insertText('My starr');
  await page.keyboard.press('Control+z');
  await expect.poll(() => name.inputValue()).toBe(proposed);
  await page.getByRole('button', { name: '取消' }).click();
  await editor.layer('星形 2').waitFor();
  await editor.field('X').press('Control+z');
  await editor.layer('星形 2').waitFor({ state: 'detached' });
  await editor.layer('矩形 1').click();
  expect([await shown('X'), await shown('宽度'), await shown('填充 #')]).toEqual(['250', '90', '#12ab34']);
  await editor.field('X').fill('7');
  await editor.button('重置属性').click();
  expect([await shown('X'), await shown('宽度')]).toEqual(['350', '150']);

  // Each drag is a step, however soon it follows the last.
  for (const [from, to] of [[400, 430], [430, 460]]) {
    await page.mouse.move(canvas.x + from, canvas.y + 240);
    await page.mouse.down();
    await page.mouse.move(canvas.x + to, canvas.y + 240, { steps: 3 });
    await page.mouse.up();
  }
  for (const x of ['410', '380', '350', '7']) {
    await expect.poll(() => shown('X')).toBe(x);
    await page.keyboard.press('Control+z');
  }

  // A handle that is drawn past the other side turns nothing over.
  await page.mouse.move(canvas.x + 340, canvas.y + 170);
  await page.mouse.down();
  await page.mouse.move(canvas.x + 200, canvas.y + 170, { steps: 5 });
  await page.mouse.up();
  await expect.poll(() => shown('宽度')).toBe('1');
  await editor.button('缩放 1.0x').waitFor();

  // A slider is one step also when the hand rests on the way.
  const slider = (await page.locator('.properties-panel').getByRole('slider', { name: '旋转' }).boundingBox())!;
  await page.mouse.move(slider.x + 45, slider.y + slider.height / 2);
  await page.mouse.down();
  await page.mouse.move(slider.x + 30, slider.y, { steps: 2 });
  await elapse(page, 700);
  await page.mouse.move(slider.x + 60, slider.y, { steps: 2 });
  await page.mouse.up();
  await page.keyboard.press('Control+z');
  await editor.button('旋转 0°').click();
  // Whoever only looks at a number changes nothing: what was undone can still come back.
  await page.keyboard.press('Enter');
  await page.keyboard.press('Control+Shift+z');
  await editor.button('旋转 0°').waitFor({ state: 'detached' });
  await editor.button('缩放 1.0x').click();
  await page.keyboard.type('1,5');
  await page.keyboard.press('Enter');
  await editor.button('缩放 1.5x').waitFor();
  // It has grown about its centre, and its corner stands elsewhere.
  const place = [await shown('X'), await shown('Y')];
  await page.mouse.click(canvas.x + 5, canvas.y + 5);
  await editor.layer('矩形 1').click();
  expect([await shown('X'), await shown('Y')]).toEqual(place);

  // Whoever sets corners one by one goes on so with the next rectangle.
  await editor.add('矩形', '混合圆角');
  await editor.add('矩形', '小圆角');
  await editor.button('右下 10px').waitFor();
});

scenario('the timeline takes times as they are meant', { route: EDITOR }, async (app) => {
  const editor = new EditorPage(app);
  const { page } = app;
  const time = () => editor.button('当前时间').textContent();
  await editor.button('添加').click();
  await page.getByText('Select a shape object first').waitFor();
  await editor.add('椭圆', '圆形');
  await editor.button('添加').click();
  const duration = editor.field('总时长');
  await duration.fill('4500');
  await duration.blur();
  // A keyframe that was put there is found by the time that the ruler tells.
  expect(await page.locator('.timeline-panel .ruler').textContent()).toContain('2.25s');
  for (const [typed, taken] of [['', '3000'], ['0', '3000'], ['200', '500'], ['45000', '30000'], ['1234', '1234']]) {
    await duration.fill(typed);
    await duration.press('Enter');
    expect(await duration.inputValue()).toBe(typed);
    await duration.blur();
    expect(await duration.inputValue()).toBe(taken);
  }
  await editor.at(9999);
  expect(await time()).toBe('1234ms');
  expect(await editor.button('裁剪').isDisabled()).toBe(true);
  // By keys the focus stays on the time.
  await editor.button('循环').press('Tab');
  for (const key of ['Enter', 'Escape']) {
    await page.keyboard.press('Enter');
    await page.keyboard.type('800');
    await page.keyboard.press(key);
    await editor.button('当前时间').and(page.locator(':focus')).waitFor();
  }
  await editor.button('当前时间').click();
  await page.keyboard.press('Delete');
  await editor.button('确认 (Enter)').click();
  expect(await time()).toBe('0ms');
  // The press that leaves the field also counts for the button behind it, which stays where it is.
  await editor.button('当前时间').click();
  await page.keyboard.type('900');
  await editor.button('裁剪').click();
  expect(await duration.inputValue()).toBe('900');
  await editor.button('添加').click();
  // Behind an end that was moved, nobody would see it.
  await duration.fill('880');
  await editor.button('更新').click();
  await editor.keyframe(880).waitFor();
  // A length that is still being typed is taken back by itself.
  await duration.fill('700');
  await duration.press('Control+z');
  expect(await duration.inputValue()).toBe('880');
  await editor.keyframe(880).waitFor();
  // So is a time, though going there is no step.
  const place = await time();
  await editor.button('当前时间').click();
  await page.keyboard.type('300');
  await page.keyboard.press('Control+z');
  expect(await time()).toBe(place);
  await editor.keyframe(880).waitFor();
  await duration.fill('900');

  // Keyframes: by menu, by key, and never from inside a field.
  await editor.keyframe(0).click({ button: 'right' });
  await page.getByRole('menuitem', { name: '复制关键帧' }).click();
  await editor.at(450);
  await page.locator('.timeline-panel').press('Control+v');
  await editor.keyframe(450).click();
  await duration.press('End');
  await duration.press('Delete');
  await editor.keyframe(450).press('Delete');
  await editor.keyframe(450).waitFor({ state: 'detached' });
  expect(await page.locator('.timeline-track .keys button').count()).toBe(2);

  // Playing lets the shape go; a drag of the playhead pauses for good.
  await editor.button('循环').click();
  await editor.button('播放').click();
  await page.getByText('选择一个对象以编辑属性').waitFor();
  // Nothing of the page flickers as the time goes past keyframes.
  await editor.layer('椭圆 1').click();
  expect(await page.locator('.effect-creator .is-due').count()).toBe(0);
  const before = await time();
  await expect.poll(time).not.toBe(before);
  await editor.button('暂停').click();
  // At the ends the playhead's label stands beside its line.
  await editor.at(450);
  const ruler = (await page.locator('.timeline-panel .ruler').boundingBox())!;
  const head = (await page.locator('.timeline-panel .playhead b').boundingBox())!;
  await page.mouse.move(head.x + head.width / 2, ruler.y + 20);
  await page.mouse.down();
  await page.mouse.move(ruler.x + ruler.width / 3, 10, { steps: 3 });
  await page.mouse.up();
  expect(await time()).toBe('300ms');
  // A click beside it is one on the ruler.
  await page.mouse.click(ruler.x + ruler.width / 3 + 8, ruler.y + 20);
  expect(parseInt((await time())!)).toBe(Math.round(300 + (900 * 8) / ruler.width));
  // Also by the triangle above the tracks.
  const line = (await page.locator('.timeline-panel .playhead > div').boundingBox())!;
  await page.mouse.move(line.x, line.y + 1);
  await page.mouse.down();
  await page.mouse.move(ruler.x + ruler.width / 2, 10, { steps: 3 });
  await page.mouse.up();
  expect(await time()).toBe('450ms');
  // A value that is still being typed belongs to the keyframe that is left.
  await editor.keyframe(880).click();
  await editor.button('透明度 100%').click();
  await page.keyboard.type('50');
  const end = (await page.locator('.timeline-panel .playhead > div').boundingBox())!;
  await page.mouse.move(end.x + end.width / 2, end.y + 1);
  await page.mouse.down();
  await page.mouse.move(ruler.x, 10, { steps: 3 });
  await page.mouse.up();
  await editor.button('透明度 100%').waitFor();
  await editor.keyframe(880).click();
  await editor.button('透明度 50%').waitFor();

  // A time that was typed counts when its field is left: what is added then stands there.
  await editor.button('当前时间').click();
  await page.keyboard.type('600');
  await editor.layer('椭圆 1').click();
  await editor.button('添加').click();
  // In a narrow window the buttons stand below one another.
  await page.setViewportSize({ width: 960, height: 540 });
  await editor.keyframe(600).click();
  // While something is asked, keys are for the question.
  await page.getByRole('button', { name: 'Close', exact: true }).click();
  const quit = page.getByRole('button', { name: 'Quit' });
  await quit.waitFor();
  await page.keyboard.press('Delete');
  await pressEscape(quit);
  await editor.button('删除').last().click();
  await editor.keyframe(600).waitFor({ state: 'detached' });
  await page.setViewportSize({ width: 1540, height: 960 });

  // A page that is hidden neither plays nor forgets.
  await editor.button('播放').click();
  await show(page, '/hub');
  await page.locator('.effect-creator').waitFor({ state: 'hidden' });
  await show(page, EDITOR);
  await editor.button('播放').waitFor();
  await editor.layer('椭圆 1').waitFor();
  await editor.button('清空').click();
  await page.getByText('Canvas cleared').waitFor();
  expect([await duration.inputValue(), await time()]).toEqual(['3000', '0ms']);

  // A press on the track lets its keyframe go, also at the same moment.
  await editor.add('椭圆', '圆形');
  const track = page.locator('.timeline-track .keys');
  const there = { position: { x: 200, y: 27 } };
  await track.click(there);
  await editor.button('添加').click();
  await editor.button('更新').waitFor();
  await track.click(there);
  await editor.button('添加').waitFor();

  // A keyframe of another shape is out of sight: no button changes it.
  await editor.at(0);
  await editor.button('添加').click();
  await editor.button('更新').waitFor();
  await editor.add('星形', '太阳');
  await editor.button('添加').waitFor();
  expect(await editor.button('删除').last().isDisabled()).toBe(true);

  // Undo is not for what lies behind a question.
  await editor.layer('椭圆').click();
  await editor.layer('椭圆').getByRole('button', { name: '复制' }).click();
  const question = page.getByRole('heading', { name: '复制图层' });
  await question.waitFor();
  await page.keyboard.press('Control+z');
  await page.getByRole('button', { name: '复制图层和关键帧' }).click();
  await question.waitFor({ state: 'detached' });
  expect(await page.locator('.layer-item').count()).toBe(3);
  // Its button is hidden by now.
  await editor.layer('椭圆').locator(':focus').waitFor();
  expect(await editor.field('X').inputValue()).toBe('420');
  await editor.keyframe(0).first().click();
  expect(await editor.field('X').inputValue()).toBe('420');

  // By mouse the nearest keyframe is taken, though a later one covers it, and of two at one place each in its turn.
  await editor.button('清空').click();
  await editor.add('椭圆', '圆形');
  await duration.fill('30000');
  for (const moment of [2000, 2050, 2200]) {
    await editor.at(moment);
    await editor.button('添加').click();
  }
  // What is changed away from them needs its own, and the page says so.
  for (const [moment, isDue] of [[1000, true], [2125, true], [2200, false], [9000, true]] as const) {
    await editor.at(moment);
    const hints = await page.locator('.effect-creator .is-due').count();
    expect([hints > 0, (await editor.button('添加').getAttribute('class'))!.includes('primary')]).toEqual([
      isDue,
      isDue,
    ]);
  }
  const press = async (moment: number, options?: Parameters<typeof page.mouse.click>[2]) => {
    const { x, y, width, height } = (await editor.keyframe(moment).boundingBox())!;
    await page.mouse.click(x + width / 2, y + height / 2, options);
  };
  const taken = async (moment: number, clickCount = 1) => {
    await press(moment, { clickCount });
    return time();
  };
  const first = await taken(2000);
  // Keys go on with it.
  await page.keyboard.press('Enter');
  expect(await time()).toBe(first);
  const second = (await taken(2000))!;
  expect([first, second].sort()).toEqual(['2000ms', '2050ms']);
  // A double click is one.
  expect([await taken(2200), await taken(2200), await taken(2000, 2)]).toEqual(['2200ms', '2200ms', first]);
  // Keys mean the one that has the focus.
  await editor.keyframe(parseInt(second)).press('Enter');
  expect(await time()).toBe(second);
  await editor.keyframe(parseInt(first!)).press('Shift+F10');
  await page.keyboard.press('Escape');
  expect(await time()).toBe(first);
  await editor.keyframe(parseInt(first!)).and(page.locator(':focus')).waitFor();
  // So does a screen reader, whose press has a place but counts no clicks.
  await pressByReader(editor.keyframe(2200));
  expect(await time()).toBe('2200ms');
  await editor.keyframe(parseInt(first!)).press('Enter');
  // The mouse opens the menu of the one that is selected.
  expect(await taken(2000)).toBe(second);
  await press(2000, { button: 'right' });
  await page.getByRole('menuitem', { name: '删除关键帧' }).click();
  await editor.keyframe(parseInt(second)).waitFor({ state: 'detached' });
  // Of three that stand a little apart it takes the one that is meant.
  const { width } = (await page.locator('.timeline-track .keys').boundingBox())!;
  const near = [0, 3, 6].map((pixels) => Math.round(5000 + (30_000 * pixels) / width));
  for (const moment of near) {
    await editor.at(moment);
    await editor.button('添加').click();
  }
  expect(await taken(near[1])).toBe(`${near[1]}ms`);
});

scenario(
  'what lacks its keyframe is never gone unsaid, and undo brings it back',
  { route: EDITOR },
  async (app) => {
    const editor = new EditorPage(app);
    const { page } = app;
    await editor.signIn();
    await editor.add('星形', '太阳');
    await editor.button('添加').click();
    await editor.field('X').fill('100');

    // With a single keyframe it stands still: the change is that one's.
    await editor.at(2000);
    await editor.field('X').fill('300');
    await editor.button('保存素材').click();
    await page.keyboard.press('Enter');
    const moved = '星形 1 has a single keyframe: the change went there, to 0 ms';
    await page.locator('.ui-toast', { hasText: 'Material saved' }).getByText(moved).waitFor();
    expect(await page.getByText(moved).count()).toBe(1);
    await editor.field('X').fill('200');
    expect(JSON.parse((await editor.update()).timeline).keyframes.obj_1).toMatchObject([{ properties: { x: 200 } }]);
    await page.locator('.ui-toast', { hasText: 'Material updated' }).getByText(moved).waitFor();
    await editor.at(1000);
    const note = page.locator('.ui-toast [data-title]', { hasText: moved });
    // Under a mouse a message stays until it is taken away.
    await note.dispatchEvent('mouseover');
    expect(await editor.field('X').inputValue()).toBe('200');
    await page.keyboard.press('Control+z');
    await note.waitFor({ state: 'detached' });
    await page.keyboard.press('Control+Shift+z');
    await expect.poll(() => editor.field('X').inputValue()).toBe('200');

    // With more it waits for its own.
    await editor.button('添加').click();
    await editor.at(2000);
    await editor.field('X').fill('500');
    await editor.button('播放').click();
    const dropped = page.getByText('A change without a keyframe was dropped. Undo brings it back');
    await dropped.dispatchEvent('mouseover');
    await page.keyboard.press('Control+z');
    await expect.poll(() => editor.field('X').inputValue()).toBe('500');
    // Whoever believed it now would take the change away.
    await dropped.waitFor({ state: 'detached' });
    const { timeline } = await editor.update();
    expect(JSON.parse(timeline).keyframes.obj_1.map(({ properties }: { properties: { x: number } }) => properties.x))
      .toEqual([200, 200, 500]);

    // Redo drops it anew, and what is undone before does not bring it back.
    await page.keyboard.press('Control+Shift+z');
    await dropped.dispatchEvent('mouseover');
    await editor.add('星形', '太阳');
    await page.keyboard.press('Control+z');
    await editor.layer('星形 2').waitFor({ state: 'detached' });
    await elapse(page, 500);
    expect(await dropped.count()).toBe(1);
    await page.keyboard.press('Control+z');
    await expect.poll(() => editor.field('X').inputValue()).toBe('500');
    await dropped.waitFor({ state: 'detached' });
  },
);
