/*
 * Plays random keymap changes on plugged-in virtual keyboards and compares the result with a model
 * after each one. A Player holds that model for one keyboard: what was given to which key, and how
 * the switches stand. Its act() draws a change as an Act, the test awaits ask(), and grant()
 * brings the model up to date only if ask() gave true. Then wrongs() works out from the model what
 * each slot should do and holds it against the keyboard's memory and the profiles. The model must
 * change after the keyboard and before that comparison, or the two would differ without cause.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import type { VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import { open, plugIn, rack } from '../../../../../tests/support/deviceLayer';
import { leaveTrace, randomFrom } from '../../../../../tests/support/random';
import { useKeyboardStore } from '@/store/device';
import { areasOf, useProfileStore } from '@/store/profiles';
import {
  type AdvancedKey,
  type CodeName,
  decodeAdvancedKey,
  isMacLayoutInUse,
  parseKeyRectToAdvancedDeviceState,
  type Triplet,
  tripletOfCode,
} from '@shared/keyboard';
import * as keymap from '.';

/** A minute shows more: EDIT_SECONDS=60 EDIT_SEED=7 npx vitest run --retry 0 random-layers */
const SECONDS = Number(process.env.EDIT_SECONDS ?? 3);
/**
 * Repeats the same draws, but the loop stops by the clock, so two runs with one seed may differ in
 * length.
 */
const SEED = Number(process.env.EDIT_SEED ?? 1);
const random = randomFrom(SEED);
const some = <T>(list: readonly T[]): T => list[random(list.length)];

const PRODUCTS = [12700, 12737, 12913, 12924];
const [SETTINGS, RECORDS] = [0x14, 0x3a];
/** By which commands the layers are read: as they are, and as they were from the factory. */
const TABLES = { default: [0x17, 0x16], fn: [0x33, 0x32], mac: [0x26, 0x25], macFn: [0x29, 0x28] } as const;
type Layer = keyof typeof TABLES;
/**
 * Names as a profile has them, with the command that reads the same bytes from the keyboard;
 * wrongs() compares the two.
 */
const PARTS = {
  currentKeyRect: 0x17,
  currentFnKeyRect: 0x33,
  macCurrentKeyRect: 0x26,
  macCurrentFnKeyRect: 0x29,
  currentFunctionalAreaData: SETTINGS,
  advancedKeyMatrix: RECORDS,
};

type Pairs = readonly (readonly [CodeName, CodeName])[];
const ARROWS: Pairs = [['KeyW', 'ArrowUp'], ['KeyA', 'ArrowLeft'], ['KeyS', 'ArrowDown'], ['KeyD', 'ArrowRight']];
/**
 * Used in two ways: on the fn layer an imitation exchanges the places of these keys, on the
 * default layer it exchanges the functions themselves.
 */
const MODIFIERS: Pairs = [['MetaLeft', 'AltLeft'], ['MetaRight', 'AltRight']];
/** The left Alt key keeps its own: were all of these something else, nobody could see whether a Mac is imitated. */
const KEYS = ['KeyW', 'ArrowUp', 'KeyA', 'ArrowLeft', 'KeyD', 'MetaLeft', 'AltRight', 'KeyF', 'KeyK', 'Minus'] as const;
/** A macro, a combination, a key of the user's own: these stand in lists. */
const LISTED: readonly Triplet[] = [[0x60, 2, 3], [0x70, 5, 0x4c], [0x20, 1, 0x20]];
/**
 * The listed ones are among these so that release() can meet keys that hold them.
 */
const FUNCTIONS: readonly Triplet[] = [[0x10, 0, 0x4a], [0x10, 1, 0], [0x20, 0xe2, 0], ...LISTED];

/** What the user gave to a key: three bytes, or an advanced function. Keys are named by their slots. */
type Given = Triplet | AdvancedKey;
/**
 * A triplet is an array without `mode`; a slot to which nothing was given is undefined and must
 * not reach the `in` test.
 */
const isAdvanced = (given?: Given): given is AdvancedKey => given !== undefined && 'mode' in given;

interface Act {
  what: string;
  /** Whether it was done. */
  ask(): Promise<boolean>;
  grant(): void;
  /** Nothing must come of it. */
  isRefused?: boolean;
}

/**
 * Turns a rejection into false, so that a refused change can be compared like a done one.
 */
const done = (change: Promise<unknown>) => change.then(() => true, () => false);

/**
 * Knows what each key should do by what the player wants: a function belongs to what is printed on a key. Where that is
 * while a switch is on, is asked only when somebody looks.
 */
