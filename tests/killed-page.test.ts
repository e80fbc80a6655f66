/*
 * Kills the page at random moments during five kinds of change and demands that the keyboard then
 * holds the state from before or from after, not a mixture. Each change first runs to its end,
 * which records both states as text and measures how long the change takes; the kills then fall
 * within that time. A state counts as settled when no unfinished change is stored and the active
 * profile equals the keyboard. The state found after a kill decides which variant is tried next,
 * so each attempt asks for the opposite of what is there.
 */
import { createHash } from 'node:crypto';
import { expect } from 'vitest';
import { ADVANCED_KEYS_PAGE, AdvancedKeysPage } from './advancedKeysPage';
import { show, type TestApp } from './harness';
import { REMAP_PAGE, RemapPage } from './remapPage';
import { scenario } from './scenario';
import { stored } from './support/database';

/** More of them: PAGE_KILLS=100 npx vitest run killed-page */
const KILLS = Number(process.env.PAGE_KILLS ?? 5);

const SETTINGS_PAGE = '/keyboard-driver/setting';
const LIGHT_PAGE = '/keyboard-driver/light-effect';
/** What a profile holds, by its read command. */
const areas = {
  currentKeyRect: '17',
  macCurrentKeyRect: '26',
  currentFnKeyRect: '33',
  macCurrentFnKeyRect: '29',
  functionalArea: '14',
  keyTravelArea: '38',
  advancedKeyMatrix: '3a',
  customLightData: '19',
};
const MACROS = '1b';
/**
 * Each is a read command plus one, in the order of the areas above with the macros last: 17 is
 * read and 18 written, 1b is read and 1c written.
 */
const WRITES = ['18', '27', '34', '2a', '15', '39', '3b', '1a', '1c'];

/** What the active profile has of each area. */
async function kept({ page }: TestApp): Promise<string[]> {
  const [{ activeProfileId }] = await stored<{ activeProfileId: string }>(page, 'deviceProfileMeta');
  const profiles = await stored<{ id: string; data: Record<string, unknown> }>(page, 'deviceProfiles');
  const { data } = profiles.find(({ id }) => id === activeProfileId)!;
  // The areas under `keymap` are lifted to one level with the others. An area that the profile
  // lacks becomes the text "undefined" below, which no bytes of a keyboard equal.
  const all = { ...data, ...data.keymap as object } as Record<string, number[]>;
  return Object.keys(areas).map((area) => String(all[area]));
}

const digest = (bytes: unknown) => createHash('md5').update(String(bytes)).digest('hex').slice(0, 6);

/** What each area of the keyboard holds, as soon as no change is left half done and the active profile holds the same. */
async function settled(app: TestApp): Promise<string | undefined> {
  // The macros must stay last: the comparison with the profile cuts off the last entry, as `kept`
  // gives no macros.
  const held = await Promise.all([...Object.values(areas), MACROS].map((area) => app.keyboard().area(area)));
  const isUnfinished = (await stored(app.page, 'turns', 'unfinished-changes')).length > 0;
  // Both sides become one comma-separated text, so the nesting does not matter: ["1,2", "3"] and
  // [[1, 2], [3]] both give "1,2,3".
  const isKept = String(await kept(app)) === String(held.slice(0, -1));
  const names = [...Object.keys(areas), 'macros'];
  return isKept && !isUnfinished ? names.map((name, at) => `${name} ${digest(held[at])}`).join(', ') : undefined;
}

async function settle(app: TestApp): Promise<string> {
  // The poll hands back no value, so the last state is caught here on its way to the check.
  let state: string | undefined;
  await expect.poll(async () => (state = await settled(app))).toBeDefined();
  return state!;
}

/** Makes everything ready and gives what the last click does. There are two variants of each change. */
type Change = (app: TestApp, variant: number) => Promise<() => Promise<unknown>>;

const changeKey: Change = async ({ page }, variant) => {
  const remap = new RemapPage(page);
  await show(page, REMAP_PAGE);
  await remap.palettes.waitFor();
  await remap.board.getByRole('button').nth(8).click();
  return () => remap.key(variant ? 'KeyA' : 'KeyB').click();
};

