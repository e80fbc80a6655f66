/*
 * Plays whole visits to the material library in a real page, from signing in to light on a
 * keyboard, and checks three sides: what the page shows, what the service was asked, and what the
 * keys do. LibraryPage counts the presses that go through press and play, and reads the calls
 * noted by the service. Trouble for the service is armed before the step that should meet it, and
 * heal ends an outage. Steps build on each other within a scenario, so a card renamed or deleted
 * early is expected that way later on.
 */
import { expect } from 'vitest';
import type { Locator } from 'playwright-core';
import { imperativePresets } from '@/pages/lightSync/data/imperativePresets';
import { elapse, pressEscape, show } from '../harness';
import { scenario } from '../scenario';
import { stored } from '../support/database';
import { plays, rests } from '../support/liveLight';
import { makeUpSound } from '../support/madeUpSound';
import { EditorPage } from './editorPage';
import { drawn, LIBRARY, LibraryPage, listOf } from './libraryPage';
import { PREVIEW, PreviewPage } from './previewPage';

/**
 * Makes the text of a preset as a user would paste it. The name goes through JSON.stringify, so
 * quotes in it cannot break the literal. One colour fills the whole stage of 800 by 500, so a key
 * has to show exactly the parameter: '#ff0000' is awaited as 'ff0000'.
 */
const code = (name: string, colour = '#ff0000') => `{
  id: 'flat', name: ${JSON.stringify(name)}, icon: '🔴', category: 'rhythm', mode: 'imperative', canvas2d: true,
  params: [{ key: 'colour', name: 'Colour', type: 'color', default: '${colour}' }],
  setup: () => ({}),
  render({ canvas2d: c }, state, input, params) { c.fillStyle = params.colour; c.fillRect(0, 0, 800, 500); },
}`;
/**
 * The start of whatever picture() makes. Its length is therefore the smallest size that can be
 * asked for.
 */
const png = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==',
  'base64',
);
/**
 * Fills up with zero bytes to exactly the wanted size, so that a limit can be met to the byte.
 * Fewer bytes than the picture itself has would make Buffer.alloc throw. The type changes name and
 * MIME type alone: the content of a 'gif' is the same.
 */
const picture = (bytes = png.length, type = 'png') => ({
  name: `picture.${type}`,
  mimeType: `image/${type}`,
  buffer: Buffer.concat([png, Buffer.alloc(bytes - png.length)]),
});

