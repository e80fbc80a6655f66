/*
 * Plays random actions on a keyboard held in memory through the app's own stores, and keeps beside
 * it a model of what the keyboard and the stored profiles must hold. An action is a wish: `act`
 * asks the app for it and then grants it to the models in `worlds`, which become several when the
 * outcome of a refusal or an interruption is uncertain. Faults, killed pages and pulled cables
 * disturb the rounds. After a round `settle` adds the outcomes of the unfinished wishes, one more
 * change must succeed, and `wrongs` must find a model that matches exactly. The order matters,
 * because new profiles enter the models from the store as it stands at the grant.
 */
import { expect, test, vi } from 'vitest';
import { PATIENCE } from '../../../../../tests/patience';
import { followBridge, requestsSent } from '../../../../../tests/support/byHand';
import { page as firstPage, plugIn, rack, SMALL } from '../../../../../tests/support/deviceLayer';
import { leaveTrace, randomFrom } from '../../../../../tests/support/random';
import {
  formatHongRect,
  type HongMacroAction,
  parseHongRect,
  parseKeyRectToAdvancedDeviceState,
} from '@shared/keyboard';

/** A minute shows more: EDIT_SECONDS=60 EDIT_SEED=7 npx vitest run --retry 0 random-profiles */
const SECONDS = Number(process.env.EDIT_SECONDS ?? 3);
/**
 * Seeds the random choices and also picks the kind of keyboard, so a failure is run again with the
 * same number.
 */
const SEED = Number(process.env.EDIT_SEED ?? 1);
const random = randomFrom(SEED);
const some = <T>(list: readonly T[]): T => list[random(list.length)];
const range = (count: number) => Array.from({ length: count }, (_, at) => at);

/** By which commands the parts of a profile are read; the next one writes. */
const PARTS = {
  currentKeyRect: 0x17,
  macCurrentKeyRect: 0x26,
  currentFnKeyRect: 0x33,
  keyTravelArea: 0x38,
  advancedKeyMatrix: 0x3a,
  customLightData: 0x19,
  macroArea: 0x1b,
  currentFunctionalAreaData: 0x14,
};
type Part = keyof typeof PARTS;
const TOGGLE = 0x82;
/**
 * Room is counted in bytes: ten advanced keys take 60 of the 64, an eleventh would need 66.
 */
const [RECORD_LENGTH, ROOM_FOR_RECORDS] = [6, 64];

/** Every setting by its name, with its value as a text. The part that holds it begins the name. */
type Settings = Record<string, string>;

/** How the names begin of all that a player sees as one; with a painted light goes the effect that shows it. */
function thingOf(name: string): string[] {
  // The second prefix matches the light's effect, brightness and colour, but not winLock, which
  // sits in the same part.
  if (name.startsWith('customLightData')) return [name, 'currentFunctionalAreaData 0 light'];
  // Three words are enough to group: "keyTravelArea 3 travel press" becomes "keyTravelArea 3
  // travel", which takes in all the travel settings of that key.
  return [name.split(' ').slice(0, 3).join(' ')];
}

/**
 * Turns raw bytes into named texts, the same way for the keyboard and for a stored profile, so
 * that the two can be compared. Only the advancedKeyMatrix must be there; another part that is
 * undefined or empty yields no settings.
 */
