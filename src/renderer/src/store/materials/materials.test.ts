/*
 * Runs the materials store, and the effect creator's saving on top of it, against a test service
 * that logs requests and can be ordered to answer with trouble. Before each test a user signs in,
 * and one material, 'Aurora', is saved for user 42 and fetched into the store. Tests then change
 * something, look at what the store shows, and often fetch again to learn what the service really
 * holds. Calling startStores stands for another start of the program, so `stores` is replaced and
 * helpers must read it anew.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { SerializedShape } from '@/data/materials';
import { type Service, signIn, startStores, type Stores } from '../../../../../tests/support/studioStores';

let service: Service;
let stores: Stores;
const page = { current: 1, size: 20 };
const objects = [{ id: 'obj_1', type: 'rect', name: 'Rectangle 1', data: { x: 1 } }] as SerializedShape[];
const timeline = { duration: 500, keyframes: {} };
/**
 * The timeline lies one level deeper here than in the texts that updates send. The tests expect
 * the same inner timeline from both, so the reader of the service's texts has to accept either
 * form.
 */
const texts = { objects: JSON.stringify(objects), timeline: JSON.stringify({ timeline }) };
/**
 * A function, not a list: it must read the current `stores` and its current state at each call.
 */
const names = () => stores.materials().materials.map(({ name }) => name);

beforeEach(async () => {
  ({ service, stores } = await signIn());
  await stores.api.saveUserMaterial({ name: 'Aurora', type: 2, ...texts }, '42');
  await stores.user().fetchMaterials('42', page);
});
afterEach(() => service.close());

test('a change shows at once, travels whole, and a refused one is undone by the next fetch', async () => {
  const { id } = stores.materials().materials[0];
  const longer = { duration: 900, keyframes: {} };
  const updated = stores.materials().updateMaterial(id, { objects: [], timeline: longer });
  // Looked at before the answer is awaited, so the store has to show the change by itself. The
  // name was not among the changes and has to survive.
  expect(stores.materials().getMaterial(id)).toMatchObject({ objects: [], timeline: longer, name: 'Aurora' });
  await updated;
  expect((await service.log()).at(-1)).toMatchObject({
    path: `/userElectronMaterials/update?id=${id}`,
    body: { name: 'Aurora', userId: '42', objects: '[]', timeline: JSON.stringify(longer), type: 2 },
  });

  // The rename is refused, yet 'Dusk' stays on show after the rejection. The fetch then brings
  // back 'Aurora', together with the empty shapes and longer timeline that the service had
  // accepted before.
  await service.order({ trouble: { status: 500 } });
  const renamed = stores.materials().attributeMaterial(id, 'Dusk');
  expect(names()).toEqual(['Dusk']);
  await expect(renamed).rejects.toThrow();
  expect(names()).toEqual(['Dusk']);
  await stores.user().fetchMaterials('42', page);
  expect(stores.materials().materials).toMatchObject([{ name: 'Aurora', objects: [], timeline: longer }]);

  // An unknown id completes without an error and without a request, hence the unchanged length of
  // the log.
  const sent = (await service.log()).length;
  await stores.materials().updateMaterial('nobody', { objects, timeline });
  expect(await service.log()).toHaveLength(sent);
});

test('what the service has not taken is not saved, also after another start, until it takes it', async () => {
  const [{ id }] = stores.materials().materials;
  const changed = { objects: [...objects, ...objects], timeline };
  await service.order({ trouble: { status: 500 } });
  const refused = stores.materials().updateMaterial(id, changed);
  expect(stores.materials().isSaved(id)).toBe(false);
  await expect(refused).rejects.toThrow();
  // The second start sees only what was stored, so both the refused shapes and the mark that they
  // are unsaved must have been written there.
  stores = await startStores();
  expect(stores.materials().materials).toMatchObject([changed]);
  // A list without it, such as one of another kind, tells nothing of it.
  stores.materials().setMaterialsFromApi([]);
  expect(stores.materials().isSaved(id)).toBe(false);
  // A fetch that begins after the failed save wins: the two shapes give way to the single one that
  // the service still has, and the material counts as saved again.
  await stores.user().fetchMaterials('42', page);
  expect([stores.materials().isSaved(id), stores.materials().getMaterial(id)]).toMatchObject([true, { objects }]);

  await stores.materials().updateMaterial(id, changed);
  // Starting once more shows that the stored mark went away with the successful save. If the store
  // were written only before the answer came, isSaved would be false here.
  stores = await startStores();
  expect([stores.materials().isSaved(id), stores.materials().getMaterial(id)]).toMatchObject([true, changed]);
});

const shapesOf = (name: string) => [{ ...objects[0], name }];