class Player {
  private readonly factory: number[];
  /** By what the key does from the factory. */
  private readonly slots: ReadonlyMap<string, number>;
  /**
   * Layers with at least one byte that is not zero when the player is made. Acts draw from these
   * alone, so an empty layer is neither changed nor compared.
   */
  private readonly layers: Layer[];
  /**
   * Keyed by the home slot, the one where the function lies with the switches off, so a turn of a
   * switch needs no change here. The slots inside a pair are homes too.
   */
  private readonly given: Record<Layer, Record<number, Given>> = { default: {}, fn: {}, mac: {}, macFn: {} };
  /**
   * `imitation` and `macLayers` can both be true: choosing a Mac layer does not end an imitation
   * on the Windows layers.
   */
  private readonly on = { wasd: false, imitation: false, macLayers: false };

  constructor(readonly keyboard: VirtualKeyboard) {
    this.factory = this.memory(0x16);
    // Slot n begins at byte 3n of the factory table. Should two slots have the same triplet, the
    // later one is found.
    this.slots = new Map(
      Array.from(
        { length: this.factory.length / 3 },
        (_, slot) => [String(this.factory.slice(3 * slot, 3 * slot + 3)), slot],
      ),
    );
    this.layers = (Object.keys(TABLES) as Layer[]).filter((layer) => this.memory(TABLES[layer][0]).some(Boolean));
  }

  /**
   * A copy, so the factory table kept by the constructor does not follow later writes.
   */
  private memory(command: number) {
    return [...this.keyboard.memory.area(command)!];
  }

  private slotOf(key: CodeName) {
    return this.slots.get(String(tripletOfCode(key))) ?? -1;
  }

  private partnerOf(slot: number, pairs: Pairs) {
    const slots = pairs.map((pair) => pair.map((key) => this.slotOf(key))).find((pair) => pair.includes(slot));
    // With slots [10, 25], slot 25 has index 1 and gives slots[0], which is 10. Where the factory
    // lacks one key of the pair, its slot is -1 and nothing moves.
    return slots?.every((one) => one >= 0) ? slots[1 - slots.indexOf(slot)] : slot;
  }

  /** On which key the functions of this one are, and the other way round. */
  private moved(layer: Layer, slot: number) {
    // Exchanging twice leads back, so the same method finds the home of a place and the place of a
    // home.
    if (this.on.wasd && this.partnerOf(slot, ARROWS) !== slot) return this.partnerOf(slot, ARROWS);
    return this.on.imitation && layer === 'fn' ? this.partnerOf(slot, MODIFIERS) : slot;
  }

  private shouldDo(layer: Layer, slot: number): unknown {
    const home = this.moved(layer, slot);
    const given = this.given[layer][home];
    // The members are remembered by home, but the keyboard's records name present places, so each
    // is moved. The spreads keep the order of the properties, which counts in a comparison by JSON
    // text.
    if (isAdvanced(given) && 'pair' in given)
      return { ...given, pair: given.pair.map((key) => ({ ...key, slot: this.moved(layer, key.slot) })) };
    // Comes before the imitation: a key on the default layer that was given something keeps it,
    // while its partner still changes.
    if (given) return given;
    const own = this.memory(TABLES[layer][1]).slice(3 * home, 3 * home + 3);
    if (layer !== 'default' || !this.on.imitation) return own;
    // Looks at the function and not at the slot: a key that is MetaLeft from the factory should do
    // AltLeft, and the other way round.
    const pair = MODIFIERS.map((keys) => keys.map(tripletOfCode)).find((both) =>
      both.some((one) => String(one) === String(own))
    );
    return pair?.find((one) => String(one) !== String(own)) ?? own;
  }