function settingsIn(bytesOf: (part: Part) => Iterable<number> | undefined): Settings {
  const found: Settings = {};
  const records = [...bytesOf('advancedKeyMatrix')!];
  const each = (part: Part, length: number, name: (bytes: number[], record: number) => Settings) => {
    const bytes = [...bytesOf(part) ?? []];
    // A tail shorter than one record is dropped, since the fractional count is cut to a whole
    // number.
    for (const record of range(bytes.length / length)) {
      const values = name(bytes.slice(record * length, (record + 1) * length), record);
      for (const [value, text] of Object.entries(values)) found[`${part} ${record} ${value}`] = text;
    }
  };
  // For a toggle key the second and third byte are an offset into the records, low byte first:
  // 0x82, 6, 0 reads records[8]. The text holds the value found there and not the offset, so the
  // same toggle compares equal wherever its record lies.
  const does = ([type, low, high]: number[]) =>
    type === TOGGLE ? `toggle ${records[256 * high + low + 2]}` : `${type} ${low} ${high}`;
  for (const part of ['currentKeyRect', 'macCurrentKeyRect', 'currentFnKeyRect'] as const)
    each(part, 3, (bytes) => ({ key: does(bytes) }));
  each('customLightData', 3, (bytes) => ({ colour: String(bytes) }));
  const macros = [...bytesOf('macroArea') ?? []];
  if (macros.length > 0) {
    // A macro is known by the times of its actions alone, which is why `macroOf` puts its random
    // value there.
    for (const { index, option } of parseHongRect(macros, 0))
      found[`macroArea ${index} macro`] = String(option.map(({ time }) => time));
  }
  // Bytes 5 and 9 hold two settings each and are split by masks: 0x41 in byte 5 gives a
  // rapidTrigger of 64 and leaves 1 for rapidPress.
  each('keyTravelArea', 12, (bytes) => ({
    'travel press': String(bytes.slice(0, 2)),
    'travel release': String(bytes.slice(2, 4)),
    'travel rapidTrigger': String(bytes[5] & 0x40),
    'travel rapidPress': String([bytes[4], bytes[5] & 0xbf]),
    'travel deadZone': String([bytes[8], bytes[9] & 0x0f]),
    'travel switchType': String(bytes[9] >> 4),
  }));
  each('currentFunctionalAreaData', 70, (bytes) => ({
    'light effect': String(bytes[1]),
    'light brightness': String(bytes[2]),
    'light colour': String(bytes.slice(6, 9)),
    winLock: String(bytes[12]),
  }));
  return found;
}

const kinds = [{ serial: '0A0B0C0D0E0F' }, { serial: '1A1B1C1D1E1F', behindReceiver: true }, { serial: '' }];
/**
 * Seed 1, the default, gives the keyboard behind a receiver, seed 2 the one with an empty serial,
 * seed 3 the first of the list.
 */
const kind = kinds[SEED % 3];
const keyboard = plugIn({ ...kind, info: SMALL, timing: { answer: 0, report: 0, patience: 0 } });
/**
 * Spreads into a new array, so later writes to the keyboard's memory do not change what was read.
 */
const bytesHeld = (part: Part) => [...keyboard.memory.area(PARTS[part])!];
const held = () => settingsIn(bytesHeld);
/**
 * Must be read before anything is written: resets, new profiles and deleted advanced keys are all
 * expected to return to these values.
 */
const factory = held();
/**
 * Imports the stores inside the page's own run, so it has to be repeated for the page that follows
 * a kill.
 */
const dress = async (page: typeof firstPage) => ({
  ...page,
  keymap: await page.run(() => import('@/store/keymap')),
  macros: await page.run(() => import('@/store/macros')),
});
/**
 * Replaced when a page is killed; `act` and the work loop compare against it to notice that their
 * page is gone.
 */
let page: Awaited<ReturnType<typeof dress>>;
const store = () => page.profiles.useProfileStore.getState();

/** What the keyboard and every stored profile must hold. */
interface Model {
  keyboard: Settings;
  profiles: Record<string, { name: string; settings: Settings }>;
  active: string;
}
/** What can have come of it all. There is more than one only until the next look. */
let worlds: Model[];

const partsWhere = (settings: Settings, isWanted: (part: string) => boolean): Settings =>
  Object.fromEntries(Object.entries(settings).filter(([name]) => isWanted(name.split(' ')[0])));

/** Profiles that are new must hold these, but for the macros: they are the keyboard's. */
function add({ profiles }: Model, all: Settings) {
  const settings = partsWhere(all, (part) => part !== 'macroArea');
  // The ids are taken from the store, so this must run after the app has made the profile. Ids the
  // model already knows stay as they are, and if nothing was made nothing is added. The clone
  // keeps profiles from sharing one settings object.
  for (const { id, name } of store().profiles) profiles[id] ??= structuredClone({ name, settings });
}

interface Wish {
  what: string;
  ask(): Promise<unknown>;
  /**
   * Changes the model it is given in place, so callers pass a clone; `grantInPart` instead returns
   * models of its own.
   */
  grant(model: Model): void;
  /** What else can have come of it, when the keyboard refused a part. */
  grantInPart?(model: Model): Model[];
}

const toggles = (settings: Settings) => Object.values(settings).filter((text) => text.startsWith('toggle')).length;

/**
 * The active profile takes up the whole of what was pressed here, also where the keyboard showed it already, and nothing
 * else of what that holds.
 */