/** The material on the canvas, and what 更新 does there once a shape of this name is its only one. */
async function openMaterial() {
  const { Drawing } = await import('@/pages/lightSync/effectcreator/editor/Drawing');
  const { updateScene } = await import('@/pages/lightSync/effectcreator/editor/saveAsMaterial');
  const [{ id }] = stores.materials().materials;
  const drawing = new Drawing();
  drawing.open(id, true);
  // Goes straight to the API, past both the store and the drawing, so neither learns of it. That
  // is what makes it look like a save from another computer.
  const saveElsewhere = (name: string) =>
    stores.api.updateUserPreset(id, { objects: JSON.stringify(shapesOf(name)) } as never);
  return {
    id,
    drawing,
    saveElsewhere,
    update: (name: string) => updateScene(drawing, { objects: shapesOf(name), timeline }, id),
  };
}

test('what another computer has saved is not overwritten without a word', async () => {
  const { id, drawing, saveElsewhere, update } = await openMaterial();
  const kept = async () => stores.api.parseApiObjects((await stores.api.findUserPresetById(id))?.objects)[0].name;
  // One's own updates are no news, whatever time the service gives them, nor is one whose answer was lost.
  const both = Promise.all(['1', '2'].map(update));
  // Nor does the page end before the service has them.
  expect(stores.api.isSaving()).toBe(true);
  expect(await both).toEqual([true, true]);
  // The fetch brings in the record with the service's own time for the last save; '3' must still
  // go through.
  await stores.user().fetchMaterials('42', page);
  expect(await update('3')).toBe(true);
  // The same shapes on both sides are no conflict, so this update succeeds although the service
  // was changed from elsewhere.
  await saveElsewhere('4');
  expect(await update('4')).toBe(true);

  // The service now has shapes that this drawing never saw. The update returns false and leaves
  // them alone, until overtake allows the next one to replace them.
  await saveElsewhere('other');
  expect([await update('mine'), await kept()]).toEqual([false, 'other']);
  drawing.overtake();
  expect([await update('mine'), await kept()]).toEqual([true, 'mine']);

  // Another computer may come back to what was saved here.
  await saveElsewhere('other');
  await stores.materials().findMaterial(id);
  drawing.open(id, true);
  // 'mine' was saved from here earlier, but the material has since been opened with 'other'.
  // Having once sent the same shapes must not make them count as known, so the update is held
  // back.
  await saveElsewhere('mine');
  expect([await update('more'), await kept()]).toEqual([false, 'mine']);

  // A new name goes with the newest shapes.
  await saveElsewhere('other');
  // A rename sends the whole material, so the store has to learn the newest shapes first or it
  // would write older ones over them.
  await stores.materials().findMaterial(id);
  await stores.materials().attributeMaterial(id, 'Dusk');
  expect(await kept()).toBe('other');
});

test.each([
  ['refuses', { body: { code: 500, msg: 'no' } }],
  ['fails', { status: 500 }],
  ['tells nothing', { body: { code: 200, data: { id: 1 } } }],
  ['tells no name', { body: { code: 200, data: { id: 1, objects: '[]' } } }],
])('whoever saves is not held up where the service %s when it is asked for news', async (_name, trouble) => {
  const { id, update } = await openMaterial();
  const { preset } = await stores.own().importPresetFromCode("{name: 'Wave'}", '42');
  // The trouble is tied to the path that asks for news. Saving, renaming and listing still get
  // proper answers, which the records at the end confirm.
  await service.order({ trouble: { path: '/userElectronMaterials/findById', times: 0, ...trouble } });
  const { appToast } = await import('@/locales/appToast');
  expect(await update('mine')).toBe(true);
  await stores.materials().findMaterial(id);
  await stores.materials().attributeMaterial(id, 'Dusk');
  const code = "{name: 'Sea'}";
  await stores.own().editUserPreset(code, preset!.id, undefined, "{name: 'Wave'}");
  expect(await stores.own().uploadUserPreset(preset!, { id: '42', name: 'Lin' })).toBe(true);
  // The failed question must stay silent as well: the save goes on, and the user is shown no
  // message about it.
  expect(appToast.raw).not.toHaveBeenCalled();
  const { records } = await stores.api.getUserMaterials('42', page);
  expect(records).toMatchObject([
    { code, isUpload: true },
    { name: 'Dusk', objects: JSON.stringify(shapesOf('mine')) },
  ]);

  // What the program itself knows nothing of cannot be saved whole.
  stores.materials().clear();
  await expect(update('lost')).rejects.toThrow();
});

test('the end of a session ends the save that was looking for news', async () => {
  const { update } = await openMaterial();
  // The delay keeps the question open, and the poll waits until it has reached the service.
  // Logging out therefore falls between asking for news and saving, and the save must not follow.
  await service.order({ trouble: { path: '/userElectronMaterials/findById', delay: 100 } });
  const late = update('late');
  await expect.poll(async () => (await service.log()).at(-1)!.path).toContain('findById');
  stores.user().logout();
  await expect(late).rejects.toThrow('登录已失效');
});