  /** What is not as it should be: on the keyboard, in the profile in use, and on the two switches. */
  wrongs(): string[] {
    const compare = (what: string, is: unknown, should: unknown) =>
      JSON.stringify(is) === JSON.stringify(should)
        ? []
        : [`${what}: ${JSON.stringify(is)}, not ${JSON.stringify(should)}`];
    const [windows, settings, records] = [0x17, SETTINGS, RECORDS].map((area) => this.memory(area));
    const { advancedKeysAddedBySlot: advanced } = parseKeyRectToAdvancedDeviceState(windows, records);
    const keys = this.layers.flatMap((layer) => {
      const table = this.memory(TABLES[layer][0]);
      return table.flatMap((_, at) => {
        // Runs for each byte, but only the first of three yields a comparison. Byte 36 is slot 12;
        // byte 37 gives a fraction that finds no record, and `at % 3` drops it.
        const [slot, record] = [at / 3, layer === 'default' && advanced[at / 3]];
        const does = record ? decodeAdvancedKey(record) : table.slice(at, at + 3);
        return at % 3 ? [] : compare(`${layer} ${slot}`, does, this.shouldDo(layer, slot));
      });
    });
    // Keyboards that have profiles of their own need none here.
    const profiles = useProfileStore.getState().profiles.map(({ data }) => areasOf(data));
    return [
      ...keys,
      ...profiles.flatMap((profile) =>
        Object.entries(PARTS).flatMap(([part, area]) =>
          compare(`${part} in the profile`, profile[part as keyof typeof PARTS], this.memory(area))
        )
      ),
      ...compare('Swap WASD', settings[14], Number(this.on.wasd)),
      ...compare(
        'Mac Mode',
        isMacLayoutInUse(settings, {
          currentKeyRect: windows,
          defaultKeyRect: this.factory,
          currentFnKeyRect: this.memory(0x33),
          defaultFnKeyRect: this.memory(0x32),
        }),
        this.isMac,
      ),
    ];
  }

  private get isMac() {
    return this.on.imitation || this.on.macLayers;
  }

  private remap(): Act {
    const [layer, key, triplet] = [some(this.layers), some(KEYS), some(FUNCTIONS)];
    const slot = this.slotOf(key);
    const home = this.moved(layer, slot);
    return {
      what: `${layer} ${key} = ${triplet}`,
      // The call names no layer, so the store must have the right one before it. The key is passed
      // as a byte offset, three for each slot.
      ask: () => {
        useKeyboardStore.setState({ currentLayer: layer });
        return keymap.assignTriplet(3 * slot, triplet, { text: 'toast.keyUpdated' });
      },
      isRefused: isAdvanced(this.given[layer][home]),
      grant: () => void (this.given[layer][home] = triplet),
    };
  }

  private advance(): Act {
    if (this.memory(RECORDS).length === 0) return this.remap();
    // The first index is 0 to 4 and the second 5 to 9, so a pair can't consist of one key twice.
    // This relies on the ten entries of KEYS.
    const [one, other] = [random(5), 5 + random(5)].map((at) => this.slotOf(KEYS[at]));
    const pair = [{ slot: one, key: 'KeyQ' }, { slot: other, key: 'KeyZ' }] as const;
    const key = some<AdvancedKey>([
      { mode: 'tgl', time: 10 * random(99), key: 'KeyQ' },
      { mode: 'socd', priority: random(4), pair },
      { mode: 'rs', pair },
    ]);
    const homes = ('pair' in key ? [one, other] : [one]).map((slot) => this.moved('default', slot));
    // The keyboard is asked with present places, while the model remembers homes.
    const given = 'pair' in key ? { ...key, pair: pair.map((member, at) => ({ ...member, slot: homes[at] })) } : key;
    return {
      what: JSON.stringify(key),
      ask: () => done(keymap.saveAdvancedKey(key, one)),
      isRefused: homes.some((home) => isAdvanced(this.given.default[home])),
      // Both homes of a pair hold the same object, so either key leads to the whole pair.
      grant: () => homes.forEach((home) => (this.given.default[home] = given as AdvancedKey)),
    };
  }

  private restoreKey(): Act {
    const [layer, key] = [some(this.layers), some(KEYS)];
    const slot = this.slotOf(key);
    return {
      what: `restore ${layer} ${key}`,
      ask: () => keymap.restoreKeySlotToDefault(3 * slot, layer),
      // Restoring one half of a pair frees the other half too. The slots in the pair are homes
      // already and must not be moved again.
      grant: () => {
        const given = this.given[layer][this.moved(layer, slot)];
        const slots = isAdvanced(given) && 'pair' in given
          ? given.pair.map((member) => member.slot)
          : [this.moved(layer, slot)];
        for (const home of slots) delete this.given[layer][home];
      },
    };
  }

  private restoreLayers(): Act {
    const target = some([...this.layers, 'all'] as const);
    return {
      what: `restore ${target}`,
      ask: () => done(keymap.restoreLayers(target)),
      // Advanced keys outlast a restored layer; only plain triplets go.
      grant: () => {
        const layers = target === 'all' ? this.layers : [target];
        for (const given of layers.map((layer) => this.given[layer])) {
          for (const slot of Object.keys(given).map(Number)) if (!isAdvanced(given[slot])) delete given[slot];
        }
        // Swap WASD goes off only with the base layer in use. While the Mac layers work, restoring
        // `default` leaves it on but still ends the imitation.
        this.on.wasd &&= !layers.includes(this.on.macLayers ? 'mac' : 'default');
        this.on.imitation &&= !layers.includes('default');
      },
    };
  }