function set(now: Model, name: string, value: string) {
  // The keyboard takes the value first, because the loop below copies from it into the profile.
  now.keyboard[name] = value;
  if (name.startsWith('macroArea')) return;
  const profile = now.profiles[now.active];
  // Works on a copy, so that the whole change can be dropped for the profile when its toggles do
  // not fit.
  const next = { ...profile.settings };
  const [part] = name.split(' ');
  const thing = thingOf(name);
  // What the keyboard would not tell when the profile was made comes whole.
  if (!Object.keys(next).some((other) => other.startsWith(part))) thing.push(part);
  // Copies the neighbours too. Painting one key also brings the keyboard's present light effect,
  // brightness and colour into the profile, even if the profile held others.
  for (const other of Object.keys(now.keyboard))
    if (thing.some((start) => other.startsWith(start))) next[other] = now.keyboard[other];
  // Where it has no room for one more advanced key, it keeps its own.
  if (toggles(next) * RECORD_LENGTH <= ROOM_FOR_RECORDS) profile.settings = next;
}

const rewrite = (part: Exclude<Part, 'advancedKeyMatrix'>, at: number, ...bytes: number[]) =>
  page.edits.edit([part], async (kb) => {
    // As many bytes are taken out as are put in, so the part keeps its length.
    await kb.write(part, kb.bytes(part).toSpliced(at, bytes.length, ...bytes));
    kb.choose(part, [at]);
  });

const macroOf = (time: number): HongMacroAction[] => [{ key: 'KeyQ', option: 'down', time }];

function change(): Wish {
  // Slots run from 0 to 15 and values from 1 to 99, so `byte` is never zero.
  const [slot, byte] = [random(16), 1 + random(99)];
  const table = some(['currentKeyRect', 'macCurrentKeyRect', 'currentFnKeyRect'] as const);
  const key = `currentKeyRect ${slot} key`;
  const wish = (name: string, value: unknown, ask: () => Promise<unknown>): Wish => ({
    what: `${name} = ${value}`,
    ask,
    // The text has to look as `settingsIn` writes it: [5, 1] becomes "5,1".
    grant: (now) => set(now, name, String(value)),
  });
  const setting = (name: string, value: unknown, settings: Parameters<typeof page.device.changeSettings>[0]) =>
    wish(`currentFunctionalAreaData 0 ${name}`, value, () => page.device.changeSettings(settings));
  const advanced = () => {
    // Asks the keyboard's present bytes whether the slot has an advanced key. If it has one, the
    // wish is to delete it and the factory key is expected back; otherwise a toggle is saved
    // there.
    const { advancedKeysAddedBySlot: { [slot]: record } } = parseKeyRectToAdvancedDeviceState(
      bytesHeld('currentKeyRect'),
      bytesHeld('advancedKeyMatrix'),
    );
    return record
      ? wish(key, factory[key], () => page.keymap.deleteAdvancedKey({ slot, record }))
      : wish(key, `toggle ${byte}`, () => page.keymap.saveAdvancedKey({ mode: 'tgl', time: byte, key: 'KeyQ' }, slot));
  };
  // The list holds functions and only the drawn one is called, so no other wish is prepared.
  // `advanced` stands in it twice and is drawn twice as often as the others.
  return some([
    () => wish(`${table} ${slot} key`, `16 0 ${byte}`, () => rewrite(table, 3 * slot, 16, 0, byte)),
    advanced,
    advanced,
    () => wish(`keyTravelArea ${slot} travel press`, [byte, 1], () => rewrite('keyTravelArea', 12 * slot, byte, 1)),
    () =>
      wish(
        `keyTravelArea ${slot} travel rapidTrigger`,
        64 * (byte % 2),
        () => page.device.changeTravel([slot], { isRapidTrigger: byte % 2 === 1 }),
      ),
    () =>
      wish(
        `customLightData ${slot} colour`,
        [byte, 2, 3],
        () => page.device.paintLights({ [3 * slot]: true }, `#${byte.toString(16).padStart(2, '0')}0203`),
      ),
    () => wish(`macroArea ${slot} macro`, byte, () => page.macros.writeMacro(slot, macroOf(byte))),
    () => setting('light effect', byte % 9, { effect: byte % 9 }),
    () => setting('light brightness', byte % 5, { brightness: byte % 5 }),
    () => setting('winLock', byte % 2, { winLock: byte % 2 === 1 }),
    () => setting('light colour', [byte, 0, 255], { colour: `#${byte.toString(16).padStart(2, '0')}00ff` }),
  ])();
}

