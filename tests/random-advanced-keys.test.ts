/*
 * Plays random sequences of edits on the advanced keys page and compares, after each step, what
 * the user was shown with what the keyboard's memory holds. Both sides are brought to the same
 * short texts: one reader decodes the memory tables, others read the open editor and the list.
 * What the editor shows at confirmation becomes the expectation, so the test needs no model of its
 * own for what a click does. A run depends on its seed and begins by restoring the layer, so it
 * can be repeated without the runs before it.
 */
import { expect } from 'vitest';
import { ADVANCED_KEYS_PAGE, AdvancedKeysPage, type ModeName } from './advancedKeysPage';
import { scenario } from './scenario';

/** More of them: ADVANCED_KEY_RUNS=200 ADVANCED_KEY_SEED=7 npx vitest run --retry 0 random-advanced-keys */
const RUNS = Number(process.env.ADVANCED_KEY_RUNS ?? 3);
/**
 * Run number n uses SEED + n: 200 runs from seed 7 cover the seeds 7 to 206, and a failing seed
 * given here comes back as the first run.
 */
const SEED = Number(process.env.ADVANCED_KEY_SEED ?? 1);
const STEPS = 5;

/**
 * Gives a function that draws whole numbers from 0 to below - 1. Math.imul and >>> 0 keep the
 * state an unsigned 32-bit number, so a seed yields the same draws again. Seed 1 makes the state
 * 1015568748, about 0.236 of the range, and a first random(20) is then 4.
 */
