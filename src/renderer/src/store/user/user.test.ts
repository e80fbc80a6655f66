/*
 * Runs the user, material and preset stores against a test service and checks what a fetch, a
 * restart, a sign-out, a failure or another user leaves in them. Before each test user 42 is
 * signed in and has three saved records, and the expected numbers count from there. A fetch
 * returns the service's total, while the stores show only the records they can use, so the two
 * numbers often differ. Starting the stores again stands for a restart: what they then hold can
 * only come from storage.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Service, signIn, startStores, type Stores } from '../../../../../tests/support/studioStores';

let service: Service;
let stores: Stores;

const page = { current: 1, size: 20 };
const shapes = [{ id: 'obj_1', type: 'rect', name: 'Rectangle 1', data: { x: 1, zIndex: 1 } }];
const timeline = { duration: 5000, keyframes: { obj_1: [{ time: 0, properties: { x: 1 } }] } };

beforeEach(async () => {
  ({ service, stores } = await signIn());
  const { saveUserMaterial } = stores.api;
  await saveUserMaterial({ name: 'Wave', type: 1, code: "{name: 'Wave'}", category: 3 }, '42');
  // Code that cannot be read still counts as a record: totals include it, but the preset list
  // never shows it. That is why a fetch of category 3 gives 2 while one preset appears.
  await saveUserMaterial({ name: 'Broken', type: 1, code: '{', category: 3 }, '42');
  // No category is given here, so a fetch filtered by category 3 leaves this record out. The
  // timeline is wrapped in an object of its own when saved and is expected back without that
  // wrapper.
  await saveUserMaterial({
    name: 'Drawn',
    type: 2,
    objects: JSON.stringify(shapes),
    timeline: JSON.stringify({ timeline }),
  }, '42');
});
afterEach(() => service.close());

test('a list fills the stores, outlives a restart, and signing out leaves nothing', async () => {
  expect(stores.user()).toMatchObject({ isLogin: true, userInfo: { id: '42', loginType: 1 } });
  // The total is 3, yet one drawing and one preset are shown: "Broken" is counted only.
  expect(await stores.user().fetchMaterials('42', page)).toBe(3);
  expect(stores.materials().materials).toMatchObject([{ name: 'Drawn', objects: shapes, timeline, userId: '42' }]);
  expect(stores.own().userPresets).toMatchObject([{ name: 'Wave', id: expect.stringMatching(/^\d+$/), type: 1 }]);

  const token = await stores.api.accessToken.read();
  expect(token).toBeTruthy();
  // The token must not reach storage in any entry, not even as part of a longer text.
  expect([...service.stored.values()].join()).not.toContain(token);

  stores = await startStores();
  // Materials are there once the stores have started, but presets have to be loaded by this call
  // before they can be compared.
  await stores.own().loadUserStoredPresets();
  expect(stores.materials().materials).toMatchObject([{ name: 'Drawn' }]);
  expect(stores.own().userPresets).toMatchObject([{ name: 'Wave' }]);
  // The token is gone with the page; the session is not.
  expect(await stores.user().fetchMaterials('42', page)).toBe(3);

  await stores.user().clearLoginState();
  expect(await stores.api.accessToken.read()).toBe('');
  // The user's id has to go as well as the names, so nothing stored still tells who was signed in.
  expect([...service.stored.values()].join()).not.toMatch(/Wave|Drawn|42/);
  stores = await startStores();
  await stores.own().loadUserStoredPresets();
  expect(stores.user()).toMatchObject({ isLogin: false, userInfo: { id: '', name: '' } });
  expect([stores.materials().materials, stores.own().userPresets]).toEqual([[], []]);
  // Signed out, the fetch returns before it asks the service, hence undefined and not 0.
  expect(await stores.user().fetchMaterials('42', page)).toBeUndefined();
});

test('beside the part that the library looks at stands all that the user has, also after a restart', async () => {
  const { saveUserMaterial } = stores.api;
  // With the three from the setup this makes 53 records, more than the 50 that one request of the
  // whole list asks for. Fetching all therefore has to go on to a second page: 50 and then 3, of
  // which 51 are drawings.
  await Promise.all(Array.from({ length: 50 }, (_, at) => saveUserMaterial({ name: `Drawn ${at}`, type: 2 }, '42')));
  expect(await stores.user().fetchMaterials('42', page, { category: 3 })).toBe(2);
  const part = () => [stores.own().userPresets.length, stores.materials().materials.length];
  const all = () => [stores.own().allPresets.length, stores.materials().allMaterials.length];
  expect([part(), all()]).toEqual([[1, 0], [1, 0]]);
  await stores.user().fetchAllMaterials();
  expect([part(), all()]).toEqual([[1, 0], [1, 51]]);
  // Nothing matches category 1, so the visible part becomes empty. The whole list stays, because a
  // filtered answer is handed on for the part alone.
  await stores.user().fetchMaterials('42', page, { category: 1 });
  expect([part(), all()]).toEqual([[0, 0], [1, 51]]);

  stores = await startStores();
  await stores.own().loadUserStoredPresets();
  expect(all()).toEqual([1, 51]);
  // The failure must reach the caller, and the lists restored from storage must survive it.
  await service.order({ trouble: { status: 500 } });
  await expect(stores.user().fetchAllMaterials()).rejects.toThrow();
  expect(all()).toEqual([1, 51]);
});

test('a list that arrives after signing out, or after a newer one, changes nothing', async () => {
  const path = '/userElectronMaterials/page';
  await service.order({ trouble: { path, delay: 100 } });
  const late = stores.user().fetchMaterials('42', page, { category: 3 });
  // Waits until the service has received the first request. Without this the second could arrive
  // first, and the delay would hit the wrong one.
  await expect.poll(async () => (await service.calls()).at(-1)).toContain(path);
  expect(await stores.user().fetchMaterials('42', page, { category: 1 })).toBe(0);
  // The older fetch gives undefined although its answer did arrive: the newer one has taken its
  // turn, so the two records of category 3 are dropped.
  expect(await late).toBeUndefined();
  expect(stores.own().userPresets).toEqual([]);

  const ended = stores.user().fetchMaterials('42', page);
  // Not awaited on purpose: signing out overtakes running fetches and empties the stores before
  // its first wait, so the pending answer finds its turn gone.
  stores.user().logout();
  expect(await ended).toBeUndefined();
  expect([stores.materials().materials, stores.own().userPresets]).toEqual([[], []]);
});

test.each([
  ['HTML', { body: '<html>' }],
  ['nonsense', { body: { code: 200, data: { records: 'none' } } }],
  ['an error', { status: 500 }],
])('a service that answers %s leaves the stores as they were', async (_name, trouble) => {
  // Fills the stores first, so that there is something for a bad answer to damage.
  await stores.user().fetchMaterials('42', page);
  // Twice, because two requests follow: one for the list and one for the profile.
  await service.order({ trouble: { ...trouble, times: 2 } });
  await expect(stores.user().fetchMaterials('42', page)).rejects.toThrow();
  await expect(stores.user().getUserInfo()).rejects.toThrow();
  expect(stores.user()).toMatchObject({ isLogin: true, userInfo: { id: '42' } });
  expect(stores.materials().materials).toHaveLength(1);
});

test('an account or a record whose name is no text has none', async () => {
  // The numeric id is expected as the text "42", while a name or avatar of the wrong type becomes
  // empty text.
  await service.order({ trouble: { body: { code: 200, data: { id: 42, name: {}, avatar: [], createTime: 7 } } } });
  await stores.user().getUserInfo();
  expect(stores.user().userInfo).toMatchObject({ id: '42', name: '', avatar: '', createTime: 7 });
  const records = [{ id: 1, type: 2, name: {}, description: [], creator: null, backGround: 'picture' }];
  await service.order({ trouble: { body: { code: 200, data: { records, total: 1 } } } });
  await stores.user().fetchMaterials('42', page);
  // toEqual takes a field that is undefined for a missing one, so name, description and creator
  // may be either, but must not keep their odd values.
  expect(stores.materials().materials).toEqual([{
    id: '1',
    type: 2,
    backGround: 'picture',
    objects: [],
    timeline: expect.anything(),
  }]);
});

test.each([
  ['full', {
    // Here only writing fails; in the next case reading and removing fail too, which signing out
    // has to survive as well.
    setItem: () => {
      throw new Error('full');
    },
  }],
  [
    'refused',
    Object.fromEntries(['getItem', 'setItem', 'removeItem'].map((name) => [name, () => {
      throw new Error('refused');
    }])),
  ],
])('a storage that is %s costs nothing but the next start', async (_name, broken) => {
  Object.assign(service.localStorage, broken);
  expect(await stores.user().fetchMaterials('42', page)).toBe(3);
  expect([stores.materials().materials.length, stores.own().userPresets.length]).toEqual([1, 1]);
  await stores.user().clearLoginState();
  expect(stores.user().isLogin).toBe(false);
  expect(stores.materials().materials).toEqual([]);
});

test.each(['{"state":{"materials":[null,{"id":"1"}]},"version":0}', '{"state":{"materials":7},"version":0}', '{'])(
  'damaged entries (%s) count as none',
  async (text) => {
    // The same text goes under all three entries, so a store also meets well-formed JSON whose
    // shape is not its own.
    for (const entry of ['effect-creator-materials', 'user-store', 'user-imperative-presets-v1'])
      service.stored.set(entry, text);
    stores = await startStores();
    await stores.own().loadUserStoredPresets();
    expect([stores.user().isLogin, stores.materials().materials, stores.own().userPresets]).toEqual([false, [], []]);
  },
);

test('another user takes nothing over, whatever the id is made of', async () => {
  await stores.user().fetchMaterials('42', page);
  // The id is full of characters that have a meaning in a URL or lie outside ASCII, so it comes
  // through whole only if it is encoded on the way.
  await service.scan('a&b=+/é');
  await service.order({ expireTokens: true });
  // The profile now names someone else although nobody signed out. That difference in ids is what
  // makes getUserInfo forget the entries and clear the stores.
  await stores.user().getUserInfo();
  const { id } = stores.user().userInfo;
  expect(id).toBe('a&b=+/é');
  // Loading from storage shows that the former user's presets are gone from there too, not just
  // from memory.
  await stores.own().loadUserStoredPresets();
  expect([stores.materials().materials, stores.own().userPresets]).toEqual([[], []]);
  const { preset } = await stores.own().importPresetFromCode("{name: 'Mine'}", id);
  expect(await stores.api.getUserMaterialsCount(id)).toBe(1);
  expect(await stores.user().fetchMaterials(id, page)).toBe(1);
  expect(stores.own().userPresets).toMatchObject([{ id: preset!.id, name: 'Mine' }]);
});

test('the network library needs no sign-in and shows code presets only', async () => {
  await stores.user().clearLoginState();
  await service.order({
    publish: { name: 'Shared', code: "{name: 'Shared'}", creator: 'Lin', officialScore: 2.5, isOfficial: true },
  });
  await service.order({ publish: { name: 'Drawn', type: 2 } });
  // The total also counts the drawing, which is filtered out before the presets are stored.
  const total = await stores.user().fetchNetWorkMaterials({ current: 1, size: 2 }, {}, 1);
  expect(total).toBeGreaterThanOrEqual(2);
  expect(stores.network().networkPresets).toMatchObject([{
    name: 'Shared',
    creator: 'Lin',
    officialScore: 2.5,
    isOfficial: true,
  }]);
});
