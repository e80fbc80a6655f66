/*
 * Plays random acts of a user against the stores for drawn materials and presets while calls are
 * delayed, lost or answered with something else. Studio picks the acts. A Work for each touched
 * record logs the values tried and whether their saves were confirmed, and wrongs compares these
 * logs with what the stores show after every step. Now and then the session ends in the middle of
 * a fetch and a user signs in. At the end each user's records at the service, in memory and in
 * storage have to agree.
 */
import { expect, test, vi } from 'vitest';
import { randomFrom } from '../../../../../tests/support/random';
import { signIn, type Stores, whileReading } from '../../../../../tests/support/studioStores';
import type { UserMaterialRecord } from '@/apis/service';
import type { SerializedShape } from '@/data/materials';
import type { Drawing, DrawingName } from '@/pages/lightSync/effectcreator/editor/Drawing';
import { UndoRedo } from '@/pages/lightSync/effectcreator/editor/UndoRedo';
import { pause } from '@shared/promises';

/** A minute shows more: SAVE_SECONDS=60 SAVE_SEED=7 npx vitest run --retry 0 random-saves */
const SECONDS = Number(process.env.SAVE_SECONDS ?? 5);
const SEED = Number(process.env.SAVE_SEED ?? 1);
const USERS = ['42', '77'];

/**
 * Acts and network draw from this one sequence while the pauses run on real timers. The order of
 * the draws depends on timing, so one seed need not give the same run twice.
 */
const below = randomFrom(SEED);
const some = <T>(list: readonly T[]): T | undefined => list[below(list.length)];

/**
 * Counts up through the whole test, so a new text never equals an earlier one and a value found in
 * a record tells which change made it.
 */
let count = 0;
const newText = () => `text-${++count}.`;
const codeOf = (name: string) => `{name: '${name}'}`;
const sceneOf = (id: string) => ({
  objects: [{ id, type: 'rect', name: '', data: {} }] as SerializedShape[],
  timeline: { duration: 500, keyframes: {} },
});

/** Calls and answers take their time, overtake one another, are lost, or are replaced by something else. */
const network = { isCalm: true };
function disturb(): void {
  const send = fetch;
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    if (network.isCalm) return send(address, init);
    await pause(below(3) * below(30));
    // Of the 16 fates, 0 answers with an error without sending, so the service has changed
    // nothing. 1 and 2 lose or replace the answer after the service has given one, and 3 to 15
    // deliver it. A save that looks failed may therefore have taken effect.
    const fate = below(16);
    if (fate === 0) return new Response('{}', { status: 500 });
    const response = await send(address, init);
    // Changes overtake lists and new works.
    await pause(below(/\/(page|save)/.test(address) ? 250 : 50));
    if (fate === 1) throw new TypeError('The answer was lost');
    return fate === 2 ? new Response('<html>', { headers: { 'content-type': 'text/html' } }) : response;
  });
}

/** What the user made of a record. */
class Work {
  isDeleted = false;
  mayBeGone = false;
  private readonly tries: Record<string, { value: unknown; isSaved: boolean }[]> = {};

  constructor(readonly userId: string, seen: object) {
    // What is seen at first counts as saved, so findLastIndex in wrongIn finds an entry for each
    // of these fields and does not give -1.
    for (const [field, value] of Object.entries(seen)) this.tries[field] = [{ value, isSaved: true }];
  }

  async change(field: string, value: unknown, save: () => Promise<unknown>): Promise<void> {
    // Stands in the list before the save starts, since the new value may show while the answer is
    // still on its way. A rejection or the answer false leaves it unconfirmed; any other answer,
    // undefined too, confirms it.
    const one = { value, isSaved: false };
    this.tries[field].push(one);
    one.isSaved = await save().then((answer) => answer !== false, () => false);
  }

  /** Something else may have changed it, too. */
  mayBe(field: string, value: unknown): void {
    this.tries[field].push({ value, isSaved: false });
  }

