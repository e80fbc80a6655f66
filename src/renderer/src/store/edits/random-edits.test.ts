import { beforeAll, expect, test, vi } from 'vitest';
import type { VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import type { Act } from '../../../../../stand-ins/keyboard/faults';
import { followBridge, type KnobTurn, requestsSent, turnKnob } from '../../../../../tests/support/byHand';
import { page as firstPage, plugIn, rack, SMALL } from '../../../../../tests/support/deviceLayer';
import { leaveTrace, randomFrom } from '../../../../../tests/support/random';
import {
  decodeAdvancedKey,
  type HongMacroAction,
  parseHongRect,
  parseKeyRectToAdvancedDeviceState,
} from '@shared/keyboard';
import { pause } from '@shared/promises';

/** A minute shows more: EDIT_SECONDS=60 EDIT_SEED=7 npx vitest run --retry 0 random-edits */
const SECONDS = Number(process.env.EDIT_SECONDS ?? 3);
const SEED = Number(process.env.EDIT_SEED ?? 1);
/** With EDIT_REPORTS=3 the keyboards also report what they are sent, 3 ms later. A knob that is turned meanwhile may lose. */
const REPORTS = process.env.EDIT_REPORTS;

/** These are changed byte by byte; the Windows layer, its advanced keys and the macros by their meaning. */
const AREAS = { currentFnKeyRect: 0x33, macCurrentKeyRect: 0x26, keyTravelArea: 0x38 } as const;
type Name = keyof typeof AREAS;
const NAMES = Object.keys(AREAS) as Name[];
const [WINDOWS, FACTORY, RECORDS, MACROS] = [0x17, 0x16, 0x3a, 0x1b];
const TRAVEL_WRITE = 0x39;
const WRITES = [0x18, 0x34, 0x27, 0x1c, TRAVEL_WRITE, 0x3b];
const FAULTS: Act[] = [
  'refuse',
  'refuse',
  'refuse',
  'refuse',
  'delay',
  'delay',
  'short',
  'wrong-checksum',
  'fail-write',
  'silent',
  'late',
];

const random = randomFrom(SEED);

/** Values have two or three bytes. Of each twelve bytes, hands change the first six, and edits the others. */
const isForHands = (at: number) => at % 12 < 6;

/** The page of the program, and what it has besides: another one takes its place when it is killed. */
async function dress(page: typeof firstPage) {
  page.database.db.deviceProfiles.hook('updating', () => {
    if (isFull) throw new Error('full');
  });
  followBridge();
  const [keymap, macros] = await page.run(() => Promise.all([import('@/store/keymap'), import('@/store/macros')]));
  return { ...page, keymap, macros };
}
let isFull = false;
let page: Awaited<ReturnType<typeof dress>>;
let trace: (act: string) => void;

/** What a keyboard should hold. */
interface Model {
  bytes: Record<Name, number[]>;
  /** Times by slot. */
  toggles: Record<string, number>;
  macros: HongMacroAction[][];
}

interface Wish {
  what: string;
  ask(): Promise<unknown>;
  grant(model: Model): void;
}

const held = ({ memory }: VirtualKeyboard) =>
  Object.fromEntries(NAMES.map((name) => [name, [...memory.area(AREAS[name])!]])) as Record<Name, number[]>;

class Subject {
  expected: Model;
  readonly knobs = new Map<number, KnobTurn>();
  /** Asked for, and nothing told yet. */
  readonly open = new Set<Wish>();

  constructor(readonly keyboard: VirtualKeyboard) {
    this.expected = { bytes: held(keyboard), toggles: {}, macros: [[], [], []] };
  }

  get isActive() {
    return this.keyboard.path('command') === activeId();
  }

  place(isByHand = false) {
    const name = NAMES[random(NAMES.length)];
    const at = 12 * random(this.expected.bytes[name].length / 12) + random(6) + (isByHand ? 0 : 6);
    return { name, at, byte: random(256) };
  }

  private bytes(): Wish {
    const changes = [this.place(), this.place()].slice(random(2));
    if (changes[1]?.name === changes[0].name) changes.pop();
    return {
      what: JSON.stringify(changes),
      ask: () =>
        page.edits.edit(changes.map(({ name }) => name), async (kb) => {
          const next = changes.map(({ name, at, byte }) => [name, kb.bytes(name).with(at, byte)] as const);
          await (next.length === 2 ? kb.writeTogether(next[0], next[1]) : kb.write(...next[0]));
        }),
      grant: ({ bytes }) => changes.forEach(({ name, at, byte }) => (bytes[name][at] = byte)),
    };
  }

  private toggle(): Wish {
    const [slot, time] = [random(6), 10 * (1 + random(99))];
    const { [slot]: seen } =
      parseKeyRectToAdvancedDeviceState(this.area(WINDOWS), this.area(RECORDS)).advancedKeysAddedBySlot;
    if (seen && random(2)) {
      return {
        what: `no toggle ${slot}`,
        ask: () => page.keymap.deleteAdvancedKey({ slot, record: seen }),
        grant: ({ toggles }) => void delete toggles[slot],
      };
    }
    return {
      what: `toggle ${slot}, ${time}`,
      ask: () => page.keymap.saveAdvancedKey({ mode: 'tgl', time, key: 'KeyQ' }, slot, seen && { slot, record: seen }),
      grant: ({ toggles }) => void (toggles[slot] = time),
    };
  }

  private macro(): Wish {
    const [slot, time] = [random(3), random(1000)];
    const option = Array.from({ length: random(5) }, (): HongMacroAction => ({ key: 'KeyA', option: 'down', time }));
    return {
      what: `macro ${slot}, ${JSON.stringify(option)}`,
      ask: () => page.macros.writeMacro(slot, option),
      grant: ({ macros }) => void (macros[slot] = option),
    };
  }

  async edit() {
    const wish = [this.bytes, this.bytes, this.toggle, this.macro][random(4)].call(this);
    this.open.add(wish);
    trace(`${wish.what} ...`);
    const life = page;
    const end = () => life === page && this.open.delete(wish);
    await wish.ask().catch((error) => {
      trace(`${wish.what}: ${error}`);
      end();
      throw error;
    });
    trace(`${wish.what}: done`);
    if (end()) wish.grant(this.expected);
  }

  /** Only what the page can hear: before that it reads the keyboard anyway. */
  turnKnob() {
    const { serial, behindReceiver } = this.keyboard.options;
    const isHeard = page.hid.deviceManager.getSyncConnection(this.keyboard.path('command'));
    // Without a serial number, what a hand has changed hides in another port which keyboard it is.
    if (!isHeard || serial === '' || behindReceiver) return;
    const { at, byte } = { at: 12 * random(16) + random(6), byte: random(256) };
    trace(`knob ${at} = ${byte}`);
    this.knobs.set(at, turnKnob(this.keyboard, AREAS.keyTravelArea, TRAVEL_WRITE, at, byte, page.hid));
    this.expected.bytes.keyTravelArea[at] = byte;
  }

  /** By another computer or another program, which tells nobody here. */
  useElsewhere() {
    const { name, at, byte } = this.place(true);
    trace(`elsewhere ${name}[${at}] = ${byte}`);
    this.keyboard.memory.area(AREAS[name])![at] = byte;
    this.expected.bytes[name][at] = byte;
    if (name === 'keyTravelArea') this.knobs.delete(at);
  }

  private area = (command: number) => [...this.keyboard.memory.area(command)!];

  /** What is not as it should be on the keyboard. */
  wrongs({ bytes, toggles, macros } = this.expected): string[] {
    const now = held(this.keyboard);
    const [table, factory, records] = [WINDOWS, FACTORY, RECORDS].map(this.area);
    const { advancedKeysAddedBySlot: keys } = parseKeyRectToAdvancedDeviceState(table, records);
    const times = Object.entries(keys).map((
      [slot, record],
    ) => [slot, (decodeAdvancedKey(record) as { time: number }).time]);
    const isMoved = table.some((byte, at) => byte !== factory[at] && !(Math.floor(at / 3) in toggles));
    const options = parseHongRect(this.area(MACROS), 12924).map(({ option }) => option);
    const compare = (what: string, is: unknown, should: unknown) =>
      JSON.stringify(is) === JSON.stringify(should)
        ? []
        : [`${what}: ${JSON.stringify(is)}, not ${JSON.stringify(should)}`];
    return [
      ...NAMES.flatMap((name) => bytes[name].flatMap((byte, at) => {
        const isMet = name === 'keyTravelArea' && this.knobs.has(at) && (REPORTS || this.knobs.get(at)!.wasMet);
        if (isMet) bytes[name][at] = now[name][at];
        return isMet ? [] : compare(`${name}[${at}]`, now[name][at], byte);
      })),
      ...compare('toggles', Object.fromEntries(times), toggles),
      ...compare('macros', options.slice(0, 3), macros),
      ...(isMoved ? ['A key without an advanced function is not as from the factory'] : []),
    ];
  }

  /** What the profile has got, or the screen shows, against the keyboard. */
  disagreements(): string[] {
    const { data } = page.profiles.useProfileStore.getState().profiles[0];
    const { useKeyboardStore, useKeyTravelStore, useAdvancedKeyStore } = page.device;
    const kept = { ...data.keymap, keyTravelArea: data.keyTravelArea, advancedKeyMatrix: data.advancedKeyMatrix };
    const shown = {
      ...useKeyboardStore.getState(),
      ...useKeyTravelStore.getState(),
      ...useAdvancedKeyStore.getState(),
    };
    const all = { ...AREAS, currentKeyRect: WINDOWS, advancedKeyMatrix: RECORDS };
    return Object.entries(all).flatMap(([area, command]) => {
      const name = area as keyof typeof all;
      // What a hand, or another program, has changed reaches them later, or never.
      return this.area(command).flatMap((byte, at) => (name in AREAS && isForHands(at) ? [] : [
        ...(kept[name][at] === byte ? [] : [`${name}[${at}] is ${kept[name][at]} in the profile, not ${byte}`]),
        ...(shown[name][at] === byte ? [] : [`${name}[${at}] is ${shown[name][at]} on the screen, not ${byte}`]),
      ]));
    });
  }

  /** After a kill all of the change that was under way is there, or nothing. */
  settle() {
    for (const wish of this.open) {
      const model = structuredClone(this.expected);
      wish.grant(model);
      if (this.wrongs().length && !this.wrongs(model).length) this.expected = model;
    }
    this.open.clear();
  }
}

const activeId = () => {
  try {
    return page.edits.activeConnection().id;
  } catch {
    return undefined;
  }
};

beforeAll(() => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

test(
  'whatever goes wrong, keyboard, profile and screen hold exactly what the accepted edits and hands add up to',
  async () => {
    trace = leaveTrace(`random-edits-${SEED}`, () => rack.keyboards);
    page = await dress(firstPage);
    // Behind a long task the host's time limits end early: that is no fault of the program.
    const patience = 0;
    const subjects = [
      { serial: '0A0B0C0D0E0F' },
      { serial: '1A1B1C1D1E1F', behindReceiver: true },
      { serial: '' },
    ].map((options) => new Subject(plugIn({ ...options, info: SMALL, timing: { answer: 0, patience } })));
    const counts = { accepted: 0, rejected: 0, rounds: 0, kills: 0, closings: 0 };
    const end = Date.now() + SECONDS * 1000;
    const active = () => subjects.find(({ isActive }) => isActive);

    let callers = 0;
    let isClosing = false;
    const call = async () => {
      callers += 1;
      const life = page;
      for (let left = 4 + random(12); left > 0 && life === page && !isClosing; left--) {
        const result = await active()?.edit().then(() => 'accepted' as const, () => 'rejected' as const);
        if (result) counts[result] += 1;
      }
      if (life === page) callers -= 1;
    };

    const requests = (count: number) => requestsSent(count, () => callers > 0);

    const turnKnobs = async () => {
      for (; callers > 0; await requests(random(60))) active()?.turnKnob();
    };

    const makeTrouble = async () => {
      for (; callers > 0; await requests(10 + random(60))) {
        const keyboard = active()?.keyboard;
        if (!keyboard) continue;
        const act = FAULTS[random(FAULTS.length)];
        const ms = act === 'late' ? undefined : random(10);
        keyboard.faults.add({ act: 'refuse', command: WRITES[random(WRITES.length)], chunk: random(2) });
        keyboard.faults.add({ act, chunk: [0, 0, 1, 1, 2, 3][random(6)], ms, times: [1, 1, 2, 4][random(4)] });
        isFull = random(6) === 0;
        if (random(4) === 0)
          void page.device.runFullRefreshWithDriverSync(keyboard.path('command'), () => false).catch(() => {});
      }
    };

    const pullCable = async (keyboard: VirtualKeyboard) => {
      await requests(random(200));
      keyboard.unplug();
    };

    const next = async () => {
      callers = 0;
      page = await dress(await page.kill());
    };
    const kill = async () => {
      await requests(random(200));
      counts.kills += 1;
      await next();
    };
    /** The window waits for what has been asked for. */
    const close = async () => {
      await requests(random(200));
      isClosing = true;
      while (page.edits.isWriting() || callers > 0) await pause(1);
      counts.closings += 1;
      await next();
      isClosing = false;
    };

    await page.run(() => page.open(subjects[0].keyboard));
    while (Date.now() < end) {
      if (REPORTS) {
        for (const one of rack.keyboards) one.faults.add({ act: 'report-writes', ms: +REPORTS, times: 0 });
      }
      counts.rounds += 1;
      trace(`round ${counts.rounds}`);
      const subject = active()!;
      const life = page;
      const work = life.run(() => [call(), call(), call(), turnKnobs(), makeTrouble()]);
      const event = random(10);
      if (event < 2) work.push(life.run(() => pullCable(subject.keyboard)));
      await (event === 2 ? kill() : event === 3 ? close() : Promise.all(work));
      for (const { keyboard } of subjects) keyboard.faults.clear();
      isFull = false;
      await page.run(async () => {
        const { deviceManager } = page.hid;
        while (!subject.keyboard.plugged && deviceManager.getDevice(subject.keyboard.path('command'))) await pause(1);
        page.session.forgetLostSession();
        subject.keyboard.plug({ newPath: random(2) === 0 });
        if (life !== page) await page.open(subject.keyboard);
        subject.settle();
        const one = random(3) === 0 ? subjects[random(subjects.length)] : subject;
        if (!one.isActive) await page.open(one.keyboard);
        // What failed is taken back, and what no profile holds yet is saved, with the next change.
        await page.edits.edit([], async () => {});
        await one.edit().catch(() => {});
        const message = `round ${counts.rounds}, event ${event}, seed ${SEED}, ${JSON.stringify(counts)}`;
        // On a busy machine that one fails, too, and is taken back behind the answer.
        await expect.poll(() => [...one.wrongs(), ...one.disagreements()], { message }).toEqual([]);
        one.useElsewhere();
        window.dispatchEvent(new Event('blur'));
      });
    }
    expect(counts.accepted).toBeGreaterThan(0);
    expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  },
  SECONDS * 1000 + 30_000,
);