/** Of which parts the keyboard may have refused something since the last look. */
const refused = new Set<string>();

function apply({ id } = some(store().profiles)): Wish {
  // Lays the profile's settings over the keyboard's. Names the profile lacks, such as the macros,
  // keep the value the keyboard has.
  const take = (now: Model, isTaken: (name: string) => boolean) => {
    now.active = id;
    for (const [name, value] of Object.entries(now.profiles[id].settings))
      if (isTaken(name)) now.keyboard[name] = value;
    return now;
  };
  return {
    what: `apply ${id}`,
    ask: () => store().switchTo(id),
    grant: (now) => void take(now, () => true),
    grantInPart: (now) =>
      range(2 ** refused.size).map((choice) => {
        // Each bit of `choice` stands for one refused part. With two of them, 0 leaves out none, 1
        // the first, 2 the second and 3 both. At most seven parts can be in the set, which makes
        // up to 128 models from one.
        const left = [...refused].filter((_, at) => choice & (1 << at));
        return take(structuredClone(now), (name) => !left.includes(name.split(' ')[0]));
      }),
  };
}

const reset = (): Wish => ({
  what: 'reset',
  ask: () => page.device.resetKeyboard(),
  // A copy, since `set` writes into the keyboard's settings and would otherwise change `factory`.
  // The profiles and the active id stay as they were.
  grant: (now) => void (now.keyboard = { ...factory }),
});

/** What only the database has to do with. */
function arrange(): Wish {
  const { profiles, createProfile, duplicateProfile, removeProfile, renameProfile } = store();
  const [{ id }, name] = [some(profiles), `Name ${random(1000)}`];
  // The first other profile in the stored order is expected to become active when the active one
  // is deleted. With a single profile it is undefined, but then no deletion is offered.
  const next = profiles.find((other) => other.id !== id);
  const wishes: Wish[] = [
    { what: `rename ${id}`, ask: () => renameProfile(id, name), grant: (now) => (now.profiles[id].name = name) },
    {
      what: 'create',
      ask: () => createProfile(name),
      grant: (now) => add(now, factory),
      // A cable that is pulled at its end costs it the colours.
      grantInPart(now) {
        const next = structuredClone(now);
        add(next, partsWhere(factory, (part) => part !== 'customLightData'));
        return [next];
      },
    },
    { what: `copy ${id}`, ask: () => duplicateProfile(id, name), grant: (now) => add(now, now.profiles[id].settings) },
    {
      what: `delete ${id}`,
      ask: () => removeProfile(id),
      grant(now) {
        if (now.active === id) now.active = next!.id;
        delete now.profiles[id];
      },
    },
  ];
  // Above five profiles it must be a deletion, which keeps the list short; with only one left,
  // deletion is cut from the choice.
  return profiles.length > 5 ? wishes[3] : some(wishes.slice(0, profiles.length > 1 ? 4 : 3));
}

const granted = (wish: Wish) => (world: Model) => {
  // Clones first, so the world before the wish survives and `settle` can keep both.
  const next = structuredClone(world);
  wish.grant(next);
  return next;
};

/** Cut short by a pulled cable or a kill: all of it is there, or nothing. */
const open = new Set<Wish>();
let trail: string[] = [];
let trace: (act: string) => void;
function note(line: string) {
  trail.push(line);
  trace(line);
}

async function act(wish: Wish): Promise<boolean> {
  // Remembers the page it began on, because a kill can replace it during the wait.
  const life = page;
  open.add(wish);
  trace(`${wish.what} ...`);
  // A failure becomes its text instead of a rejection, so wishes that run together do not stop one
  // another.
  const result = await wish.ask().then(() => 'done', String);
  if (life !== page) return false;
  note(`${wish.what}: ${result}`);
  // With the cable out the wish stays in `open`, as it does after a kill, and `settle` deals with
  // it. If `settle` has already cleared it, it must not be granted a second time.
  if (!keyboard.plugged || !open.delete(wish)) return false;
  const isInPart = wish.grantInPart && /^(NotTaken|Unread)Error/.test(result);
  // What could not be taken back may have ended it before it began, too.
  const isUnsure = result.endsWith('taken back');
  // The refusal is judged by the error's name at the start of the text. Any other failure leaves
  // the worlds as they are, so the action must then have had no effect.
  if (isInPart) worlds = worlds.flatMap((world) => [...wish.grantInPart!(world), ...(isUnsure ? [world] : [])]);
  else if (result === 'done') worlds = worlds.map(granted(wish));
  // Most are the same: with each refusal there would be many times as many.
  worlds = [...new Map(worlds.map((world) => [JSON.stringify(world), world])).values()];
  return result === 'done';
}