  /** From the last value that was told as saved on, each may stand there. */
  wrongIn(seen: object): string[] {
    return Object.entries(seen).flatMap(([field, value]) => {
      const tries = this.tries[field];
      // With A saved, B failed and C under way, A, B and C are all allowed; once C is confirmed,
      // only C is. Entries keep the order in which the changes began, so a late confirmation of B
      // does not bring B back.
      const last = tries.slice(tries.findLastIndex(({ isSaved }) => isSaved)).map((one) => one.value);
      return last.includes(value) ? [] : [`${field} is ${value}, not ${last.join(' or ')}`];
    });
  }
}

/** It has to know the same stores. */
const openEditor = async () => ({
  ...await import('@/pages/lightSync/effectcreator/editor/Drawing'),
  ...await import('@/pages/lightSync/effectcreator/editor/saveAsMaterial'),
});
type Editor = Awaited<ReturnType<typeof openEditor>>;

/**
 * Reduces a record to the fields that a Work logs, so that records from the stores, from storage
 * and from the service can be compared. Objects may come as JSON text or as an array.
 */
const inList = ({ type, name, objects, code, isUpload }: UserMaterialRecord) =>
  type === 1
    ? { code, isUpload: Boolean(isUpload) }
    : { name, shape: (typeof objects === 'string' ? JSON.parse(objects) : objects)[0]?.id };

/** One shape that is drawn anew again and again. */
class Canvas {
  shape = newText();
  readonly history = new UndoRedo<{ shape: string; name: DrawingName }>({
    captureSnapshot: () => ({ shape: this.shape, name: this.drawing.name }),
    // Undo and redo set the shape directly, because going through change would record a further
    // snapshot.
    onApplySnapshot: ({ shape, name }) => {
      this.shape = shape;
      this.drawing.rename(name);
    },
    onChange: () => {},
  });

  constructor(readonly drawing: Drawing) {}

  change(shape = newText()): void {
    this.history.saveSnapshot({ shape: this.shape, name: this.drawing.name });
    this.shape = shape;
    this.drawing.change();
  }

  load(id: string, shape: string, isSaved: boolean): void {
    // Comes before open, so that the snapshot still holds the name the drawing had until now.
    this.change(shape);
    this.drawing.open(id, isSaved);
  }
}

class Studio {
  readonly works = new Map<string, Work>();
  readonly open = new Set<Promise<unknown>>();
  userId = '42';
  canvas: Canvas;
  private fetching = 0;
  private isInDialog = false;

  constructor(readonly stores: Stores, private readonly editor: Editor) {
    this.canvas = this.newCanvas();
  }

  newCanvas = () => new Canvas(new this.editor.Drawing());

  /** Presses may follow one another while the first is on its way. */
  private canvasActs(): (() => unknown)[] {
    const { canvas, editor } = this;
    const { drawing, shape, history } = canvas;
    const id = drawing.materialId();
    const press = () => this.workOn(id!).change('shape', shape, () => editor.updateScene(drawing, sceneOf(shape), id!));
    return [
      () => canvas.change(),
      () => history.undo(),
      () => history.redo(),
      () => editor.saveScene(drawing, sceneOf(shape), newText(), this.userId),
      ...(id ? [press, press, press] : []),
    ];
  }

  private seen(id: string): object | undefined {
    const record = this.stores.materials().getMaterial(id) ?? this.stores.own().getStoredRecord(id);
    return record && inList({ type: 2, ...record });
  }

  /**
   * Has to be called before the change that is to be logged: the first call takes what the stores
   * show as the saved starting value. The record must be in the stores by then, or there are no
   * fields to start from.
   */
  private workOn(id: string): Work {
    if (!this.works.has(id)) this.works.set(id, new Work(this.userId, this.seen(id)!));
    return this.works.get(id)!;
  }

  /** A dialog stays until its work is saved, and nobody opens another one meanwhile. */
  private async changeInDialog(id: string, field: string, value: string, save: () => Promise<unknown>): Promise<void> {
    if (this.isInDialog) return;
    this.isInDialog = true;
    // A failed save comes back from Work.change as an unconfirmed entry, not as a rejection, so
    // the flag is cleared after failures too.
    await this.workOn(id).change(field, value, save);
    this.isInDialog = false;
  }