function generator(seed: number) {
  let state = seed;
  return (below: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

const LETTERS = [...'QWERTYUIOPASDFGHJKLZXCVBNM'];
const MODES: readonly ModeName[] = ['tgl', 'mt', 'dks', 'socd', 'rs', 'end'];
/**
 * The first byte of a key's triplet in the table, and again the first byte of the record that the
 * triplet points to.
 */
const TYPES = { dks: 0x80, mt: 0x81, tgl: 0x82, socd: 0x83, rs: 0x84, end: 0x85 };
/**
 * The position in this list is the number of a moment, so the order must be that of moments in
 * rowsOf.
 */
const MOMENTS = ['Press Start', 'Press Bottom', 'Release from Bottom', 'Full Release'];

/**
 * 'A' has the character code 65 and the usage 4, hence the 61. Other usages than those of letters
 * find nothing.
 */
const letterOf = (usage: number) => LETTERS.find((letter) => usage === letter.charCodeAt(0) - 61)!;
const word = (record: readonly number[], at: number) => record[at]! + 256 * record[at + 1]!;

/** The rows of a dynamic keystroke as "A 0-3", "B 1-1,3-3". */
function rowsOf(record: readonly number[]): string[] {
  // Byte 1 counts what follows the first two bytes, so the last four bytes of the record are the
  // two words that its entries refer to.
  const end = record[1]! + 2;
  const [shallow, deep] = [word(record, end - 4), word(record, end - 2)];
  // Presses have the high bit set, releases don't: an entry's word equal to deep + 0x8000 becomes
  // moment 1, plain deep becomes 2.
  const moments = [shallow + 0x8000, deep + 0x8000, deep, shallow];
  let at = 4;
  // Four half bytes count the entries of the four rows, the low half first. Entries take six bytes
  // and lie row after row, so at runs on from one row to the next: with 0x21 in byte 2, the first
  // row reads bytes 4 to 9 and the second 10 to 21.
  return [record[2]! & 15, record[2]! >> 4, record[3]! & 15, record[3]! >> 4].map((count) => {
    const entries = Array.from({ length: count }, () => record.slice(at, at += 6));
    const marks = entries.map((entry) => [2, 4].map((from) => moments.indexOf(word(entry, from))).join('-'));
    return count ? `${letterOf(entries[0]![1]!)} ${marks.join()}` : '';
  });
}

/** What the keyboard does, from its memory: "TGL Q A 100", "SOCD A D 2", "DKS Q [A 0-3] [] [] []". */
async function heldKeys(keys: AdvancedKeysPage): Promise<string[]> {
  const [table, area, factory] = await Promise.all(['17', '3a', '16'].map((id) => keys.app.keyboard().area(id))) as [
    number[],
    number[],
    number[],
  ];
  const keyAt = (slot: number) => letterOf(factory[3 * slot + 2]!);
  // Both slots of a pair give the same text, which the set keeps once.
  const found = new Set<string>();
  for (let slot = 0; 3 * slot < table.length; slot++) {
    const [type, low, high] = table.slice(3 * slot, 3 * slot + 3) as [number, number, number];
    const mode = MODES.find((name) => TYPES[name] === type);
    if (!mode) {
      // A key without an advanced function must hold its factory triplet, so anything left over
      // from a deleted one fails here.
      expect([slot, type, low, high]).toEqual([slot, ...factory.slice(3 * slot, 3 * slot + 3)]);
      continue;
    }
    // The other two bytes are an offset into the area, low byte first: 0x20 and 0x01 lead to 288.
    const record = area.slice(low + 256 * high);
    expect(record[0]).toBe(type);
    const name = mode.toUpperCase();
    if (mode === 'socd' || mode === 'rs') {
      // A pair's record names its two slots and their two usages. It must include the slot that
      // led here, and the usages must be the factory ones of those slots.
      const slots = [record[2]!, record[5]!];
      expect(slots).toContain(slot);
      expect(slots.map(keyAt)).toEqual([record[4]!, record[7]!].map(letterOf));
      found.add([name, ...slots.map(keyAt), ...(mode === 'socd' ? [record[1]! >> 4] : [])].join(' '));
    } else if (mode === 'dks') found.add(`DKS ${keyAt(slot)} ${rowsOf(record).map((row) => `[${row}]`).join(' ')}`);
    else {
      const actions = (mode === 'tgl' ? [5] : [5, 7]).map((at) => letterOf(record[at]!));
      found.add([name, keyAt(slot), ...actions, word(record, 2)].join(' '));
    }
  }
  return [...found].toSorted();
}

/** The same of the open editor, as it looks. */
async function editedKey(keys: AdvancedKeysPage): Promise<string> {
  const title = await keys.bench.getByRole('heading').first().innerText();
  const mode = /\((\w+)\)/.exec(title)![1]!;
  const slots = await keys.bench.locator('.key-slot').evaluateAll((all) =>
    all.map((slot) => slot.querySelector('.key')?.textContent ?? '')
  );
  if (mode === 'DKS') {
    const marks = await keys.strips.evaluateAll((all) =>
      all.map((strip) =>
        [...strip.querySelectorAll('.stage[aria-pressed=true]')].map((stage) => stage.ariaDescription!)
      )
    );
    const rows = marks.map((row, at) => {
      // A stage of a single moment has no dash in its description, so the end falls back to the
      // start: "Press Bottom" becomes 1-1.
      const shown = row.map((text) => text.split(' – ').map((moment) => MOMENTS.indexOf(moment)));
      return slots[at + 1] ? `[${slots[at + 1]} ${shown.map(([from, to = from]) => `${from}-${to}`).join()}]` : '[]';
    });
    return ['DKS', slots[0], ...rows].join(' ');
  }
  if (mode === 'RS') return ['RS', ...slots].join(' ');
  const number = mode === 'SOCD'
    ? await keys.bench.getByRole('radio').evaluateAll((all) => all.findIndex((radio) => radio.ariaChecked === 'true'))
    : await keys.bench.getByRole('slider').getAttribute('aria-valuenow');
  return [mode, ...slots, number].join(' ');
}

/** Which keys it is about: "TGL Q", "RS A D". */
const shortly = (key: string) => key.split(' ').slice(0, /^(RS|SOCD)/.test(key) ? 3 : 2).join(' ');

/** The keys of the list, in its order. */
async function listedKeys(keys: AdvancedKeysPage): Promise<string[]> {
  const texts = await keys.items.getByRole('button').filter({ hasText: /./ }).allInnerTexts();
  return texts.map((text) => {
    const words = text.split('\n');
    const mode = words.find((entry) => entry.toLowerCase() in TYPES)!;
    // Only pairs are named by two letters; the second is the last line of the item that is one
    // character long.
    const other = mode === 'RS' || mode === 'SOCD' ? [words.findLast((entry) => entry.length === 1)] : [];
    return [mode, words[0], ...other].join(' ');
  });
}

scenario('whatever is made, changed and taken away, the keyboard does what its user was shown', {
  keyboards: ['12913'],
  route: ADVANCED_KEYS_PAGE,
}, async (app) => {
  const keys = new AdvancedKeysPage(app);
  await keys.cap('KeyQ').waitFor();

  for (let run = 0; run < RUNS; run++) {
    const random = generator(SEED + run);
    const oneOf = <Item>(items: readonly Item[]) => items[random(items.length)]!;
    const did: string[] = [`seed ${SEED + run}`];
    /** What the keyboard must do by now. */
    let wanted: string[] = [];
    /** Letters whose keys have no advanced function, in any order. */
    const free = () => {
      const taken = wanted.flatMap((key) => shortly(key).split(' ').slice(1));
      const left = LETTERS.filter((letter) => !taken.includes(letter));
      // Splicing makes the three letters differ. A step takes up at most two letters, so at most 8
      // of the 26 are gone before the fifth step; with more than 12 steps there might not be three
      // left.
      return Array.from({ length: 3 }, () => left.splice(random(left.length), 1)[0]!) as [string, string, string];
    };
    const press = (letter: string) => keys.cap(`Key${letter}`).click();
    const pick = () => keys.pick(`Key${oneOf(LETTERS)}`);

    const rows = async () => (await editedKey(keys)).match(/\[.*?\]/g)!;
    /** Whatever is done to a row of a dynamic keystroke, the others stay. Gives what it shows then. */
    const changeRow = async (row: number, change: () => Promise<unknown>) => {
      const before = await rows();
      await change();
      const after = await rows();
      expect(after.with(row, ''), did.join(', ')).toEqual(before.with(row, ''));
      return after[row]!;
    };
    const act = async () => {
      const slots = keys.bench.locator('.key-slot');
      const next = await slots.evaluateAll((all) => all.findIndex((slot) => slot.ariaCurrent === 'true'));
      // Slot 0 is the key itself, so slot n belongs to row n - 1. If no row's slot is current, the
      // first empty row is expected to take the letter; if none is empty, nothing is done.
      const row = next > 0 ? next - 1 : (await rows()).indexOf('[]');
      if (row >= 0) expect(await changeRow(row, pick), did.join(', ')).not.toBe('[]');
    };
    const mark = async (row: number) => {
      const stages = keys.strips.nth(row).locator('.stage');
      const at = random(await stages.count());
      await changeRow(row, () => stages.nth(at).click({ force: true }));
    };
    const draw = async (row: number) => {
      const bars = await keys.strips.nth(row).locator('.bar').count();
      if (bars) await changeRow(row, () => keys.drawTo(row, random(bars), random(7) / 2));
    };
    const clear = async (row: number) => {
      const cross = keys.clear(`row ${row + 1}`);
      if (await cross.count()) expect(await changeRow(row, () => cross.click())).toBe('[]');
    };
    const move = async () => {
      const before = await rows();
      // Another key pressed on the board must leave the rows as they are. No bookkeeping is
      // needed, since confirm reads the key from the editor.
      await press(free()[0]);
      expect(await rows(), did.join(', ')).toEqual(before);
    };
    const changeRows = async (isNew: boolean) => {
      // Half of the choices or more are act, which fills rows for the others to work on. act and
      // move ignore the row number that is drawn for them.
      for (let change = 0; change < 5; change++)
        await oneOf([act, act, act, mark, mark, draw, clear, isNew ? move : act])(random(4));
      // An editor with four empty rows gets a letter before it is saved. A row with a letter but
      // no moment, "[A ]", gets one too: without entries the memory would give "[]" and the texts
      // would differ.
      if ((await rows()).every((row) => row === '[]')) await act();
      for (const [row, text] of (await rows()).entries()) if (/^\[\w \]$/.test(text)) await mark(row);
    };
    const changePair = async (first: string, second: string) => {
      const [one, other] = oneOf([[first, second], [second, first], [free()[0], second]] as const);
      for (const key of [2, 1]) await keys.clear(`Key ${key}`).click();
      await press(one);
      await press(other);
    };
    /** Saves what the editor shows. */
    const confirm = async () => {
      // Read before the click, so that the expectation is what the user saw when confirming.
      const shown = await editedKey(keys);
      await keys.confirm();
      return shown;
    };

    const make = async () => {
      const mode = oneOf(MODES);
      const [first, second, third] = free();
      await keys.mode(mode).click();
      await press(first);
      if (mode === 'rs' || mode === 'socd') await press(second);
      else if (mode === 'dks') await changeRows(true);
      else {
        await pick();
        if (mode !== 'tgl') await pick();
        if (random(2)) await press(third);
      }
      const made = await confirm();
      wanted.push(made);
      return made;
    };
    const edit = async (key: string) => {
      await keys.edit((await listedKeys(keys)).indexOf(shortly(key)));
      // The reopened editor must show exactly what was there when the key was last saved.
      expect(await editedKey(keys), did.join(', ')).toBe(key);
      const [mode, first, second] = key.split(' ') as [string, string, string];
      if (mode === 'DKS') await changeRows(false);
      else if (mode === 'SOCD' && random(2)) await keys.bench.getByRole('radio').nth(random(4)).click();
      else if (mode === 'SOCD' || mode === 'RS') await changePair(first, second);
      else await keys.addTime(10 + 10 * random(3));
      const changed = await confirm();
      wanted[wanted.indexOf(key)] = changed;
      return `${key} to ${changed}`;
    };
    const end = async (key: string) => {
      wanted = wanted.filter((other) => other !== key);
      if (random(2)) await keys.delete((await listedKeys(keys)).indexOf(shortly(key)));
      else {
        await keys.cap(`Key${key.split(' ')[1]}`).dblclick();
        await keys.button('Delete').click();
      }
      return `end ${key}`;
    };
    const endAll = async () => {
      wanted = [];
      await keys.button('Restore advanced keys on Default Layer to default').click();
      await keys.button('Confirm').click();
      return 'end all';
    };

    await endAll();
    for (let step = 0; step < STEPS; step++) {
      const key = wanted.length ? oneOf(wanted) : undefined;
      // With no key there is nothing to edit or end, and 0 leads to make. Otherwise 8 of 20 draws
      // make, 7 edit, 4 end one and 1 ends all.
      const chance = key ? random(20) : 0;
      if (chance < 8) did.push(await make());
      else if (chance < 15) did.push(await edit(key!));
      else if (chance < 19) did.push(await end(key!));
      else did.push(await endAll());
      // Order doesn't count, so both sides are sorted. The message lists the seed and the steps so
      // far, the last one included.
      await expect.poll(() => heldKeys(keys), { message: did.join(', ') }).toEqual(wanted.toSorted());
      await expect.poll(async () => (await listedKeys(keys)).toSorted(), { message: did.join(', ') })
        .toEqual(wanted.map(shortly).toSorted());
    }
  }
}, 240_000 + RUNS * 10_000);
