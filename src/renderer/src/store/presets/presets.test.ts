/*
 * Drives the preset stores through whole user actions against a test service, and checks both what
 * the stores list and what the service was sent. signIn() gives each test its service and stores;
 * service.order() prepares answers or failures, and service.log() tells which calls arrived. The
 * renaming of code is also tested alone, since copies depend on it. Many tests build on their own
 * earlier steps, so the order of the calls within them matters.
 */
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Service, signIn, type Stores } from '../../../../../tests/support/studioStores';
import { isForeignCode, markAsForeign } from '@/data/presets';
import { userPreferenceService } from '@/store/preview';
import { renameInCode } from './copyCode';

let service: Service;
let stores: Stores;
const page = { current: 1, size: 20 };
const me = { id: '42', name: 'Lin' };
/**
 * Bodies of the logged calls whose path begins with the given one, in the order of the log.
 */
const bodies = async (path: string) =>
  (await service.log()).filter((call) => call.path.startsWith(path)).map(({ body }) => body);

beforeEach(async () => ({ service, stores } = await signIn()));
afterEach(() => service.close());

test('an import is saved once and listed at once, as the first; a copy has its own name', async () => {
  const code = `{ id: 'b', name: "Bob's wave" }`;
  const { preset } = await stores.own().importPresetFromCode(code, '42', 'http://picture');
  // The id is the one from the service's answer, not the 'b' that the code gives itself.
  expect(stores.own().userPresets).toMatchObject([{
    id: preset!.id,
    name: "Bob's wave",
    backGround: 'http://picture',
  }]);
  expect(await bodies('/userElectronMaterials/save')).toEqual([{
    name: "Bob's wave",
    code,
    userId: '42',
    category: 3,
    type: 1,
    objects: '',
    timeline: '',
    thumbnail: '',
    backGround: 'http://picture',
  }]);
  // Parameters are kept apart from the preset, by its id, so a copy must get them under its new
  // id.
  await userPreferenceService.savePresetParams(preset!.id, { height: 80 });
  await stores.own().duplicateUserPreset(preset!.id);
  const [copy] = stores.own().userPresets;
  expect((await userPreferenceService.getAllPresetParams()).get(copy.id)).toEqual({ height: 80 });
  expect(copy).toMatchObject({ name: "Bob's wave (副本)", backGround: 'http://picture' });
  await stores.own().duplicateUserPreset(copy.id);
  const names = () => stores.own().userPresets.map(({ name }) => name);
  const listed = names();
  expect(listed).toEqual(["Bob's wave (副本) (副本)", "Bob's wave (副本)", "Bob's wave"]);
  // The store puts new presets first by itself; a fetch must not reorder them.
  await stores.user().fetchMaterials('42', page);
  expect(names()).toEqual(listed);

  // What cannot be evaluated is answered with the evaluation's own error, before anything is sent.
  expect(await stores.own().importPresetFromCode('{}', '42')).toEqual({ error: 'broken' });
  // Without a user the preset is evaluated but not saved, so it does not count among the three
  // below.
  expect(await stores.own().importPresetFromCode(code, '')).toMatchObject({ preset: { id: 'own' } });
  // The service's own message has to reach the caller as the error, and the refused preset must
  // not be listed.
  await service.order({ trouble: { body: { code: 500, msg: '满了' } } });
  expect(await stores.own().importPresetFromCode(code, '42')).toEqual({ error: '满了' });
  expect(stores.own().userPresets).toHaveLength(3);
});

test("copies of a stranger's preset say so in their code, whatever happens to them", async () => {
  await service.order({ publish: { id: '9000', name: 'Wave', code: `{ name: 'Wave' }` } });
  await stores.own().downloadNetworkMaterial('9000', '42');
  await stores.user().fetchMaterials('42', page);
  const codes = () => stores.own().userPresets.map(({ _sourceCode }) => _sourceCode!);
  // The downloaded code itself has no mark; it is the copying that adds one, because the record
  // says where it came from.
  expect(codes().map(isForeignCode)).toEqual([false]);
  await stores.own().duplicateUserPreset(stores.own().userPresets[0].id);
  // Now the first entry is the copy, so this makes a copy of a copy.
  await stores.own().duplicateUserPreset(stores.own().userPresets[0].id);
  expect(codes().map(isForeignCode)).toEqual([true, true, false]);
  // The pattern leaves room for a single mark, so copying twice must not add a second one, while
  // the name grows each time.
  expect(codes()[0]).toMatch(/^\{ \/\*[^*]*不能使用舞台和摄像头 \*\/ name: 'Wave \(副本\) \(副本\)' \}$/);
});

// Renaming replaces the old name with the mark inside it. The code must still hold a mark outside
// the name, or the copy would pass as the user's own.
test('a name that looks like the mark keeps no copy from being marked', () => {
  const [mark] = /\/\*.*\*\//.exec(markAsForeign('{}'))!;
  const name = `Glow ${mark}`;
  expect(isForeignCode(renameInCode(markAsForeign(`{ name: '${name}' }`), name, 'Glow'))).toBe(true);
});