  private drawnActs(id: string): (() => unknown)[] {
    const { materials } = this.stores;
    const text = newText();
    return [
      () =>
        this.changeInDialog(id, 'name', text, async () => {
          await materials().findMaterial(id);
          await materials().attributeMaterial(id, text);
        }),
      () => {
        // Registers the record before it is drawn, since wrongs can check the canvas only against
        // a Work that exists.
        this.workOn(id);
        this.canvas.load(id, materials().getMaterial(id)!.objects[0].id, materials().isSaved(id));
      },
      () => materials().duplicateMaterial(id),
    ];
  }

  private presetActs(id: string): (() => Promise<unknown>)[] {
    const { own } = this.stores;
    const code = codeOf(newText());
    const known = own().getStoredRecord(id)!.code;
    const edit = async () => Boolean((await own().editUserPreset(code, id, undefined, known)).preset?.id);
    return [
      () => this.changeInDialog(id, 'code', code, edit),
      () => this.changeInDialog(id, 'code', code, edit),
      () => {
        // What has arrived need not be marked so.
        this.workOn(id).mayBe('isUpload', true);
        return own().uploadUserPreset({ id }, { id: this.userId, name: '' });
      },
      () => own().duplicateUserPreset(id),
    ];
  }

  private async delete(id: string, isDrawn: boolean): Promise<void> {
    const work = this.workOn(id);
    // Set before the call, as a deletion whose answer is lost may still have happened. Until
    // isDeleted is set as well, the record may be there or not.
    work.mayBeGone = true;
    await (isDrawn ? this.stores.materials().deleteMaterial([id]) : this.stores.own().removeUserPreset([id]));
    work.isDeleted = true;
  }

  act(): void {
    const { user, materials, own } = this.stores;
    const { userId } = this;
    const text = newText();
    const isDrawn = below(2) > 0;
    const list: { id: string }[] = isDrawn ? materials().materials : own().userPresets;
    const id = some(list)?.id;
    // One that follows too soon would only overtake the last.
    if (!below(this.fetching ? 40 : 4)) {
      // A step gets here with a chance of 1 in 4, or 1 in 40 while another fetch runs. One page in
      // three asks for only 4 records.
      const paging = { current: 1, size: below(3) ? 1000 : 4 };
      const fetched: Promise<unknown> = below(3)
        ? user().fetchMaterials(userId, paging, below(8) ? {} : { category: 1 })
        : user().fetchAllMaterials();
      this.fetching++;
      return this.begin(fetched.finally(() => this.fetching--));
    }
    // Nobody is shown more than a thousand.
    if (id && list.length > 100 && below(2)) return this.begin(this.delete(id, isDrawn));
    const acts = [
      ...(isDrawn ? this.canvasActs() : [() => own().importPresetFromCode(codeOf(text), userId)]),
      ...(id ? isDrawn ? this.drawnActs(id) : this.presetActs(id) : []),
      ...(id && !below(3) ? [() => this.delete(id, isDrawn)] : []),
    ];
    this.begin(Promise.resolve(some(acts)!()));
  }

  begin(act: Promise<unknown>): void {
    // Failures are expected and dropped here; the Work of the record already knows of them. The
    // set lets changeUser wait until nothing is under way.
    const running = act.catch(() => {});
    this.open.add(running);
    void running.then(() => this.open.delete(running));
  }

