import { expect } from 'vitest';
import { ADVANCED_KEYS_PAGE, AdvancedKeysPage, type ModeName } from './advancedKeysPage';
import { scenario } from './scenario';

/** More of them: ADVANCED_KEY_RUNS=200 ADVANCED_KEY_SEED=7 npx vitest run random-advanced-keys */
const RUNS = Number(process.env.ADVANCED_KEY_RUNS ?? 3);
const SEED = Number(process.env.ADVANCED_KEY_SEED ?? 1);
const STEPS = 5;

function generator(seed: number) {
  let state = seed;
  return (below: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

const LETTERS = [...'QWERTYUIOPASDFGHJKLZXCVBNM'];
const MODES: readonly ModeName[] = ['tgl', 'mt', 'dks', 'socd', 'rs', 'end'];
const TYPES = { dks: 0x80, mt: 0x81, tgl: 0x82, socd: 0x83, rs: 0x84, end: 0x85 };
const picks: Record<ModeName, number> = { tgl: 1, mt: 2, end: 2, dks: 2, socd: 0, rs: 0 };

/** What the list must show, read from the keyboard's memory: "TGL Q", "RS A D". Table and records must agree. */
async function heldKeys(keys: AdvancedKeysPage): Promise<string[]> {
  const [table, area, factory] = await Promise.all(['17', '3a', '16'].map((id) => keys.app.keyboard().area(id))) as [
    number[],
    number[],
    number[],
  ];
  const letterOf = (slot: number) => LETTERS.find((letter) => factory[3 * slot + 2] === letter.charCodeAt(0) - 61)!;
  const found = new Set<string>();
  for (let slot = 0; 3 * slot < table.length; slot++) {
    const [type, low, high] = table.slice(3 * slot, 3 * slot + 3) as [number, number, number];
    const mode = MODES.find((name) => TYPES[name] === type);
    if (!mode) {
      expect([slot, type, low, high]).toEqual([slot, ...factory.slice(3 * slot, 3 * slot + 3)]);
      continue;
    }
    const record = area.slice(low + 256 * high);
    expect(record[0]).toBe(type);
    const slots = picks[mode] ? [slot] : [record[2]!, record[5]!];
    expect(slots).toContain(slot);
    found.add([mode.toUpperCase(), ...slots.map(letterOf)].join(' '));
  }
  return [...found].toSorted();
}

async function shownKeys(keys: AdvancedKeysPage): Promise<string[]> {
  const texts = await keys.items.getByRole('button').filter({ hasText: /./ }).allInnerTexts();
  return texts.map((text) => {
    const words = text.split('\n');
    const mode = words.find((word) => word.toLowerCase() in TYPES)!;
    const other = mode === 'RS' || mode === 'SOCD' ? [words.findLast((word) => word.length === 1)] : [];
    return [mode, words[0], ...other].join(' ');
  }).toSorted();
}

scenario('whatever is made, changed and taken away, the keyboard holds what the list shows', {
  keyboards: ['12913'],
  route: ADVANCED_KEYS_PAGE,
}, async (app) => {
  const keys = new AdvancedKeysPage(app);
  await keys.cap('KeyQ').waitFor();
  const pick = async (code: string) => keys.bench.locator(`[data-key=${code}]`).click();
  const agree = async (did: string[]) => {
    const held = await heldKeys(keys);
    await expect.poll(() => shownKeys(keys), { message: did.join(', ') }).toEqual(held);
    return held;
  };

  for (let run = 0; run < RUNS; run++) {
    const random = generator(SEED + run);
    const anyKey = () => `Key${LETTERS[random(LETTERS.length)]}`;
    const did: string[] = [`seed ${SEED + run}`];
    let held: string[] = [];
    const make = async () => {
      const taken = held.join(' ').split(' ');
      const free = LETTERS.filter((letter) => !taken.includes(letter));
      const mode = MODES[random(MODES.length)]!;
      const [first, second] = [free.splice(random(free.length), 1)[0], free[random(free.length)]];
      const board = picks[mode] ? [`Key${first}`] : [`Key${first}`, `Key${second}`];
      await keys.fill(mode, board, Array.from({ length: picks[mode] }, anyKey));
      if (mode === 'dks') await keys.strips.nth(1).getByRole('button').nth(random(4)).click();
      await keys.confirm();
      return `${mode} ${first}${second}`;
    };
    const edit = async (at: number) => {
      await keys.edit(at);
      const title = await keys.bench.getByRole('heading').first().innerText();
      const mode = /\((\w+)\)/.exec(title)![1]!.toLowerCase() as ModeName;
      if (mode === 'socd') await keys.bench.getByRole('radio').nth(random(4)).click();
      else if (mode === 'dks') await pick(anyKey());
      else if (mode === 'rs') {
        const taken = held.join(' ').split(' ');
        await keys.clear(`Key ${1 + random(2)}`).click();
        await keys.cap(`Key${LETTERS.find((letter) => !taken.includes(letter))}`).click();
      } else await keys.addTime(10 + 10 * random(3));
      await keys.confirm();
      return `edit ${at}`;
    };
    const restore = async (at: number) => {
      const letter = held[at]!.split(' ')[1]!;
      await keys.cap(`Key${letter}`).dblclick();
      await keys.button('Confirm').click();
      await expect.poll(() => heldKeys(keys)).not.toContain(held[at]);
      return `restore ${letter}`;
    };
    const restoreAll = async () => {
      await keys.button('Restore advanced keys on Default Layer to default').click();
      await keys.button('Confirm').click();
      await expect.poll(() => heldKeys(keys)).toEqual([]);
      return 'restore all';
    };

    await restoreAll();
    for (let step = 0; step < STEPS; step++) {
      const at = random(held.length || 1);
      const chance = held.length ? random(20) : 0;
      if (chance < 9) did.push(await make());
      else if (chance < 13) did.push(await edit(at));
      else if (chance < 16) did.push(await keys.delete(at).then(() => `delete ${at}`));
      else if (chance < 19) did.push(await restore(at));
      else did.push(await restoreAll());
      held = await agree(did);
    }
  }
}, 240_000 + RUNS * 10_000);
