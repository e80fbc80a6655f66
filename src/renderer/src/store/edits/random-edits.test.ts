import { beforeAll, expect, test, vi } from 'vitest';
import type { Act } from '../../../../../stand-ins/keyboard/faults';
import { edits, open, plugIn, rack } from '../../../../../tests/support/deviceLayer';
import { runFullRefreshWithDriverSync } from '@/store/device/refresh';

/** A minute shows more: EDIT_SECONDS=60 EDIT_SEED=7 npx vitest run random-edits */
const SECONDS = Number(process.env.EDIT_SECONDS ?? 3);
const SEED = Number(process.env.EDIT_SEED ?? 1);

const AREAS = { currentKeyRect: 0x17, currentFnKeyRect: 0x33, keyTravelArea: 0x38, advancedKeyMatrix: 0x3a } as const;
type Name = keyof typeof AREAS;
const NAMES = Object.keys(AREAS) as Name[];
const FAULTS: Act[] = ['refuse', 'silent', 'delay', 'late', 'short', 'wrong-checksum', 'fail-write'];

function generator(seed: number) {
  let state = seed;
  return (below: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

interface Change {
  area: Name;
  at: number;
  byte: number;
}

const pause = (ms: number) => new Promise((resolve) => { setTimeout(resolve, ms); });

const apply = (changes: readonly Change[]) => {
  const [first, second] = changes.map(({ area }) => area);
  return edits.edit([first, second ?? first], async (kb) => {
    const next = changes.map(({ area, at, byte }) => [area, kb.bytes(area).with(at, byte)] as const);
    await (next.length === 2 ? kb.writeTogether(next[0], next[1]) : kb.write(...next[0]));
  });
};

beforeAll(() => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

test('whatever goes wrong, each keyboard holds exactly what the accepted edits add up to', async () => {
  const random = generator(SEED);
  const keyboards = [plugIn(), plugIn({ productId: 12737, serial: '' })];
  const expected = keyboards.map(({ memory }) =>
    Object.fromEntries(NAMES.map((name) => [name, [...memory.area(AREAS[name])!]])) as Record<Name, number[]>);
  let current = 0;
  const counts = { accepted: 0, rejected: 0, switches: 0 };
  const end = Date.now() + SECONDS * 1000;
  await open(keyboards[current]);

  const change = (target: Record<Name, number[]>): Change => {
    const area = NAMES[random(NAMES.length)];
    return { area, at: random(target[area].length), byte: random(256) };
  };
  /** The keyboard that an edit made now belongs to; none in the middle of a switch. */
  const active = () => keyboards.findIndex((keyboard) => keyboard.path('command') === edits.activeConnection().id);

  const caller = async () => {
    while (Date.now() < end) {
      const target = expected[active()];
      const changes = [change(target)];
      const second = change(target);
      if (random(4) === 0 && second.area !== changes[0].area) changes.push(second);
      try {
        await apply(changes);
        for (const { area, at, byte } of changes) target[area][at] = byte;
        counts.accepted += 1;
      } catch {
        counts.rejected += 1;
        await pause(1);
      }
    }
  };

  const trouble = async () => {
    while (Date.now() < end) {
      await pause(random(60));
      keyboards[current].faults.add({ act: FAULTS[random(FAULTS.length)], chunk: random(8), ms: random(20) });
      const id = keyboards[current].path('command');
      if (random(3) === 0) edits.forgetCopies(id, [NAMES[random(NAMES.length)]]);
      if (random(8) === 0) void runFullRefreshWithDriverSync(id, () => false).catch(() => {});
      if (random(12) !== 0) continue;
      for (const { faults } of keyboards) faults.clear();
      current = 1 - current;
      await open(keyboards[current]);
      counts.switches += 1;
    }
  };

  await Promise.all([caller(), caller(), caller(), trouble()]);
  for (const [at, keyboard] of keyboards.entries()) {
    keyboard.faults.clear();
    await open(keyboard);
    const held = Object.fromEntries(NAMES.map((name) => [name, [...keyboard.memory.area(AREAS[name])!]]));
    const wrong = NAMES.flatMap((name) => held[name].flatMap((byte, index) =>
      (byte === expected[at][name][index] ? [] : [`${name}[${index}] is ${byte}, not ${expected[at][name][index]}`])));
    expect(wrong, `keyboard ${at}, seed ${SEED}, ${JSON.stringify(counts)}`).toEqual([]);
  }
  expect(Math.min(counts.accepted, counts.switches)).toBeGreaterThan(SECONDS / 2);
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
}, SECONDS * 1000 + 30_000);