  wrongs(): string[] {
    const { materials, allMaterials } = this.stores.materials();
    const { userPresets, allPresets } = this.stores.own();
    const twice = [[...materials, ...userPresets], [...allMaterials, ...allPresets]].flatMap((list) => {
      const ids = list.map(({ id }) => id);
      return ids.filter((id, at) => ids.indexOf(id) !== at).map((id) => `${id} is there twice`);
    });
    const { drawing, shape } = this.canvas;
    const drawn = drawing.materialId();
    // Whoever is told that all is saved may quit.
    if (drawn && drawing.isSaved()) twice.push(...this.works.get(drawn)?.wrongIn({ shape }) ?? []);
    return [...this.works].reduce((wrongs, [id, work]) => {
      const seen = this.seen(id);
      // Absence is not judged here; the end of the test looks for lost records at the service.
      if (!seen) return wrongs;
      if (work.isDeleted || work.userId !== this.userId) return [...wrongs, `${id} should be gone`];
      return [...wrongs, ...work.wrongIn(seen).map((wrong) => `${id}: ${wrong}`)];
    }, twice);
  }
}

test('whatever the service answers, and when, everybody keeps what was told as saved', async () => {
  const { service, stores } = await signIn();
  const studio = new Studio(stores, await openEditor());
  let onReading = () => {};
  whileReading(async () => {
    onReading();
    await pause(5);
  });
  disturb();

  const left = () => ({
    listed: [...stores.materials().materials, ...stores.own().userPresets],
    stored: /text-\d+/.exec([...service.stored.values()].join())?.[0],
  });
  /** The session ends while a list is being read. */
  const changeUser = async (next: string) => {
    const isRead = new Promise<void>((resolve) => {
      onReading = resolve;
    });
    const fetched = stores.user().fetchMaterials(studio.userId, { current: 1, size: 1000 });
    studio.begin(fetched);
    // Goes on as soon as a list is being read, or when the fetch has ended or failed without that,
    // so a lost call cannot hang the test.
    await Promise.race([isRead, fetched.catch(() => {})]);
    await stores.user().clearLoginState();
    // Acts begun before the session ended have to finish first, as a late answer could still put a
    // record or a text back after the check below.
    while (studio.open.size) await pause(5);
    expect(left()).toEqual({ listed: [], stored: undefined });
    // Signing in and the fetch after it have to succeed. The main loop turns the disturbance on
    // again with its next round.
    network.isCalm = true;
    await service.scan(next);
    stores.user().setIsLogin(true);
    await stores.user().getUserInfo();
    if (next !== studio.userId) studio.canvas = studio.newCanvas();
    studio.userId = next;
    await stores.user().fetchMaterials(next, { current: 1, size: 1000 });
  };
  const end = Date.now() + SECONDS * 1000;
  while (Date.now() < end) {
    network.isCalm = false;
    if (!below(200)) await changeUser(some(USERS)!);
    studio.act();
    await pause(below(12));
    expect(studio.wrongs()).toEqual([]);
  }

  for (const userId of USERS) {
    await changeUser(userId);
    await stores.user().fetchMaterials(userId, { current: 1, size: 1000 });
    const { records } = await stores.api.getUserMaterials(userId, { current: 1, size: 1000 });
    const kept = new Map(records.map((record) => [record.id, inList(record)]));
    const mine = [...studio.works].filter(([, work]) => work.userId === userId);
    // A record on which a deletion was tried may be missing, even if that deletion was told as
    // failed.
    const lost = mine.filter(([id, { mayBeGone }]) => !mayBeGone && !kept.has(id)).map(([id]) => id);
    const wrong = mine.flatMap(([id, work]) =>
      kept.has(id) ? work.isDeleted ? [`${id} is still there`] : work.wrongIn(kept.get(id)!) : []
    );
    expect({ lost, wrong }).toEqual({ lost: [], wrong: [] });
    const { materials } = JSON.parse(service.stored.get('effect-creator-materials')!).state;
    const presets = JSON.parse(service.stored.get('user-imperative-presets-v1')!);
    // The service decides: memory and storage must hold neither more nor fewer records than it
    // does, with equal fields.
    for (const list of [[...stores.materials().materials, ...stores.own().storedRecords], [...materials, ...presets]])
      expect(new Map(list.map((record) => [record.id, inList({ type: 2, ...record })]))).toEqual(kept);
  }
  expect(studio.works.size).toBeGreaterThan(0);
  await service.close();
}, (SECONDS + 30) * 1000);