// The five clicks are counted in the second half: tab, card, download, tab, card. Clicks made
// directly on a locator, such as those on confirm or on a preview card, are not in the count.
scenario('an empty library is five clicks from light on the keys', {
  keyboards: ['12924'],
  route: '/hub',
  before: makeUpSound,
}, async (app) => {
  const library = new LibraryPage(app);
  const preview = new PreviewPage(app);
  const { page } = library;
  await library.signIn('77');
  await page.reload();
  await page.getByText('暂无素材').waitFor();
  // The first key stands for the whole keyboard here, as the imported preset paints one flat
  // colour.
  const first = async () => (await preview.lights())[0];

  // A dialog says in which language it speaks, and gives the focus back.
  const opener = page.getByRole('button', { name: '导入AI素材' });
  // Is run inside the page by evaluate, so it may use what the browser knows but no variable of
  // this test.
  const hasFocus = (element: Element) => element === document.activeElement;
  // Opened by the keyboard, and not through library.press, which would add to the count of clicks.
  await opener.press('Enter');
  expect(await page.getByLabel('预设代码').evaluate(hasFocus)).toBe(true);
  expect(await page.getByRole('dialog').getAttribute('lang')).toBe('zh-CN');
  await pressEscape(page.getByRole('dialog'));
  // Polled, because the dialog may give the focus back a moment after the key.
  await expect.poll(() => opener.evaluate(hasFocus)).toBe(true);

  await library.press('导入AI素材');
  const confirm = page.getByRole('button', { name: '导入预设' });
  // As an answer is often copied: it says what is too much.
  await page.getByLabel('预设代码').fill(`\`\`\`js\n${code('Red')}\n\`\`\``);
  await confirm.click();
  await library.told('请粘贴以 { 开头的纯对象字面量');
  // A semicolon after the closing brace is let through, unlike the code fence before it.
  await page.getByLabel('预设代码').fill(`${code('Red')};`);
  // Three clicks within one call in the page follow each other faster than three clicks sent from
  // the test could. A button that is disabled only after an answer would let them through.
  await confirm.evaluate((button: HTMLElement) => {
    for (let i = 0; i < 3; i++) button.click();
  });
  await expect.poll(first).toBe('ff0000');
  await page.getByLabel('Colour #').fill('#00ff00');
  await expect.poll(first).toBe('00ff00');
  // One press of the three would have done.
  expect(library.clicksSoFar() + 1).toBe(2);
  // Two calls for two texts and four clicks: the quick clicks did not each ask.
  expect(await library.asked('/validate')).toHaveLength(2);
  // Fields that are not named here may differ, but the length of the array has to match. So this
  // also proves that the three clicks saved one material and not three.
  expect(await library.asked('/userElectronMaterials/save')).toMatchObject([{
    type: 1,
    category: 4,
    objects: '',
    timeline: '',
    thumbnail: '',
  }]);

  await show(page, '/light-sync/library');
  await library.press('网络素材', 'tab');
  // names() does not wait for anything. Without this it could read an empty list, and both names
  // would be undefined.
  await page.locator('.material-card').first().waitFor();
  const [name, other] = await library.names();
  await library.play(name);
  await library.press('下载至我的素材');
  // What was clicked is downloaded, though something else plays by then.
  await preview.card(other).click();
  // It comes into the list also where its user is there first.
  await show(page, '/light-sync/library');
  // The downloaded copy has the same name as its source, so the tab decides which of the two is
  // played next.
  await library.press('我的素材', 'tab');
  await library.play(name);
  await page.getByRole('heading', { name, level: 1 }).waitFor();
  // More than one colour on the keys means that the flat preset from before has gone and the
  // downloaded one plays.
  await expect.poll(async () => new Set(await preview.lights()).size).toBeGreaterThan(1);
  expect(library.clicksSoFar()).toBe(5);
  await page.getByRole('combobox', { name: '来源' }).click();
  await page.getByRole('option', { name: '网络素材' }).click();
  // Red belongs to the user, so its going shows that the filter has taken effect.
  await preview.card('Red').waitFor({ state: 'detached' });

  // What plays from there can be stopped beside the user's own, too, and when the library shows others by then.
  await show(page, LIBRARY);
  await library.press('网络素材', 'tab');
  await library.play(name);
  // This button tells the material of the others from the user's copy of the same name, for which
  // the heading would look alike.
  await page.getByRole('button', { name: '下载至我的素材' }).waitFor();
  await show(page, LIBRARY);
  await page.getByRole('combobox', { name: '来源' }).click();
  await page.getByRole('option', { name: '用户' }).click();
  // The filter now hides the very card that is playing. Going back has to find it playing all the
  // same.
  await library.card(name).waitFor({ state: 'detached' });
  await page.goBack();
  await page.getByRole('heading', { name, level: 1 }).waitFor();
  await preview.comeWith();
  await preview.card('Red').waitFor();
  // A press on the card that is marked as playing stops it.
  await page.locator('.compact-material-card[aria-pressed=true]').click();
  await rests(app.keyboard());
  await page.getByRole('combobox', { name: '来源' }).waitFor();

  // The library of the others goes with whoever signs out, and with it what plays from there.
  await show(page, LIBRARY);
  await library.press('网络素材', 'tab');
  await library.play(other);
  // The page of a proxy is no copy.
  await app.onService({ trouble: { path: '/userElectronMaterials/downloadNetWorkMaterial', body: '<html>' } });
  // The answer is HTML where data is expected, so it has to count as a failure and not as a
  // downloaded material.
  await library.press('下载至我的素材');
  await library.told('Failed to download material');
  // Where a source is no matter, it was not chosen either.
  await preview.card(other).waitFor();
  // The failed download leaves the effect playing. This also gives the next check its meaning: the
  // keys go dark by signing out, and not before.
  await plays(app.keyboard());
  await library.signOut();
  await rests(app.keyboard());
});

