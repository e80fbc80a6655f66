import { expect } from 'vitest';
import { scenario } from '../scenario';
import { EDITOR, EditorPage } from './editorPage';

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

  await editor.button('保存素材').click();
  await page.getByPlaceholder('请输入素材名称').fill('  退潮 ');
  await page.keyboard.press('Enter');
  await page.getByRole('heading', { name: '退潮' }).waitFor();
  const [first] = await editor.saved();
  const { timeline, ...rest } = JSON.parse(first.timeline);
  expect(rest).toEqual({});
  expect(timeline.keyframes.obj_1.map(({ time, properties }: { time: number; properties: { x: number } }) => [time, properties.x]))
    .toEqual([[0, 100], [250, 112.5], [1000, 300]]);

  const updated = await editor.update();
  expect(JSON.parse(updated.timeline)).toEqual(timeline);
  expect(updated.objects).toBe(first.objects);
  const id = /update\?id=(.+)/.exec(updated.path)![1];

  await page.reload();
  await page.getByRole('heading', { name: '新建素材' }).waitFor();
  await editor.handOver(id);
  await page.getByRole('heading', { name: '退潮' }).waitFor();
  expect(await page.evaluate(() => history.state.usr)).toBeNull();
  const again = await editor.update();
  expect([again.objects, again.timeline]).toEqual([updated.objects, updated.timeline]);
  await editor.add('星形', '太阳');
  await editor.layer('星形 2').waitFor();

  // Another page takes its place for a while: nothing is lost, and a material from the library asks first.
  await editor.go('/hub');
  await page.locator('.effect-creator').waitFor({ state: 'hidden' });
  await editor.handOver(id);
  await page.getByText('当前编辑器有未保存的内容').waitFor();
  await page.getByRole('button', { name: '取消' }).click();
  expect((await editor.update()).shapes.map((shape) => [shape.name, shape.data.zIndex])).toEqual([['矩形 1', 1], ['星形 2', 2]]);
});