const changeMacro: Change = async ({ page }, variant) => {
  const remap = new RemapPage(page);
  await show(page, REMAP_PAGE);
  await remap.tab('Macro Keys');
  await remap.tile('M1').click();
  // The waiting starts before the click, since an event that fires earlier would be missed.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Import Macro' }).click();
  // Both lengths are even, so each "down" has its "up": 4 gives down, up, down, up.
  const actions = Array.from({ length: variant ? 30 : 4 }, (_, at) => ({
    key: 'KeyA',
    option: at % 2 ? 'up' : 'down',
    time: 20,
  }));
  const buffer = Buffer.from(JSON.stringify(actions));
  await (await chooser).setFiles({ name: 'macro.json', mimeType: 'application/json', buffer });
  return () => page.getByRole('dialog').getByRole('button', { name: 'Save' }).click();
};

const changeAdvancedKey: Change = async (app, variant) => {
  const keys = new AdvancedKeysPage(app);
  await show(app.page, ADVANCED_KEYS_PAGE);
  await keys.cap('KeyQ').waitFor();
  if (variant) {
    await keys.fill('tgl', ['KeyQ'], ['KeyX']);
    return () => keys.button('Confirm').click();
  }
  // This has to take away what variant 1 added for KeyQ; otherwise the two recorded states would
  // not come back.
  await keys.items.first().getByRole('button').last().click();
  return () => app.page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
};

const changeColour: Change = async ({ page }, variant) => {
  await show(page, LIGHT_PAGE);
  const bench = page.getByRole('region', { name: 'Lighting parameters' });
  await bench.getByRole('radio', { name: 'Custom', exact: true }).first().click();
  await page.getByRole('button', { name: 'Select All Keys' }).click();
  await bench.getByRole('textbox', { name: 'R', exact: true }).fill(variant ? '200' : '9');
  return () => page.keyboard.press('Enter');
};

const changeProfile: Change = async ({ page }, variant) => {
  await show(page, SETTINGS_PAGE);
  const card = page.getByRole('region', { name: 'Profile Presets' });
  await card.locator('.name').first().waitFor();
  // Only the first run creates the second profile; later runs find two.
  if (await card.locator('.name').count() < 2) await page.getByRole('button', { name: /^Create/ }).click();
  await card.getByRole('button', { name: `Profile ${1 + variant}`, exact: true }).click();
  return () => page.getByRole('button', { name: 'Apply to Device', exact: true }).click();
};

const changes = { changeKey, changeMacro, changeAdvancedKey, changeColour, changeProfile };

scenario('a page that is killed at any moment leaves a change whole or undone, and the profile agrees', {
  keyboards: ['12924'],
  route: ADVANCED_KEYS_PAGE,
}, async (app) => {
  const keys = new AdvancedKeysPage(app);
  for (const code of ['KeyW', 'KeyE']) {
    await keys.fill('tgl', [code], ['KeyX']);
    await keys.confirm();
  }
  await settle(app);
  await app.killPage();
  // Each part takes its time.
  for (const command of WRITES) await app.keyboard().fault({ command, act: 'delay', ms: 5, times: 0 });
  const outcomes: Record<string, [undone: number, made: number]> = {};
  for (const [name, change] of Object.entries(changes)) {
    const states: string[] = [];
    let took = 0;
    // The round ends on variant 1, where the kills below begin, and the time that is kept is that
    // of the last run, from variant 0 to 1.
    for (const variant of [1, 0, 1]) {
      const act = await change(app, variant);
      const before = await settle(app);
      const start = performance.now();
      await act();
      // Right after the click the old state can still look settled, so it is ruled out as well. A
      // variant that altered nothing would wait here until the poll gives up.
      await expect.poll(async () => [undefined, before].includes(await settled(app)), { interval: 20 }).toBe(false);
      took = performance.now() - start;
      states[variant] = await settle(app);
    }
    outcomes[name] = [0, 0];
    // The kills are shared among the five changes and rounded up: 5 gives one each, 7 gives two
    // each, 100 gives twenty each.
    for (let kill = 0, variant = 1; kill < KILLS / Object.keys(changes).length; kill++) {
      const act = await change(app, 1 - variant);
      await act();
      await app.page.waitForTimeout(Math.random() * took);
      await app.killPage();
      await show(app.page, REMAP_PAGE);
      // An unsettled state is `undefined` and not in the list, so this waits until the restarted
      // page has finished or undone the change.
      await expect.poll(() => settled(app), { message: `${name} is half made` }).toBeOneOf(states);
      const found = states.indexOf(await settle(app));
      // Finding the variant from before the click means undone. The next attempt starts from
      // whatever was found, so it again asks for the other one.
      outcomes[name][found === variant ? 0 : 1] += 1;
      variant = found;
    }
  }
  if (KILLS > 5) process.stdout.write(`undone and made: ${JSON.stringify(outcomes)}\n`);
}, 240_000 + KILLS * 10_000);