/** When the keyboard is open again. */
function settle() {
  // Every open wish at least doubles the worlds: three of them turn one world into eight or more
  // before equal ones are merged. Call it only once the store is loaded again, since granting a
  // new profile looks there for its id.
  for (const wish of open)
    worlds = worlds.flatMap((world) => [world, granted(wish)(world), ...(wish.grantInPart?.(world) ?? [])]);
  open.clear();
}

const differences = (is: unknown, should: unknown, where = ''): string[] =>
  is instanceof Object && should instanceof Object
    ? Object.keys({ ...is, ...should }).flatMap((key) =>
      differences(is[key as never], should[key as never], `${where} ${key}`)
    )
    : is === should
    ? []
    : [`${where} is ${is}, not ${should}`];

/** Of the world that comes nearest. */
function wrongs(): string[] {
  // Brings the store and the keyboard into the shape of a Model. A stored profile goes through
  // `settingsIn` with its own advancedKeyMatrix, so its toggles are looked up in its own records.
  const { profiles: stored, activeProfileId: active } = store();
  const profiles = Object.fromEntries(stored.map(({ id, name, data }) => {
    const parts: Partial<Record<Part, number[]>> = page.profiles.areasOf(data);
    return [id, { name, settings: settingsIn((part) => parts[part]) }];
  }));
  const now = { keyboard: held(), profiles, active };
  const all = worlds.map((world) => ({ world, wrong: differences(now, world) }));
  const nearest = all.reduce((best, one) => (one.wrong.length < best.wrong.length ? one : best));
  // Only an exact match ends the uncertainty. Otherwise all worlds stay, so that the next poll can
  // still find one that fits.
  if (nearest.wrong.length === 0) worlds = [nearest.world];
  return nearest.wrong;
}

/** However busy the machine is. */
const openKeyboard = () => expect.poll(() => page.open(keyboard).then(() => store().profiles[0])).toBeDefined();

async function pullCable() {
  keyboard.unplug();
  // Waits until the app has noticed the loss; only then is the lost session forgotten and the
  // keyboard free to be plugged in again.
  await expect.poll(() => page.hid.deviceManager.getDevice(keyboard.path('command'))).toBeFalsy();
  page.session.forgetLostSession();
}

/**
 * Writes straight into the keyboard's memory, past the app, so neither the stored profiles nor the
 * models learn of it here.
 */
const setElsewhere = () => {
  for (const part of Object.keys(PARTS) as Part[]) {
    const [bytes, slot] = [keyboard.memory.area(PARTS[part])!, random(16)];
    if (part.endsWith('Rect')) bytes.set([16, 0, random(99)], 3 * slot);
    if (part === 'macroArea') {
      const macros = parseHongRect([...bytes], 0);
      // Formats to the old length, so the macros fill exactly the bytes they came from.
      bytes.set(formatHongRect(macros.with(slot, { ...macros[slot], option: macroOf(random(99)) }), bytes.length));
    }
    if (['customLightData', 'keyTravelArea'].includes(part))
      bytes.set([random(99), 1, random(99)], 12 * random(6));
    if (part === 'currentFunctionalAreaData') { for (const at of [1, 2, 12]) bytes[at] = random(2); }
  }
};

/** What else happens to a keyboard. No profile is another one after it. */
const fates: Record<string, () => Promise<unknown>> = {
  'reset by its own keys': async () => {
    const { onboard } = page.edits.activeConnection();
    // Read before the reset, as the poll below waits for a higher number.
    const { generation } = onboard;
    keyboard.memory.reset();
    keyboard.send('sync', Uint8Array.of(7, 2, 0x10));
    await expect.poll(() => onboard.generation).toBeGreaterThan(generation);
  },
  'reset unheard, or new firmware': async () => {
    await pullCable();
    // The reset happens while the cable is out, so the app can find out only after it is plugged
    // in again.
    keyboard.memory.reset();
    keyboard.plug();
    await openKeyboard();
  },
  'another computer': async () => {
    await pullCable();
    setElsewhere();
    keyboard.plug({ newPath: random(2) === 0 });
    await openKeyboard();
  },
  'another program': async () => {
    setElsewhere();
    window.dispatchEvent(new Event('blur'));
  },
};

