/*
 * Builds the data the service starts with: one user, his own materials, and a network library made
 * from the shared presets. Program text goes through `described`, which reads its metadata, and
 * then through `shared` or `mine`, which add owner, times and an id; `submitted` reworks a shared
 * record into one of the user's own with another status. Scores, authors and download counts
 * follow from a record's place in its list. Both lists draw ids from one counter, so the order of
 * construction decides who gets which.
 */
import { PresetType } from '../../src/renderer/src/data/presets';
import { imperativePresets } from '../../src/renderer/src/pages/lightSync/data/imperativePresets';
import type { Material, NetworkMaterial, ServiceData } from './records';
import { scenes } from './scenes';
import { fieldOf, sharedPresets } from './sharedPresets';

const CODE = 1;
const DRAWN = 2;
const HOUR = 3_600_000;
const categories: Record<string, number> = { spectrum: 1, screen: 2, ambient: 3, rhythm: 4, waveform: 5 };
const authors = ['北窗', 'Mira', '阿澈', 'Tomás', '雨后', 'Lin Yue', 'Kaya', '夜航船', 'Otto', '小满'];
/**
 * Eleven scores against ten authors: the lengths share no factor, so a pairing repeats only after
 * 110 places.
 */
const scores = [3, 2, 1, 2.5, 0, 1, 2, 0, 3, 1, 0];
const ME = '42';

/**
 * A category word that the table lacks becomes 0.
 */
const described = (code: string) => ({
  type: CODE,
  code,
  name: fieldOf(code, 'name'),
  icon: fieldOf(code, 'icon'),
  description: fieldOf(code, 'description'),
  category: categories[fieldOf(code, 'category')] ?? 0,
  backGround: '',
});

/** What copies of the built-in presets draw. */
const drawing = `
  setup() { return {}; },
  render({ canvas2d: c, width, height }, state, { elapsedTime }) {
    for (let x = 0; x < width; x += 40) {
      c.fillStyle = \`hsl(\${(x + elapsedTime / 20) % 360}, 100%, 50%)\`;
      c.fillRect(x, 0, 40, height);
    }
  }
}`;

/** The program has these built in, and plays its own code for a record with their id. */
const builtIn = imperativePresets.map(
  ({ id, name, icon, description, category, mode, requires, params }) => {
    const label = Object.values(PresetType).find(({ value }) => value === category)?.label;
    // The indent of two puts each key at the start of a line, where the replacement below strips
    // its quotes. The last brace then gives way to a comma and the drawing, which brings its own.
    const told = JSON.stringify({ id, name, icon, description, category: label, mode, requires, params }, null, 2);
    return {
      id,
      name,
      icon,
      description,
      category,
      type: CODE,
      backGround: '',
      code: told.replace(/^( +)"(\w+)":/gm, '$1$2:').replace(/\n}$/, () => `,${drawing}`),
    };
  },
);

/** What the service holds before anybody gave it something. */
export function seed(): ServiceData {
  let lastId = 1000;
  const now = Date.now();
  const at = (hours: number) => ({ createTime: now - hours * HOUR, updateTime: now - hours * HOUR });
  const shared = (code: string, place: number): NetworkMaterial => {
    // Author 0 is the user himself: place 20 gives his id, place 23 gives '103'.
    const author = place % authors.length;
    return {
      ...described(code),
      ...at(5 + place * 17),
      id: String(++lastId),
      userId: author ? String(100 + author) : ME,
      creator: authors[author],
      isOfficial: place % 7 === 0,
      officialScore: scores[place % scores.length],
      downloadCount: (place * 7919) % 4700 + 12,
      status: 3,
      rejectReason: 0,
    };
  };
  // A material that brings an id keeps it, as the built-in presets must, while times and owner
  // come last and cannot be overridden.
  const mine = (material: Partial<Material>, hours: number): Material => ({
    id: String(++lastId),
    name: '',
    type: CODE,
    isFromNet: false,
    isUpload: false,
    ...material,
    ...at(hours),
    userId: ME,
  });

  const network = sharedPresets.map(({ code }, place) => shared(code, place));
  const [waiting, approved, unshelved, ...refused] = sharedPresets.map(({ code }) => code);
  // Multiples of ten always select author 0, so these belong to the user. The verdict comes last
  // and replaces status 3.
  const submitted = (code: string, place: number, verdict: Partial<NetworkMaterial>) => ({
    ...shared(code, place * authors.length),
    officialScore: 0,
    downloadCount: 0,
    ...verdict,
  });
  // The next id must lie above all given here. Counting began after 1000, which leaves room for a
  // thousand records.
  return {
    lastId: 2000,
    users: [{
      id: ME,
      name: authors[0],
      avatar: '/avatar.svg',
      avatarByUser: '',
      createTime: Date.parse('2024-03-05T09:00:00+08:00'),
    }],
    sessions: {},
    materials: [
      ...scenes.map((scene, place) => mine({ ...scene, type: DRAWN, category: 3, backGround: '' }, 30 + place * 50)),
      ...builtIn.map((preset, place) => mine(preset, 200 + place)),
      mine({ ...described(waiting), isUpload: true }, 8),
      mine({ ...described(approved), isUpload: true }, 60),
      mine({ ...described(sharedPresets[30].code), isFromNet: true }, 90),
      mine({ ...described(sharedPresets[42].code), isFromNet: true }, 140),
    ],
    network: [
      ...network,
      submitted(waiting, 1, { status: 1 }),
      submitted(approved, 2, { status: 2 }),
      submitted(unshelved, 3, { status: 4 }),
      ...[1, 2, 3].map((rejectReason) =>
        submitted(refused[rejectReason], 3 + rejectReason, { status: 0, rejectReason })
      ),
      { ...shared('', 60), ...scenes[0], type: DRAWN, category: 3 },
    ],
    feedback: [],
  };
}