// Each row has the code, the old name and the expected code. They cover other keys that end in
// "name", a name that does not match, escaped quotes, and characters that mean something in a
// pattern or a replacement: the dot must match only itself, and $& must arrive as plain text.
test.each([
  [`{name: "Wave"}`, 'Wave', `{name: 'Wave 2'}`],
  [`{surname:'Wave',name:'Wave'}`, 'Wave', `{surname:'Wave',name: 'Wave 2'}`],
  [`{name: 'Other'}`, 'Wave', `{name: 'Other'}`],
  [`{name: "Say \\"hi\\""}`, 'Say "hi"', `{name: 'Say "hi" 2'}`],
  [`{name: 'a.b'}`, 'a.b', `{name: 'a.b 2'}`],
  [`{name: '$&\\\\'}`, '$&\\', `{name: '$&\\\\ 2'}`],
])('%s gets a new name', (code, name, renamed) => {
  expect(renameInCode(code, name, `${name} 2`)).toBe(renamed);
});

test('a preset is submitted once', async () => {
  const { preset } = await stores.own().importPresetFromCode(`{name: 'Wave'}`, '42');
  expect(await stores.own().uploadUserPreset(preset!, me)).toBe(true);
  expect(await bodies('/netWorkMaterials/save')).toMatchObject([{
    userMaterialId: preset!.id,
    status: 1,
    creator: 'Lin',
    icon: '📦',
  }]);
  await stores.user().fetchMaterials('42', page);
  await expect(stores.own().uploadUserPreset(preset!, me)).rejects.toThrow('该素材已上传过,请勿重复上传');
  // An edit keeps the submitted mark, so new code does not open the way to a second submission.
  await stores.own().editUserPreset(`{name: 'Higher wave'}`, preset!.id);
  await expect(stores.own().uploadUserPreset(preset!, me)).rejects.toThrow('该素材已上传过,请勿重复上传');
  // An empty id is refused outright; an unknown one has no record and therefore no code to submit.
  await expect(stores.own().uploadUserPreset({ id: '' }, me)).rejects.toThrow('预设ID不存在');
  await expect(stores.own().uploadUserPreset({ id: 'x' }, me)).rejects.toThrow('请输入预设代码');

  // The import takes this code; only the service's validation before submitting turns it down.
  const other = await stores.own().importPresetFromCode(`{name: 'Broken' +}`, '42');
  await expect(stores.own().uploadUserPreset(other.preset!, me)).rejects.toThrow('素材无效');
  const third = await stores.own().importPresetFromCode(`{name: 'Third'}`, '42');
  await service.order({ trouble: { path: '/netWorkMaterials/save', status: 500 } });
  // A failed submission gives false instead of throwing and leaves no mark, so the same preset can
  // be tried again below.
  expect(await stores.own().uploadUserPreset(third.preset!, me)).toBe(false);
  // It has arrived, though the user's own record does not tell so.
  await service.order({ trouble: { path: '/userElectronMaterials/update', status: 500 } });
  expect(await stores.own().uploadUserPreset(third.preset!, me)).toBe(true);
});

test('code that another computer has saved is what is submitted, and only who knows it can replace it', async () => {
  const [first, theirs, mine] = ['Red', 'Their red', 'My red'].map((name) => `{name: '${name}'}`);
  const { preset } = await stores.own().importPresetFromCode(first, '42');
  const { id } = preset!;
  const kept = async () => (await stores.api.findUserPresetById(id))?.code;
  // Goes past the store, as another computer would: the store still holds the first code.
  await stores.api.updateUserPreset(id, { code: theirs });
  // The edit began with the first code but the service has another by now, so nothing is saved.
  expect(await stores.own().editUserPreset(mine, id, undefined, first)).toMatchObject({ isOvertaken: true });
  expect(await kept()).toBe(theirs);
  expect(await stores.own().editUserPreset(mine, id, undefined, theirs)).toMatchObject({ preset: { name: 'My red' } });
  expect(await kept()).toBe(mine);

  await stores.api.updateUserPreset(id, { code: theirs });
  // The store still holds 'My red' here. Uploading asks the service for the record first, and
  // marking it as submitted must not write the older code back.
  await stores.own().uploadUserPreset(preset!, me);
  expect(await bodies('/netWorkMaterials/save')).toMatchObject([{ code: theirs }]);
  expect(await kept()).toBe(theirs);
});

test('an edit keeps the picture, unless it is cleared', async () => {
  const { preset } = await stores.own().importPresetFromCode(`{name: 'Wave'}`, '42', 'http://picture');
  for (const backGround of ['http://other', ''])
    await stores.own().editUserPreset(`{name: 'Sea'}`, preset!.id, backGround);
  const sent = { name: 'Sea', code: `{name: 'Sea'}`, userId: '42', category: 3, type: 1 };
  // The first edit sends no picture at all, though it was given one; only the empty string is
  // passed on, to clear it.
  expect(await bodies('/userElectronMaterials/update')).toEqual([sent, { ...sent, backGround: '' }]);
});

test('of equal ids the last record stays, and a newer list wins over one that is still being read', async () => {
  const record = (id: string, name: string) => ({ id, type: 1 as const, code: `{name: '${name}'}`, name });
  const ids = await stores.own().setStoredRecordsFromApi([record('1', 'a'), record('2', 'b'), record('1', 'c'), {
    id: '3',
    code: '{',
  }]);
  expect(ids).toEqual(new Set(['2', '1']));
  const names = () => stores.own().userPresets.map(({ name }) => name);
  // Record 1 comes twice: its last version counts and stands where that one stood, behind 2. The
  // unreadable 3 is left out.
  expect(names()).toEqual(['b', 'c']);
  // Both lists are being read at the same time; the one asked for later has to stay.
  await Promise.all([
    stores.own().setStoredRecordsFromApi([record('4', 'old')]),
    stores.own().setStoredRecordsFromApi([record('5', 'new')]),
  ]);
  expect(names()).toEqual(['new']);
  vi.restoreAllMocks();
});