test(
  'the profile in use holds what was stored in it and what was set here since; no other changes or appears',
  async () => {
    for (const level of ['log', 'info', 'warn', 'error'] as const)
      vi.spyOn(console, level).mockImplementation(() => {});
    trace = leaveTrace(`random-profiles-${SEED}`, () => [keyboard]);
    const end = Date.now() + SECONDS * 1000;
    page = await dress(firstPage);
    await page.run(openKeyboard);
    // The start is a single world: the keyboard as it is now, and the profiles the app made on
    // opening, expected to hold the factory settings.
    worlds = [{ keyboard: held(), profiles: {}, active: store().activeProfileId! }];
    add(worlds[0], factory);
    while (Date.now() < end) {
      const life = page;
      let isOver = false;
      const work = async () => {
        // Three to eight rounds, fewer if the page is killed or the cable pulled.
        for (let left = 3 + random(6); left > 0 && life === page && keyboard.plugged; left--) {
          // Three times out of four one wish goes alone; otherwise a change, an apply and another
          // change overlap, and are granted in the order they finish.
          const wishes = random(4)
            ? [some([change, change, change, apply, apply, arrange, reset])]
            : [change, apply, change];
          await Promise.all(wishes.map((wish) => act(wish())));
        }
        isOver = true;
      };
      // Also ends when the work is over, so that nobody waits for requests that will not come.
      const requests = (count: number) => requestsSent(count, () => !isOver);
      const disturb = async () => {
        for (; !isOver; await requests(10 + random(100))) {
          const [act, part] = [some(['refuse', 'silent', 'late'] as const), some(Object.keys(PARTS) as Part[])];
          // No setting's name begins with advancedKeyMatrix, because toggles are told under their
          // keys. Its refusal is therefore counted against currentKeyRect.
          if (act === 'refuse') refused.add(part === 'advancedKeyMatrix' ? 'currentKeyRect' : part);
          keyboard.faults.add({ act, command: PARTS[part] + 1, chunk: random(2), times: some([1, 2, 4]) });
        }
      };
      // The list has two entries for eight numbers, so three rounds in four pass without an event.
      const event = ['kill', 'pull'][random(8)];
      trail = [];
      note(`seed ${SEED}, ${event}`);
      const working = page.run(() => Promise.all([work(), disturb()]));
      if (event) await requests(random(400));
      if (event === 'pull') keyboard.unplug();
      // The old page's work is not awaited after a kill. Assigning the new page is what makes that
      // work's loop stop and its late results be ignored.
      if (event === 'kill') page = await dress(await page.kill());
      else await working;
      isOver = true;
      // The check that follows must not be disturbed, so faults not yet used up are removed.
      keyboard.faults.clear();
      if (event === 'kill') followBridge();
      await page.run(async () => {
        if (event === 'pull') {
          await pullCable();
          keyboard.plug({ newPath: random(2) === 0 });
        }
        if (event) await openKeyboard();
        // What failed is taken back, and what no profile holds yet is saved, with the next change.
        await expect.poll(() => page.edits.edit([], async () => true)).toBe(true);
        // Comes after the reopening and before the next change, so that change is granted to every
        // world still possible.
        settle();
        const message = trail.join('\n');
        // Each try draws a new change; a try that failed has been accounted for by `act`.
        await expect.poll(() => act(change()), { message }).toBe(true);
        await expect.poll(() => wrongs(), { message }).toEqual([]);
        // Cleared only after a look that matched, since until then an apply may still have to
        // reckon with these parts.
        refused.clear();
        if (random(3)) return;
        const fate = some(Object.keys(fates));
        note(fate);
        await fates[fate]();
        // The match above left a single world. Its keyboard is taken as found, while its profiles
        // and active id stay, so the next look shows whether the fate altered them.
        worlds[0].keyboard = held();
      });
    }
    expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  },
  SECONDS * 1000 + 3 * PATIENCE,
);
