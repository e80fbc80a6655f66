import { expect, test, vi } from 'vitest';
import { PATIENCE } from '../../../../../tests/patience';
import { followBridge, requestsSent } from '../../../../../tests/support/byHand';
import { page as firstPage, plugIn, rack, SMALL } from '../../../../../tests/support/deviceLayer';
import { randomFrom } from '../../../../../tests/support/random';

/** A minute shows more: EDIT_SECONDS=60 EDIT_SEED=7 npx vitest run random-profiles */
const SECONDS = Number(process.env.EDIT_SECONDS ?? 3);
const SEED = Number(process.env.EDIT_SEED ?? 1);
const random = randomFrom(SEED);
const some = <T>(list: readonly T[]): T => list[random(list.length)];

/** By which commands the parts of a profile are read; the next one writes. Settings alone would not tell of a reset. */
const PARTS = {
  currentKeyRect: 0x17,
  macCurrentKeyRect: 0x26,
  currentFnKeyRect: 0x33,
  keyTravelArea: 0x38,
  advancedKeyMatrix: 0x3a,
  customLightData: 0x19,
};
type Part = keyof typeof PARTS;
type Bytes = Record<Part, number[]>;
const NAMES = Object.keys(PARTS) as Part[];
const bytesOf = (part: (name: Part) => Iterable<number>) =>
  Object.fromEntries(NAMES.map((name) => [name, [...part(name)]])) as Bytes;

const kinds = [{ serial: '0A0B0C0D0E0F' }, { serial: '1A1B1C1D1E1F', behindReceiver: true }, { serial: '' }];
const keyboard = plugIn({ ...kinds[SEED % 3], info: SMALL, timing: { answer: 0, report: 0, patience: 0 } });
const held = () => bytesOf((name) => keyboard.memory.area(PARTS[name])!);
const factory = held();
let page = firstPage;
const store = () => page.profiles.useProfileStore.getState();

/** What the keyboard and every stored profile must hold. */
interface Model {
  keyboard: Bytes;
  profiles: Record<string, { name: string; bytes: Bytes }>;
}
let model: Model = { keyboard: held(), profiles: {} };

/** Profiles that are new must hold these. */
function add({ profiles }: Model, bytes: Bytes) {
  for (const { id, name } of store().profiles) profiles[id] ??= structuredClone({ name, bytes });
}

interface Wish {
  what: string;
  ask(): Promise<unknown>;
  /** What must come of it, also when it has failed. */
  grant(model: Model, isDone: boolean): void;
}

function change(): Wish {
  const part = some(NAMES);
  const [at, byte] = [random(factory[part].length), random(256)];
  return {
    what: `${part}[${at}] = ${byte}`,
    ask: () => page.edits.edit([part], (kb) => kb.write(part, kb.bytes(part).with(at, byte))),
    grant(now, isDone) {
      if (isDone) now.keyboard[part][at] = byte;
      add(now, now.keyboard);
      const { activeProfileId, refused } = store();
      if (isDone && !refused.includes(part)) now.profiles[activeProfileId!].bytes[part][at] = byte;
    },
  };
}

function apply(): Wish {
  const { id } = some(store().profiles);
  return {
    what: `apply ${id}`,
    ask: () => store().switchTo(id),
    grant(now, isDone) {
      add(now, now.keyboard);
      const { activeProfileId, refused } = store();
      const isTaken = (part: Part) => isDone || (id === activeProfileId && !refused.includes(part));
      now.keyboard = bytesOf((part) => (isTaken(part) ? now.profiles[id].bytes : now.keyboard)[part]);
    },
  };
}

const reset = (): Wish => ({
  what: 'reset',
  ask: () => page.device.resetKeyboard().then(store().outlastReset),
  grant(now, isDone) {
    if (isDone) now.keyboard = structuredClone(factory);
  },
});

/** What only the database has to do with. */
function arrange(): Wish {
  const { profiles, createProfile, duplicateProfile, removeProfile, renameProfile } = store();
  const [{ id }, name] = [some(profiles), `Name ${random(1000)}`];
  const wishes: Wish[] = [
    { what: `rename ${id}`, ask: () => renameProfile(id, name), grant: (now) => (now.profiles[id].name = name) },
    { what: 'create', ask: () => createProfile(name), grant: (now) => add(now, factory) },
    { what: `copy ${id}`, ask: () => duplicateProfile(id, name), grant: (now) => add(now, now.profiles[id].bytes) },
    { what: `delete ${id}`, ask: () => removeProfile(id), grant: (now) => delete now.profiles[id] },
  ];
  return profiles.length > 5 ? wishes[3] : some(wishes.slice(0, profiles.length > 1 ? 4 : 3));
}