scenario('a material is renamed, copied, exported, submitted, edited and deleted', { route: '/hub' }, async (app) => {
  const library = new LibraryPage(app);
  const { page } = library;
  const dialog = page.getByRole('dialog');
  await library.signIn();
  await library.card('窗外的日出').waitFor();

  // Who goes back before the preview is there finds nothing in the way.
  await page.evaluate(() => {
    // Replaced for a single call: the next page change is made and taken back at once, which no
    // hand could do so fast.
    const push = history.pushState;
    history.pushState = (...place) => {
      // The original is put back first. Otherwise the call below would run into this function
      // again without end.
      history.pushState = push;
      history.pushState(...place);
      history.back();
    };
  });
  await library.play('窗外的日出');
  await library.choose('窗外的日出', '属性');
  // Blanks alone are no name. That nothing was sent for them shows further down, where the list of
  // updates holds one name.
  await page.getByPlaceholder('请输入素材名称').fill('  ');
  await page.keyboard.press('Enter');
  await page.getByPlaceholder('请输入素材名称').fill('Two  <b>words</b>');
  // 2 * 2 ** 20 is 2097152 bytes, exactly 2 MB, and already too much. The feedback scenario sends
  // one byte less, and that is taken.
  await dialog.locator('input[type=file]').setInputFiles(picture(2 * 2 ** 20));
  await library.told('图片大小不能超过 2MB!');
  await dialog.locator('input[type=file]').setInputFiles(picture());
  // Sending before the picture has been read could leave it out.
  await page.getByAltText('背景预览').waitFor();
  await page.keyboard.press('Enter');
  // By then the dialog may have closed.
  await page.getByPlaceholder('请输入素材名称').press('Enter', { timeout: 1000 }).catch(() => {});
  await library.told('Properties updated');
  // One entry, though Enter was pressed up to three times. The two blanks within the name are
  // kept, and the tags travel as plain text.
  expect((await library.asked('/update')).map(({ name }) => name)).toEqual(['Two  <b>words</b>']);
  // Name and picture go to different paths. asked() compares the end of a path, so '/update' does
  // not count this one.
  expect(await library.asked('/updateBackGround')).toHaveLength(1);
  await library.card('<b>words</b>').locator('img').waitFor();

  // Whoever comes back sees it, and can take it away again.
  await library.choose('<b>words</b>', '属性');
  await library.press('清除');
  await page.getByPlaceholder('请输入素材名称').fill('Refused');
  // Set after the first renaming, so that the refusal meets the second one.
  await app.onService({ trouble: { path: '/userElectronMaterials/update', status: 500 } });
  await page.keyboard.press('Enter');
  await library.told('Failed to update properties');
  await expect.poll(library.names).not.toContain('Refused');
  // What was chosen is still there, and the focus is where it was.
  await page.keyboard.press('Control+A');
  // Typed without looking for the field, so it arrives there only if the focus has stayed. The old
  // name comes back, and the clearing of the picture is sent with this second try.
  await page.keyboard.type('Two  <b>words</b>');
  await library.press('确认');
  await library.card('<b>words</b>').locator('img').waitFor({ state: 'detached' });

  // What is built in plays by the program's own code: there is nothing to edit.
  await library.card('彩虹扫光').getByRole('button', { name: '更多' }).click();
  // The exact list matters: entries for editing, properties, export and deletion must not be among
  // them.
  expect(await page.getByRole('menuitem').allInnerTexts()).toEqual(['预览', '上传网络素材', '复制']);
  await page.keyboard.press('Escape');

  // Listened for before the click, since the download may start before choose() has returned.
  const download = page.waitForEvent('download');
  await library.choose('<b>words</b>', '导出');
  // The blanks become one underscore, and then <, > and / one each: the expected name is
  // 'Two__b_words__b_.json'.
  expect((await download).suggestedFilename()).toBe(
    'Two_<b>words<_b>.json'.replace('<_b>', '</b>').replace(/[<>/]/g, '_'),
  );
  await app.onService({ trouble: { path: '/userElectronMaterials/save', body: '<html>' } });
  await library.choose('<b>words</b>', '复制');
  await library.told('Copy failed');
  // A second of delay keeps the copying in sight long enough to see the card busy.
  await app.onService({ trouble: { path: '/userElectronMaterials/save', delay: 1000 } });
  await library.choose('<b>words</b>', '复制');
  // Nobody presses again.
  await library.card('<b>words</b>').locator('[aria-busy]').waitFor();
  await library.card('(副本)').waitFor();

  // One that was submitted already, and one that was not.
  await library.choose('低音绽放', '上传网络素材');
  await library.told('该素材已上传过,请勿重复上传');
  await library.choose('低音绽放', '编辑');
  await page.getByLabel('预设代码').fill(code('Changed'));
  // A press beside the dialog throws no work away.
  await page.mouse.click(20, 500);
  // The service now tells of other code than the editor was opened with. The first press on save
  // has to stop there and say so, and the second one overwrites knowingly.
  const elsewhere = { code: 200, data: { id: 1, name: 'Elsewhere', code: code('Elsewhere') } };
  await app.onService({ trouble: { path: '/userElectronMaterials/findById', body: elsewhere } });
  await library.press('保存');
  await page.getByText('此预设已在别处修改').waitFor();
  await library.press('保存');
  await library.told('Preset "Changed" saved');
  await library.card('Changed').waitFor();
  // A picture that another computer has given it stays.
  const { name, backGround } = (await library.asked('/update')).at(-1)!;
  // The name is sent, and the picture is left out altogether. An empty value in its place could
  // wipe out what the other computer has set.
  expect([name, backGround]).toEqual(['Changed', undefined]);

  await library.press('批量管理');
  // While materials are managed, the same click marks a card and does not play it. The count on
  // the next button shows it.
  await library.play('Changed');
  await library.press('删除 (1)');
  await library.press('删除');
  // The button that asked has nothing left to delete.
  await page.getByRole('button', { name: '全选' }).and(page.locator(':focus')).waitFor();
  await library.press('全选');
  await page.getByText('已选 7 / 7').waitFor();
  await library.press('删除 (7)');
  await page.getByText('确定要删除 7 个素材吗？此操作无法撤销。').waitFor();
  // Slows a deletion down, so that the message has to wait for the end of the work.
  await app.onService({ trouble: { path: '/userElectronMaterials/delete', delay: 300 } });
  await library.press('删除');
  await library.told('Material deleted');
  const deleted = async () => (await library.asked<string[]>('/delete')).map((ids) => ids.length);
  // One id for the single card, then the seven others in two calls, 4 + 3. Polled, as the calls
  // need not have been noted yet.
  await expect.poll(deleted).toEqual([1, 4, 3]);
  // What belongs to the system stays, and cannot be managed.
  await expect.poll(library.names).toEqual(imperativePresets.map(({ name }) => name));
  await library.press('批量管理');
  // The cards that are left do not count as ones that could be chosen.
  await page.getByText('已选 0 / 0').waitFor();
});