test('what undo brings back after the material was opened again is no news, also when its update got no answer', async () => {
  const { id, drawing, saveElsewhere, update } = await openMaterial();
  const { name } = drawing;
  await service.order({ trouble: { path: '/userElectronMaterials/update', status: 500 } });
  await expect(update('lost')).rejects.toThrow();
  // Puts the shapes of the failed update on the service, as if it had been taken and only its
  // answer lost.
  await saveElsewhere('lost');
  await stores.materials().findMaterial(id);
  drawing.open(id, true);
  // Brings back the name from before the material was reopened. The next update must still
  // recognise 'lost' as its own earlier work and go through.
  drawing.rename(name);
  expect(await update('next')).toBe(true);
});

test('the page of a proxy says nothing of a save, any other answer without an envelope does', async () => {
  const [{ id }] = stores.materials().materials;
  await service.order({ trouble: { body: 'ok' } });
  await stores.materials().updateMaterial(id, { objects, timeline });
  expect(stores.materials().isSaved(id)).toBe(true);
  const acts = [
    () => stores.materials().updateMaterial(id, { objects: [], timeline }),
    () => stores.materials().deleteMaterial([id]),
    () => stores.materials().duplicateMaterial(id),
    () => stores.api.updateMaterialBackGround(id, new FormData()),
  ];
  // Trouble is ordered anew for each act, so each one meets the page itself.
  for (const act of acts) {
    await service.order({ trouble: { body: '<html>' } });
    await expect(act()).rejects.toThrow('请求失败');
  }
  // None of the failed acts left a trace in the list: nothing was deleted, and no copy was added.
  expect(names()).toEqual(['Aurora']);
});

test('a copy is saved on the service; one of nobody stays here', async () => {
  const [{ id }] = stores.materials().materials;
  const copy = await stores.materials().duplicateMaterial(id);
  expect(copy).toMatchObject({ name: 'Aurora (副本)', objects, timeline });
  expect(copy!.id).not.toBe(id);
  // Duplicating does not add the copy to the store; it appears with this fetch, ahead of its
  // original.
  await stores.user().fetchMaterials('42', page);
  expect(names()).toEqual(['Aurora (副本)', 'Aurora']);

  stores.materials().addMaterial({
    id: 'x',
    name: 'Mine',
    userId: '',
    createTime: 0,
    updateTime: 0,
    objects,
    timeline,
  });
  // Without a user there is nobody to save for, so the copy gets no id from the service.
  expect(await stores.materials().duplicateMaterial('x')).toMatchObject({ id: '', name: 'Mine (副本)' });
  expect(await stores.materials().duplicateMaterial('nobody')).toBeNull();
});

test('a deleted work is no more what a drawing is saved in, also for those who sign in again', async () => {
  const { Drawing } = await import('@/pages/lightSync/effectcreator/editor/Drawing');
  const drawing = new Drawing();
  const [{ id }] = stores.materials().materials;
  drawing.saving()(id);
  // Signing out alone leaves the drawing tied to its material. Only after the deletion does it
  // lose the id and count as unsaved, and that has to hold after a further sign-out too.
  await stores.user().clearLoginState();
  expect(drawing.materialId()).toBe(id);
  await service.scan();
  stores.user().setIsLogin(true);
  await stores.materials().deleteMaterial([id]);
  await stores.user().clearLoginState();
  expect([drawing.materialId(), drawing.isSaved()]).toEqual([null, false]);
});

test('an export can be imported, and is there for good; anything else cannot', async () => {
  const [original] = stores.materials().materials;
  const text = stores.materials().exportMaterial(original.id)!;
  const copy = await stores.materials().importMaterial(text, '42');
  expect(copy).toMatchObject({ objects, timeline, name: 'Aurora (导入)' });
  // In turn: broken JSON, values that are no object with shapes, shapes without a timeline, and
  // shapes that are no list.
  for (const other of [
    '{',
    'null',
    '7',
    '[]',
    '{"name":"x"}',
    '{"objects":[]}',
    '{"objects":{},"timeline":{"keyframes":{}}}',
  ]) {
    expect(await stores.materials().importMaterial(other, '42')).toBeNull();
  }
  // Only the one good import was added on the service, so the refused texts never got as far as
  // being saved.
  await stores.user().fetchMaterials('42', page);
  expect(names()).toEqual(['Aurora (导入)', 'Aurora']);
});

// JSON.stringify drops an undefined duration, so the first film arrives without one and gets 3000.
// The second has its length as text and must come out as a number.
test.each([[undefined, 3000], ['5000', 5000]])(
  'a film whose length is %j keeps its keyframes',
  async (duration, length) => {
    const keyframes = { obj_1: [{ time: 0, properties: { x: 1 } }] };
    const text = JSON.stringify({ objects, timeline: { duration, keyframes } });
    const imported = await stores.materials().importMaterial(text, '42');
    await stores.user().fetchMaterials('42', page);
    const [fetched] = stores.materials().materials;
    // The imported film comes from the store and the fetched one from the service's texts; both
    // have to carry the same length and keyframes.
    expect([imported, fetched].map((film) => film!.timeline)).toEqual(
      [1, 2].map(() => ({ duration: length, keyframes })),
    );
  },
);
