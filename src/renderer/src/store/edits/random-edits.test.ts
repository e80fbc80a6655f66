import { beforeAll, expect, test, vi } from 'vitest';
import type { VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import type { Act } from '../../../../../stand-ins/keyboard/faults';
import { type KnobTurn, traffic, turnKnob } from '../../../../../tests/support/byHand';
import { edits, open, plugIn, profiles, rack } from '../../../../../tests/support/deviceLayer';
import { exchangeLimit } from '@/apis/areas';
import { deviceManager } from '@/apis/hid';
import { db } from '@/store/database';
import { runFullRefreshWithDriverSync } from '@/store/device';
import { forgetLostSession } from '@/store/session';

/** A minute shows more: EDIT_SECONDS=60 EDIT_SEED=7 npx vitest run random-edits */
const SECONDS = Number(process.env.EDIT_SECONDS ?? 3);
const SEED = Number(process.env.EDIT_SEED ?? 1);

const AREAS = { currentKeyRect: 0x17, currentFnKeyRect: 0x33, keyTravelArea: 0x38, advancedKeyMatrix: 0x3a } as const;
type Name = keyof typeof AREAS;
const NAMES = Object.keys(AREAS) as Name[];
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
const TRAVEL_WRITE = 0x39;
const WRITES = [0x18, 0x34, TRAVEL_WRITE, 0x3b];

/** 24 slots, 16 of them with a travel record: a round is short, and a lost byte is soon seen. */
const SMALL = '00 00 7C 32 18 01 18 10 01 03 21 01 04 04 00 00 01 90 01 7C 01 0A 00 FA 00 01 00 64 00 C8 00 64 '
  + '00 01 00 00 00 1E 00 1E 00 14 00 00 0C 0A 00 46 00 00 00';

function generator(seed: number) {
  let state = seed;
  return (below: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

const random = generator(SEED);
const pause = (ms: number) =>
  new Promise((resolve) => {
    setTimeout(resolve, ms);
  });
const held = ({ memory }: VirtualKeyboard) =>
  Object.fromEntries(NAMES.map((name) => [name, [...memory.area(AREAS[name])!]])) as Record<Name, number[]>;

/** A keyboard and what it should hold. Edits change its odd bytes, hands the even ones. */
class Subject {
  readonly expected: Record<Name, number[]>;
  readonly knobs = new Map<number, KnobTurn>();

  constructor(readonly keyboard: VirtualKeyboard) {
    this.expected = held(keyboard);
  }

  get isActive() {
    return this.keyboard.path('command') === activeId();
  }

  place(hand = 1) {
    const name = NAMES[random(NAMES.length)];
    return { name, at: 2 * random(this.expected[name].length / 2) + hand, byte: random(256) };
  }

  async edit() {
    const changes = [this.place(), this.place()].slice(random(2));
    if (changes[1]?.name === changes[0].name) changes.pop();
    const needs = changes.map(({ name }) => name);
    await edits.edit(needs, async (kb) => {
      const next = changes.map(({ name, at, byte }) => [name, kb.bytes(name).with(at, byte)] as const);
      await (next.length === 2 ? kb.writeTogether(next[0], next[1]) : kb.write(...next[0]));
    });
    for (const { name, at, byte } of changes) this.expected[name][at] = byte;
  }

  /** Only what the page can hear: before that it reads the keyboard anyway. */
  turnKnob() {
    if (!deviceManager.getSyncConnection(this.keyboard.path('command'))) return;
    const { at, byte } = { at: 2 * random(96), byte: random(256) };
    this.knobs.set(at, turnKnob(this.keyboard, AREAS.keyTravelArea, TRAVEL_WRITE, at, byte));
    this.expected.keyTravelArea[at] = byte;
  }

  /** On another computer, which tells nobody here. */
  useElsewhere() {
    const { name, at, byte } = this.place(0);
    this.keyboard.memory.area(AREAS[name])![at] = byte;
    this.expected[name][at] = byte;
    if (name === 'keyTravelArea') this.knobs.delete(at);
  }

  /** What is not as it should be, on the keyboard and in its profile. */
  wrongs() {
    const now = held(this.keyboard);
    const { data } = profiles.useProfileStore.getState().profiles[0];
    const kept = { ...data.keymap, keyTravelArea: data.keyTravelArea, advancedKeyMatrix: data.advancedKeyMatrix };
    return NAMES.flatMap((name) => this.expected[name].flatMap((byte, at) => {
      const isMet = name === 'keyTravelArea' && this.knobs.get(at)?.wasMet;
      if (isMet) this.expected[name][at] = now[name][at];
      return [
        ...(now[name][at] === byte || isMet ? [] : [`${name}[${at}] is ${now[name][at]}, not ${byte}`]),
        ...(kept[name][at] === byte || at % 2 === 0 ? [] : [`${name}[${at}] is ${kept[name][at]} in the profile`]),
      ];
    }));
  }
}

const activeId = () => {
  try {
    return edits.activeConnection().id;
  } catch {
    return undefined;
  }
};

beforeAll(() => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

test('whatever goes wrong, each keyboard holds exactly what the accepted edits and hands add up to', async () => {
  const subjects = [
    { serial: '0A0B0C0D0E0F' },
    { serial: '1A1B1C1D1E1F', behindReceiver: true },
  ].map((options) => new Subject(plugIn({ ...options, info: SMALL, timing: { answer: 0, patience: 20 } })));
  exchangeLimit.ms = 30;
  const counts = { accepted: 0, rejected: 0, rounds: 0 };
  let isFull = false;
  db.deviceProfiles.hook('updating', () => {
    if (isFull) throw new Error('full');
  });
  const end = Date.now() + SECONDS * 1000;
  const active = () => subjects.find(({ isActive }) => isActive);

  let callers = 0;
  const call = async () => {
    callers += 1;
    for (let left = 4 + random(12); left > 0; left--) {
      try {
        await active()!.edit();
        counts.accepted += 1;
      } catch {
        counts.rejected += 1;
      }
    }
    callers -= 1;
  };

  /** Trouble comes with the traffic, however fast the machine is. */
  const requests = async (count: number) => {
    const last = traffic.requests + count;
    while (callers > 0 && traffic.requests < last)
      await new Promise((resolve) => {
        setImmediate(resolve);
      });
  };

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
      if (random(4) === 0) void runFullRefreshWithDriverSync(keyboard.path('command'), () => false).catch(() => {});
    }
  };

  const pullCable = async (keyboard: VirtualKeyboard) => {
    await requests(random(200));
    keyboard.unplug();
  };

  await open(subjects[0].keyboard);
  while (Date.now() < end) {
    counts.rounds += 1;
    const subject = active()!;
    const work = [call(), call(), call(), turnKnobs(), makeTrouble()];
    if (random(5) === 0) work.push(pullCable(subject.keyboard));
    await Promise.all(work);
    for (const { keyboard } of subjects) keyboard.faults.clear();
    isFull = false;
    while (!subject.keyboard.plugged && deviceManager.getDevice(subject.keyboard.path('command'))) await pause(1);
    forgetLostSession();
    subject.keyboard.plug({ newPath: random(2) === 0 });
    const next = random(3) === 0 ? subjects[1 - subjects.indexOf(subject)] : subject;
    if (!next.isActive) await open(next.keyboard);
    // What failed is taken back, and what no profile holds yet is saved, with the next change.
    await edits.edit([], async () => {});
    await next.edit();
    expect(next.wrongs(), `round ${counts.rounds}, seed ${SEED}, ${JSON.stringify(counts)}`).toEqual([]);
    if (next.keyboard.options.behindReceiver) next.useElsewhere();
  }
  expect(counts.accepted).toBeGreaterThan(0);
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
}, SECONDS * 1000 + 30_000);