  /** What stands in a list is deleted there. */
  private release(): Act {
    const triplet = String(some(LISTED));
    return {
      what: `${triplet} is deleted`,
      ask: () => done(keymap.releaseKeys((held) => String(held) === triplet)),
      grant: () => {
        for (const given of this.layers.map((layer) => this.given[layer])) {
          // Compared as text, such as "96,2,3" for the macro. An advanced key becomes "[object
          // Object]" and matches no triplet.
          for (const slot of Object.keys(given).map(Number)) if (String(given[slot]) === triplet) delete given[slot];
        }
      },
    };
  }

  /** What a Mac layer has in common with an imitation may be an older version's copy: nobody has set that. */
  private hasSet(layer: Layer, imitated: Layer, comesFrom: (home: number) => number) {
    // A triplet given to a Mac key counts only if the imitated layer has something else at the
    // matching home. For fn that home is the partner's, since an imitation moves places there.
    return Object.entries(this.given[layer])
      .some(([home, does]) => String(does) !== String(this.given[imitated][comesFrom(Number(home))]));
  }

  private turn(): Act {
    const { wasd } = this.on;
    const next = some([{ wasd: !wasd, mac: this.isMac }, { wasd, mac: !this.isMac }]);
    return {
      what: JSON.stringify(next),
      ask: () => done(keymap.applyKeyboardLayoutFeatures(next)),
      grant: () => {
        this.on.wasd = next.wasd;
        // A turn of Swap WASD alone must leave the kind of Mac mode as it is.
        if (next.mac === this.isMac) return;
        const hasMacLayers = this.slotOf('MetaRight') >= 0
          || this.hasSet('mac', 'default', (home) => home)
          || this.hasSet('macFn', 'fn', (home) => this.partnerOf(home, MODIFIERS));
        // Switching on sets exactly one of the two, switching off clears both.
        Object.assign(this.on, { macLayers: next.mac && hasMacLayers, imitation: next.mac && !hasMacLayers });
      },
    };
  }

  /** A press on the layer's row makes the keyboard work with it. */
  private choose(): Act {
    const layer = some(this.layers);
    return {
      what: `choose ${layer}`,
      ask: () => done(keymap.selectLayer(layer)),
      // A Windows layer ends the work with the Mac layers, but an imitation stays on.
      grant: () => void (this.on.macLayers = layer.startsWith('mac')),
    };
  }

  act(): Act {
    const { remap, advance, restoreKey, restoreLayers, release, turn, choose } = this;
    // Repeated entries are drawn more often: a remap comes up in 3 of 11 draws. The methods were
    // taken off the object, so `call` gives them their `this` back.
    return some([remap, remap, remap, advance, advance, restoreKey, turn, turn, release, choose, restoreLayers]).call(
      this,
    );
  }
}

beforeAll(() => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

test(
  'on four layers each key does what its player chose, whatever he turns, restores or deletes in between',
  async () => {
    const trace = leaveTrace(`random-layers-${SEED}`, () => rack.keyboards);
    const end = Date.now() + SECONDS * 1000;
    const players = PRODUCTS.map((productId) => new Player(plugIn({ productId, serial: `0A0B0C0${productId}` })));
    const trail = [`seed ${SEED}`];
    while (Date.now() < end) {
      const player = some(players);
      trail.push(`a day with ${player.keyboard.options.productId}`);
      await open(player.keyboard);
      // Twenty acts are finished even when the time is up, for which the timeout leaves 30 seconds
      // more. The other keyboards keep their state and their models until they are opened again.
      for (let left = 20; left > 0; left--) {
        // Whether a refusal is due is settled here, before grant() can change what the key holds.
        const { what, ask, grant, isRefused = false } = player.act();
        const isDone = await ask();
        trail.push(`${what}: ${isDone}`);
        trace(trail.at(-1)!);
        if (isDone) grant();
        // A done change must give [true] and a refused one [false]; each difference found adds an
        // entry and fails the test, with the latest steps as its message.
        expect([isDone, ...player.wrongs()], trail.slice(-99).join('\n')).toEqual([!isRefused]);
      }
    }
    expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  },
  SECONDS * 1000 + 30_000,
);