scenario(
  'the list is that of the newest question, whatever the service answers and when',
  { route: '/hub' },
  async (app) => {
    const library = new LibraryPage(app);
    const { page } = library;
    const path = '/userElectronMaterials/page';
    await library.signIn();
    await library.card('窗外的日出').waitFor();

    // Whoever comes back to the window sees what he has done on another computer.
    await app.onService({ trouble: { path, ...listOf([drawn(1, 'Elsewhere')]) } });
    // The event is made by hand, and again at each try, because the test does not really leave the
    // window.
    await expect.poll(async () => {
      await page.evaluate(() => dispatchEvent(new Event('focus')));
      return library.names();
    }).toEqual(['Elsewhere']);

    await library.press('网络素材', 'tab');
    const cards = page.locator('.material-library .cards');
    // A browser cuts scrollTop down to what the content allows. So 500 comes back only when enough
    // cards are there to scroll through, and the poll waits for that.
    await expect.poll(() =>
      cards.evaluate((list) => {
        list.scrollTop = 500;
        return list.scrollTop;
      })
    ).toBe(500);
    await library.press('最热', 'radio');
    // Read once and without polling: the list has to be at its top as soon as the press is done.
    expect(await cards.evaluate((list) => list.scrollTop)).toBe(0);
    // Each sort begins at the first page, also the one that is chosen.
    await library.press('Next');
    // The number of pages is left open, as it depends on how much the service holds.
    await page.getByText(/^2 \/ \d+$/).waitFor();
    await library.press('最热', 'radio');
    await page.getByText(/^1 \/ \d+$/).waitFor();
    await library.press('我的素材', 'tab');
    await library.card('窗外的日出').waitFor();

    // The slow answer belongs to the first of the two filters pressed next. The second filter is
    // answered sooner, so the answers come in the wrong order.
    await app.onService({ trouble: { path, delay: 700, ...listOf([drawn(1, 'Late')]) } });
    await library.press('音乐律动', 'radio');
    await library.press('屏幕映射', 'radio');
    await library.card('摄像头映射').waitFor();
    // Longer than the 700 ms of the delay. A check made sooner would pass even if the late answer
    // replaced the list afterwards.
    await elapse(page, 900);
    expect(await library.names()).toEqual(['屏幕映射', '摄像头映射']);
    // A change of filter asks from page 1 again, with the category as a number.
    expect((await library.asked('/userElectronMaterials/page')).at(-1)).toEqual({
      pageParams: { current: 1, size: 50 },
      electronUserMaterialQuery: { category: 2 },
    });

    // 300 letters without a blank offer no place to break a line, and would stretch a card that
    // does not hold its width.
    const long = 'x'.repeat(300);
    await app.onService({
      trouble: {
        path,
        ...listOf([drawn(1, undefined), drawn(2, long), drawn(3, '<img src=x onerror=alert(1)>')], 200),
      },
    });
    await library.press('全部', 'radio');
    await library.card('未命名').waitFor();
    // A material without a name gets one for display, and markup in a name is shown as text and
    // not carried out.
    expect(await library.names()).toEqual(['未命名', long, '<img src=x onerror=alert(1)>']);
    const widths = await page.locator('.material-card').evaluateAll((cards) =>
      cards.map((card) => card.getBoundingClientRect().width)
    );
    // A set of one means that the three cards have exactly the same width, whatever their names.
    expect(new Set(widths).size).toBe(1);

    // A page behind the last one of what the new filter finds.
    await app.onService({ trouble: { path, ...listOf([drawn(9, 'Fourth page')], 200) } });
    // A total of 200 at 50 a page makes four pages, so there is a next one to go to.
    await library.press('Next');
    await library.card('Fourth page').waitFor();
    await library.press('屏幕映射', 'radio');
    await library.card('摄像头映射').waitFor();
    // The filter finds a single page. Had the page number been kept, the list would stand behind
    // its end.
    await page.getByText('1 / 1').waitFor();

    await page.getByRole('combobox', { name: '来源' }).click();
    await page.getByRole('option', { name: '网络素材' }).click();
    await page.getByText('没有符合筛选条件的素材').waitFor();
    // The way out of a filter that finds nothing: the cards awaited next were hidden by it.
    await library.press('查看全部');

    // One of the two calls of a deletion fails: what the other did is shown.
    await library.card('窗外的日出').waitFor();
    await library.press('批量管理');
    for (const name of ['窗外的日出', '低音绽放']) await library.play(name);
    await library.press('删除 (2)');
    await page.getByRole('alertdialog').waitFor();
    // Holds the first call for half a second. In that time the failure below is armed, and so
    // meets the second call.
    await app.onService({ trouble: { path: '/userElectronMaterials/delete', delay: 500 } });
    await library.press('删除');
    await app.onService({
      trouble: { path: '/userElectronMaterials/delete', body: { code: 500, data: null, msg: '忙' } },
    });
    await library.told('Delete failed');
    // The card whose call went through has to go, although the message speaks of a failure.
    await library.card('窗外的日出').waitFor({ state: 'detached' });
    await library.card('低音绽放').waitFor();
    // Nothing stays marked, not even the card that could not be deleted.
    await page.getByRole('button', { name: '删除 (0)' }).waitFor();

    await library.press('完成');
    await library.press('导入AI素材');
    await page.getByLabel('预设代码').fill('a poem');
    await library.press('导入预设');
    await library.told('Invalid material');
    // An object this time, so it passes as a literal and is refused for the fields it lacks.
    await page.getByLabel('预设代码').fill('{ id: 1 }');
    await library.press('导入预设');
    await library.told('缺少必填字段');
    // Somebody signs in elsewhere.
    await page.getByLabel('预设代码').fill(code('Lost'));
    await app.onService({
      trouble: { path: '/userElectronMaterials/save', status: 401, body: { code: 4001 }, delay: 1000 },
    });
    await library.press('导入预设');
    // What is typed while it is being saved would be lost.
    await page.getByRole('button', { name: '取消', disabled: true }).waitFor();
    // Forced, because Playwright would otherwise wait until the field can be used. The '!' typed
    // afterwards must not appear in the value compared below.
    await page.getByLabel('预设代码').click({ force: true });
    await page.keyboard.type('!');
    await library.told('signed in elsewhere');
    expect(await page.getByLabel('预设代码').inputValue()).toBe(code('Lost'));
    // The refused session is over, so the same press now asks for signing in. The code is still in
    // the dialog.
    await library.press('导入预设');
    await library.told('Please sign in first');
    await library.press('取消');
    await page.getByText('登录后可查看我的素材').waitFor();
    await library.press('导入AI素材');
    await library.press('WeChat Sign In');
    await page.waitForURL(/#\/login$/);
  },
);

/** Notes which card is the first, whenever that changes. */
function followFirstCard() {
  const names: string[] = [];
  // Watches the document itself, which is there before any element. Adding and removing elements
  // is noticed, but not a change of text within one.
  new MutationObserver(() => {
    const name = document.querySelector('.material-card h2, .compact-material-card b')?.textContent;
    // Repeats in a row are dropped, but A, B, A gives three entries. So a card that was pushed
    // aside for a moment shows up.
    if (name && name !== names.at(-1)) names.push(name);
  }).observe(document, { childList: true, subtree: true });
  // The same array is handed out, not a copy: what is noted later can be read there too.
  Object.assign(window, { firstCards: names });
}

scenario('while the service is away, preview, library and uploads say so, and fill by themselves when it is back', {
  route: '/hub',
}, async (app) => {
  const library = new LibraryPage(app);
  const { page } = library;
  const away = page.getByText('无法连接素材服务');
  // Nobody is told that he has nothing, and the preview fills by itself, too.
  await app.onService({ trouble: { path: '/userElectronMaterials/page', status: 500, times: 0 } });
  await library.signIn();
  await show(page, PREVIEW);
  await page.locator('.material-drawer').getByText('无法连接素材服务').waitFor();
  await app.onService({ heal: true });
  await page.locator('.compact-material-card').first().waitFor();
  await show(page, LIBRARY);
  await library.card('低音绽放').waitFor();
  // What it gave for a filter is not the whole library.
  await library.press('屏幕映射', 'radio');
  await library.card('低音绽放').waitFor({ state: 'detached' });
  // With times 0 the outage goes on over several calls, here until heal is sent.
  await app.onService({ trouble: { away: true, times: 0 } });
  await page.reload();
  await library.card('摄像头映射').waitFor();
  await app.onService({ heal: true });
  await library.card('低音绽放').waitFor();

  await library.press('批量管理');
  // Everything is marked before the outages begin, so that a deletion would be on offer if the
  // marks outlived the cards.
  await library.press('全选');
  const cards = page.locator('.material-card');
  // Each way of coming to a list, with the cards that should fill it. The order counts: the sort
  // in the third entry is that of the tab opened by the second.
  const ways: [open: () => Promise<void>, filled: Locator][] = [
    [() => library.press('音乐律动', 'radio'), cards],
    [() => library.press('网络素材', 'tab'), cards],
    // Cards of another question are no answer.
    [() => library.press('最热', 'radio'), cards],
    [() => show(page, '/uploads'), page.locator('.upload-card')],
  ];
  for (const [open, filled] of ways) {
    await app.onService({ trouble: { away: true, times: 0 } });
    await open();
    await away.waitFor();
    // Nobody deletes what does not show.
    expect(await page.getByRole('button', { name: '删除' }).count()).toBe(0);
    // Trying again while the service is still away must end in the same message, not in an empty
    // list.
    await library.press('重试');
    await away.waitFor();
    await app.onService({ heal: true });
    // It answers more slowly than it is asked.
    await app.onService({ trouble: { delay: 5500, times: 0 } });
    // Nothing was pressed since the service came back, so the page has asked again by itself.
    await filled.first().waitFor();
    expect(await away.count()).toBe(0);
    // Takes the delay away, so that the next round begins without it.
    await app.onService({ heal: true });
  }
});

scenario('no card moves away from under the pointer when the program has just started', {
  route: '/hub',
  before: followFirstCard,
}, async (app) => {
  const { page } = app;
  const library = new LibraryPage(app);
  await library.signIn();
  await library.card('低音绽放').waitFor();
  const [first] = await library.names();
  for (const path of [LIBRARY, PREVIEW]) {
    await show(page, path);
    // Starts the page and its notes afresh: what was first before the reload is not in the list.
    await page.reload();
    await page.locator('.material-card, .compact-material-card', { hasText: first }).waitFor();
    // Exactly one entry. Had another card come first for a moment, the list would be that card and
    // then this one.
    expect(await page.evaluate(() => (window as unknown as { firstCards: string[] }).firstCards)).toEqual([first]);
  }
});

scenario('feedback carries its pictures, and submissions show what became of them', {
  route: '/hub',
  before: makeUpSound,
}, async (app) => {
  const library = new LibraryPage(app);
  const { page } = library;
  await library.signIn();
  // The service stumbles while somebody writes.
  await app.onService({ trouble: { path: '/feedBack/list', status: 503 } });
  await library.press('意见＆反馈');
  // Two blanks and 98 characters fill the counter to 100. What is sent later has the 98 alone.
  await page.getByLabel('反馈内容').fill(`  ${'字'.repeat(98)}`);
  await library.press('其他', 'radio');
  await page.getByText('100 / 100').waitFor();
  const slots = page.getByRole('dialog').locator('input[type=file]');
  await slots.nth(0).setInputFiles(picture(100, 'gif'));
  await library.told('只能上传 JPG/PNG 格式的图片!');
  // One byte below 2 MB, and in the fourth place with gaps before it. The two files must arrive
  // although the places are not filled in order.
  await slots.nth(3).setInputFiles(picture(2 * 2 ** 20 - 1));
  await slots.nth(1).setInputFiles({ ...picture(), name: 'second.png' });
  // The code says 200, but there is no data with it, and that has to be told as a failure.
  await app.onService({
    trouble: { path: '/feedBack/submit/42', body: { code: 200, data: null, msg: '' }, delay: 1000 },
  });
  await library.press('提交');
  // Nobody has to wait for it.
  const submitting = page.getByRole('dialog').filter({ has: page.getByRole('button', { name: '提交中...' }) });
  await submitting.getByRole('button', { name: '取消', disabled: false }).waitFor();
  await library.told('Submit failed');
  // Pressed again without filling in anything, so the text and the pictures have survived the
  // failure.
  await library.press('提交');
  await library.told('Thanks for your feedback (其他)');
  // One call that failed with 503 and one that brought the types. A third would mean asking
  // without need.
  const types = (await app.onService()).filter((call) => call.path === '/feedBack/list').length;
  expect(types).toBe(2);
  const [, sent] = await library.asked<string[]>('/feedBack/submit/42');
  expect(sent).toEqual(['type: 3', `feedBack: ${'字'.repeat(98)}`, 'files', 'files']);

  await library.play('低音绽放');
  const softness = page.getByRole('slider', { name: '平滑度' });
  await softness.press('ArrowLeft');
  const tuned = await softness.getAttribute('aria-valuenow');
  await show(page, LIBRARY);
  await library.choose('低音绽放', '复制');
  // The copy plays as its original.
  await library.play('低音绽放 (副本)');
  // The slider looks the same for both materials. Waiting for this heading makes sure that the
  // value is read from the copy.
  await page.getByRole('heading', { name: '低音绽放 (副本)', level: 1 }).waitFor();
  expect(await softness.getAttribute('aria-valuenow')).toBe(tuned);
  await show(page, LIBRARY);
  await library.choose('低音绽放 (副本)', '上传网络素材');
  await library.press('My Uploads');
  await page.getByText('2条记录').waitFor();
  await library.press('审核通过', 'tab');
  await page.getByText('1条记录').waitFor();
  // A service that does not count them.
  const records = [drawn(1, 'One'), drawn(2, 'Two')];
  await app.onService({ trouble: { path: '/netWorkMaterials/page', body: { code: 200, data: { records } } } });
  await library.press('待审核', 'tab');
  await page.getByText('2条记录').waitFor();
  // The first of the three tabs is answered last. Its records must not replace those of the tab
  // that was opened last.
  await app.onService({ trouble: { path: '/netWorkMaterials/page', delay: 800 } });
  await library.press('上架', 'tab');
  await library.press('下架', 'tab');
  await library.press('拒绝', 'tab');
  await page.getByText('质量或完成度不达标').waitFor();
  // Outlasts the 800 ms of delay, so that the late answer has had its chance before the cards are
  // counted.
  await elapse(page, 1000);
  expect(await page.locator('.upload-card .rejected').count()).toBe(3);
});

scenario('a drawn effect outlasts signing out and plays in a loop', {
  keyboards: ['12924'],
  route: '/hub',
  before: makeUpSound,
}, async (app) => {
  const library = new LibraryPage(app);
  const editor = new EditorPage(app);
  const preview = new PreviewPage(app);
  const { page } = library;
  await library.signIn();
  await library.card('窗外的日出').waitFor();
  await library.press('创建素材');
  await editor.add('星形', '太阳');
  await editor.add('矩形', '基础矩形');
  await editor.field('Y').fill('0');
  await editor.field('高度').fill('500');
  // Two keyframes: at 0 ms the rectangle stands at the left edge, at 1000 ms it has moved 600 to
  // the right. It is as high as the stage, so the first key is lit and then left dark.
  for (const [time, x] of [[0, 0], [1000, 600]]) {
    await editor.at(time);
    await editor.field('X').fill(String(x));
    await editor.button('添加').click();
  }
  await editor.at(0);
  await editor.button('保存素材').click();
  await page.getByPlaceholder('请输入素材名称').fill('来回');
  await page.keyboard.press('Enter');
  await page.getByRole('heading', { name: '来回', level: 1 }).waitFor();
  // Kept to compare with the same drawing after signing out, a reload and signing in again.
  const before = await editor.update();

  await library.signOut();
  await page.reload();
  await show(page, LIBRARY);
  // The next day nobody takes an empty library for a lost one.
  await library.press('去登录');
  await page.waitForURL(/#\/login$/);
  await library.signIn();
  await library.choose('来回', '编辑');
  await page.getByRole('heading', { name: '来回', level: 1 }).waitFor();
  const after = await editor.update();
  expect([after.path, after.objects, after.timeline]).toEqual([before.path, before.objects, before.timeline]);
  expect(after.shapes.map(({ id, data }) => [id, data.zIndex])).toEqual([['obj_1', 1], ['obj_2', 2]]);
  await editor.add('线条', '直线');
  // Numbering goes on after the highest id that was loaded. Starting again would give two shapes
  // the same id.
  expect((await editor.update()).shapes.at(-1)?.id).toBe('obj_3');

  await show(page, LIBRARY);
  await page.reload();
  await library.play('来回');
  // Black counts as dark, and any other colour as lit.
  const isLit = async () => (await preview.lights())[0] !== '000000';
  // The first key is lit at the beginning of each round.
  for (const next of [true, false, true]) await expect.poll(isLit).toBe(next);

  // The keys show an edit at once, and nothing of what was deleted.
  await show(page, LIBRARY);
  await library.choose('来回', '编辑');
  await page.getByRole('heading', { name: '来回', level: 1 }).waitFor();
  await editor.add('矩形', '基础矩形');
  // A rectangle over the whole stage, so that the keys have to agree on one colour.
  for (const [field, value] of [['X', '0'], ['Y', '0'], ['宽度', '800'], ['高度', '500']])
    await editor.field(field).fill(value);
  await editor.update();
  await expect.poll(async () => new Set((await preview.lights()).slice(0, 72)).size).toBe(1);
  // Needed beside the check above, since a dark keyboard has one colour as well.
  expect(await isLit()).toBe(true);
  await show(page, LIBRARY);
  await library.choose('来回', '删除');
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click();
  await rests(app.keyboard());
  // Deleting a material also clears what this browser had stored about it.
  await expect.poll(() => stored(page, 'userPreferences')).toEqual([]);

  // Whoever comes next finds nothing of it.
  await library.play('窗外的日出');
  await page.getByRole('heading', { name: '窗外的日出', level: 1 }).waitFor();
  await show(page, LIBRARY);
  await library.choose('窗外的日出', '删除');
  // The question is left open on purpose. The last check of this scenario looks whether it has
  // gone with its user.
  await page.getByRole('alertdialog').waitFor();
  // What was deleted is on the canvas alone.
  await library.signOut({ isAsked: true });
  await show(page, PREVIEW);
  await page.locator('.material-preview h1', { hasText: '预览' }).waitFor();
  await page.locator('.material-preview').getByText('登录后可查看我的素材').waitFor();
  expect(await stored(page, 'userPreferences')).toEqual([]);
  await show(page, LIBRARY);
  await page.locator('.material-library').getByText('登录后可查看我的素材').waitFor();
  await page.getByRole('alertdialog').waitFor({ state: 'detached' });
});