/** Cut short by a pulled cable or a kill: all of it is there, or nothing. */
const open = new Set<Wish>();
let trail: string[] = [];

async function act(wish: Wish): Promise<boolean> {
  const life = page;
  open.add(wish);
  const result = await wish.ask().then(() => 'done', String);
  if (life !== page) return false;
  trail.push(`${wish.what}: ${result}`);
  if (keyboard.plugged && open.delete(wish)) wish.grant(model, result === 'done');
  return result === 'done';
}

const differences = (is: unknown, should: unknown, where = ''): string[] =>
  is instanceof Object && should instanceof Object
    ? Object.keys({ ...is, ...should }).flatMap((key) =>
      differences(is[key as never], should[key as never], `${where} ${key}`)
    )
    : is === should
    ? []
    : [`${where} is ${is}, not ${should}`];

function wrongs(should = model): string[] {
  const { profiles: stored, activeProfileId, refused } = store();
  const profiles = Object.fromEntries(stored.map(({ id, name, data }) => {
    const parts = page.profiles.areasOf(data);
    return [id, { name, bytes: bytesOf((part) => parts[part]) }];
  }));
  const keyboard = held();
  const inUse = bytesOf((part) => (refused.includes(part) ? keyboard : profiles[activeProfileId!].bytes)[part]);
  return differences({ keyboard, profiles, inUse }, { ...should, inUse: should.keyboard });
}

/** When the keyboard is open again. A profile that could not begin before has begun then. */
function settle() {
  for (const wish of open) {
    for (const isDone of [false, true]) {
      const next = structuredClone(model);
      wish.grant(next, isDone);
      add(next, next.keyboard);
      if (wrongs().length > 0 && wrongs(next).length === 0) model = next;
    }
  }
  open.clear();
  add(model, model.keyboard);
}

/** However busy the machine is. */
const openKeyboard = () => expect.poll(() => page.open(keyboard).then(() => store().profiles[0])).toBeDefined();

test('whatever goes wrong, each profile keeps what was set in it, and the keyboard holds the one in use', async () => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const end = Date.now() + SECONDS * 1000;
  await page.run(openKeyboard);
  add(model, factory);
  while (Date.now() < end) {
    const life = page;
    let isOver = false;
    const work = async () => {
      for (let left = 3 + random(6); left > 0 && life === page && keyboard.plugged; left--) {
        const wishes = random(4) ? [some([change, change, apply, arrange])] : [change, apply, change];
        await Promise.all(wishes.map((wish) => act(wish())));
      }
      isOver = true;
    };
    const requests = (count: number) => requestsSent(count, () => !isOver);
    const disturb = async () => {
      for (; !isOver; await requests(10 + random(100))) {
        const [act, command] = [some(['refuse', 'silent', 'late'] as const), PARTS[some(NAMES)] + 1];
        keyboard.faults.add({ act, command, chunk: random(2), times: some([1, 2, 4]) });
      }
    };
    const event = ['kill', 'pull'][random(8)];
    trail = [`seed ${SEED}, ${event}`];
    const working = page.run(() => Promise.all([work(), disturb()]));
    if (event) await requests(random(400));
    if (event === 'pull') keyboard.unplug();
    if (event === 'kill') page = await page.kill();
    else await working;
    isOver = true;
    keyboard.faults.clear();
    if (event === 'kill') followBridge();
    await page.run(async () => {
      if (event === 'pull') {
        await expect.poll(() => page.hid.deviceManager.getDevice(keyboard.path('command'))).toBeFalsy();
        page.session.forgetLostSession();
        keyboard.plug({ newPath: random(2) === 0 });
      }
      if (event) await openKeyboard();
      // What failed is taken back, and what no profile holds yet is saved, with the next change.
      await expect.poll(() => page.edits.edit([], async () => true)).toBe(true);
      settle();
      const message = trail.join('\n');
      await expect.poll(() => act(change()), { message }).toBe(true);
      await expect.poll(() => wrongs(), { message }).toEqual([]);
      if (random(3) === 0) await expect.poll(() => act(reset())).toBe(true);
    });
  }
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
}, SECONDS * 1000 + 3 * PATIENCE);
