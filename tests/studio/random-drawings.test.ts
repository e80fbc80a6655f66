/*
 * Makes random edits in the built editor and checks that none is lost, in two phases that share
 * one time budget. In the first, `comeBack` follows each act, edits a shape between its keyframes,
 * leaves that moment, returns and notes any difference in `lost`. In the second, a wrapped
 * `saveSnapshot` records whole states in `past` and `future`, and walks through undo and redo must
 * meet them again. The first mismatch ends the run and returns to Node as two JSON texts with the
 * acts that led there.
 */
import path from 'node:path';
import { expect, test } from 'vitest';
import { openBuiltPage } from '../support/builtPage';

/** A minute shows more: DRAW_SECONDS=60 DRAW_SEED=7 npx vitest run --retry 0 random-drawings */
const SECONDS = Number(process.env.DRAW_SECONDS ?? 4);
/**
 * Must not be 0: the generator multiplies its last value, so it would draw 0 for ever.
 */
const SEED = Number(process.env.DRAW_SEED ?? 1);

test('undo and redo bring back picture, time, length, keyframes, layers and name, whatever was done', async () => {
  const { page, close } = await openBuiltPage(path.join(import.meta.dirname, 'engine/vite.config.ts'));
  await page.waitForFunction(() => window.newEditor);
  // This function runs inside the page and sees nothing of the test's scope, so the seconds and
  // the seed are handed over as arguments.
  const seen = await page.evaluate(async ([seconds, seed]) => {
    let random = seed;
    const below = (limit: number) => {
      // The product stays below 2 ** 53, so the arithmetic is exact and a seed repeats its draws.
      // Seed 1 gives 48271 first, and `below(6)` then returns 1.
      random = (random * 48271) % 2147483647;
      return random % limit;
    };
    const some = <T>(list: readonly T[]): T => list[below(list.length)];
    /** A shape may say that it is whole, straight and has sharp corners, or not. */
    const plain: Record<string, unknown> = {
      startAngle: -180,
      endAngle: 180,
      innerRadius: 0,
      curve: false,
      cornerRadius: 0,
    };
    // Two states that differ only in the order of names or in spelled-out defaults must give the
    // same text: { y: 1, curve: false, x: 2 } becomes { x: 2, y: 1 }.
    const inOrder = (_key: string, part: unknown) =>
      part && typeof part === 'object' && !Array.isArray(part)
        ? Object.fromEntries(
          Object.entries(part).filter(([name, value]) => plain[name] !== value).sort(([a], [b]) => (a < b ? -1 : 1)),
        )
        : part;
    const isClose = (one: unknown, other: unknown): boolean => {
      if (typeof one === 'number' && typeof other === 'number') return Math.abs(one - other) < 0.01;
      if (!one || typeof one !== 'object' || !other || typeof other !== 'object') return one === other;
      // A shape without these radii has 0.
      const [left, right] = [one, other].map((part) => ({ cornerRadius: 0, innerRadius: 0, ...part }));
      // Walks the names of both sides, so a property that only one of them has counts as a
      // difference too.
      return Object.keys({ ...left, ...right }).every((name) => isClose(left![name as never], right![name as never]));
    };
    const types = ['rect', 'ellipse', 'polygon', 'star', 'line', 'path'] as const;
    const values = [['x', 400], ['y', 300], ['rotation', 360], ['scale', 5], ['width', 300], ['height', 200]] as const;

    const lost: { left: object; found: object }[] = [];

    const editor = window.newEditor();
    const { timeline, store, history } = editor;
    const handles = editor.scene.stage!.editor;
    const ids = () => [...store.getState().objects.keys()];
    /** The picture takes long: without it there is time for many more changes. */
    let isWatched = false;
    const state = () => {
      if (!isWatched) return '';
      const { selectedId } = store.getState();
      const { currentTime } = timeline.state;
      const { name } = editor.drawing;
      return JSON.stringify(
        { picture: window.pictureSum(), ...editor.serialize(), currentTime, selectedId, name },
        inOrder,
      );
    };
    const change = () => {
      const [key, limit] = some(values);
      // Adding 1 turns a draw of 0 to limit - 1 into 1 to limit, so no width, height or scale of 0
      // is set.
      for (let step = 0; step < 3; step++) editor.updateSelectedProperty(key, below(limit) + 1);
    };
    const recolour = () => {
      const { objects, selectedId } = store.getState();
      const name = objects.get(selectedId ?? '')?.type === 'line' ? 'stroke' : 'fill';
      editor.updateSelectedProperty(name, some(['#ff0000', '#00ff00', '#0000ff']));
    };
    // In rows, as a hand does it.
    const drag = () => [0, 1, 2].forEach(() => handles.move(below(99) - 49, below(99) - 49));
    const resize = () => [0, 1].forEach(() => handles.scaleOf('center', 0.5 + below(10) / 10));
    const turn = () => [0, 1].forEach(() => handles.rotateOf('center', below(90)));
    let before = '';
    /** The selected shape as its keyframes tell it, and its middle. */
    const look = () => {
      const { element } = editor.scene.selected()!;
      const { x, y, width, height } = element.boxBounds;
      const middle = element.getWorldPoint({ x: x + width / 2, y: y + height / 2 });
      return { ...editor.getSelectedProperties(), x: middle.x, y: middle.y } as Record<string, unknown>;
    };
    // `comeBack` makes several edits in one act. Taking `before` anew for each lets the wrapped
    // `saveSnapshot` record the state just ahead of that edit, not the one at the start of the
    // act.
    const step = (act: () => unknown) => () => {
      before = state();
      act();
    };
    /**
     * Whoever changes a shape and looks at another moment finds that in one keyframe. When it has several, and he was on none
     * of them and has not saved it, undo brings it back. What he only looked at gets no keyframe by being saved.
     */
    const comeBack = () => {
      editor.selectObject(some(ids()));
      // With no shapes left, `some` returns undefined and there may be nothing selected to edit.
      if (!store.getState().selectedId) return;
      timeline.pauseAnimation();
      const { duration } = timeline.state;
      const time = below(duration);
      const copy = () => editor.duplicateObject(store.getState().selectedId!, true);
      // What was tried at this very time gives way to another one.
      for (const at of [duration, time]) timeline.setCurrentTime(at);
      some([() => {}, step(timeline.addKeyframe), step(copy)])();
      const list = timeline.state.keyframes.get(store.getState().selectedId!) ?? [];
      const keyframes = () => [...timeline.state.keyframes.values()].flat();
      const there = keyframes();
      const isOn = list.some((own) => own.time === time);
      // It stands on another one then, and shows it nearly.
      const isNear = !isOn && list.some((own) => Math.abs(own.time - time) < 50);
      // With keyframes at 0 and 1000, a change at 400 waits to be saved. At 0, or with a single
      // keyframe, it does not count as waiting.
      const isWaiting = !isOn && list.length > 1;
      const seen = look();
      step(some([change, recolour, drag, resize, turn]))();
      // Half of the waiting changes are left unsaved on purpose, and the shape must then look as
      // it did before.
      const isLost = isWaiting && below(2) > 0;
      if (!isLost) timeline.keepWaiting();
      const changed = look();
      const expected = isLost ? seen : changed;
      // The offset runs from 1 to duration - 1, so this never lands on `time` itself: with
      // duration 1000, time 990 and a draw of 14 it goes to 5.
      timeline.setCurrentTime((time + 1 + below(duration - 1)) % duration);
      timeline.keepWaiting();
      timeline.setCurrentTime(time);
      // Compared by identity: a keyframe replaced by a new object counts once as added and once as
      // gone. A waiting change may therefore add one but remove none, while elsewhere both counts
      // must match.
      const added = keyframes().filter((own) => !there.includes(own));
      const gone = there.filter((own) => !keyframes().includes(own));
      const isRight = added.length <= (isLost ? 0 : 1) && gone.length === (isWaiting ? 0 : added.length);
      if (!isNear && !(isRight && isClose(look(), expected)))
        lost.push({ left: { expected, list }, found: { expected: look(), list: keyframes() } });
      // Not in the second phase, where an undo from here would move the editor's history without
      // `past` and `future` following.
      if (isWatched || !isLost || isNear || isClose(seen, changed)) return;
      editor.undo();
      if (!isClose(look(), changed) || timeline.state.currentTime !== time)
        lost.push({ left: { changed, time }, found: { changed: look(), time: timeline.state.currentTime } });
      // Leaves the history where it stood before the check.
      editor.redo();
    };
    /** Whatever these change can be undone. */
    const changes: Record<string, () => unknown> = {
      add: () => editor.addShape(some(types)),
      duplicate: () => editor.duplicateObject(some(ids()), below(2) > 0),
      // `below(3)` is 0 in one of three draws, and only then does the deletion run. `clear` and
      // `load` use the same trick with one in eight.
      delete: () => below(3) || editor.deleteObject(some(ids())),
      reorder: () => editor.reorderObjects(ids().sort(() => below(3) - 1)),
      change,
      changeMore: change,
      recolour,
      comeBack,
      reset: editor.resetSelectedProperties,
      drag,
      resize,
      turn,
      slant: () => handles.skewOf('center', below(20)),
      addKeyframe: timeline.addKeyframe,
      addAnother: timeline.addKeyframe,
      pasteKeyframe: timeline.pasteKeyframe,
      deleteKeyframe: timeline.deleteKeyframe,
      setLength: () => timeline.setDuration(500 * below(12)),
      crop: () => timeline.setDuration(Math.round(timeline.state.currentTime)),
      clear: () => below(8) || editor.clearCanvas(),
      load: () => below(8) || editor.loadMaterial({ id: 'm', ...editor.serialize() } as never),
    };
    // These may alter the state without a history step, so the check for missing steps skips them.
    const looks: Record<string, () => unknown> = {
      select: () => editor.selectObject(some(ids())),
      goTo: () => timeline.setCurrentTime(below(timeline.state.duration)),
      selectKeyframe: () => {
        const [id, list = []] = some([...timeline.state.keyframes]) ?? [];
        if (id) timeline.selectKeyframe(id, below(list.length));
      },
      copyKeyframe: timeline.copyKeyframe,
      save: () => timeline.keepWaiting(),
      play: timeline.playAnimation,
      pause: timeline.pauseAnimation,
    };
    const acts = { ...changes, ...looks };

    const done: string[] = [];
    const start = Date.now();
    // Half the budget in milliseconds: 4 seconds give this phase 2000.
    while (Date.now() < start + seconds * 500) {
      const act = ids().length ? some(Object.keys(acts)) : 'add';
      done.push(act);
      acts[act]();
      comeBack();
      if (lost.length) break;
      if (ids().length > 9) editor.clearCanvas();
      await new Promise((resolve) => setTimeout(resolve));
    }
    timeline.pauseAnimation();
    // `past` starts empty, so the editor's own history has to start empty with it.
    editor.history.clearHistory();
    isWatched = true;

    /** What undo and redo should lead to. */
    const past: string[] = [];
    const future: string[] = [];
    let steps = 0;
    const save = history.saveSnapshot.bind(history);
    history.saveSnapshot = (snapshot, drops, keepsRedo = drops) => {
      save(snapshot, drops, keepsRedo);
      steps++;
      // What gives way does so with the look at another moment, which tells each shape what its keyframes say.
      past.push(keepsRedo ? state() : before);
      // Keeps the newest 20: of 23 entries the first 3 go, and with 5 the negative count removes
      // nothing.
      past.splice(0, past.length - 20);
      // Whoever only looks around can still redo.
      if (!keepsRedo) future.length = 0;
    };
    const back = { from: past, to: future, go: editor.undo };
    const forth = { from: future, to: past, go: editor.redo };
    let compared = 0;
    // Goes on past the deadline until something was compared, as the last expectation needs at
    // least one comparison.
    while (!lost.length && (!compared || Date.now() < start + seconds * 1000)) {
      const act = ids().length ? some(Object.keys(acts)) : 'add';
      done.push(act);
      before = state();
      const earlier = steps;
      acts[act]();
      const after = state();
      // An edit that altered the state without saving a snapshot could not be undone, so it fails
      // at once.
      if (act in changes && steps === earlier && after !== before)
        return { compared, done, expected: before, now: after };
      await new Promise((resolve) => setTimeout(resolve, 8));
      // About one round in six goes on to the walk, so edits pile up in between.
      if (below(6)) continue;
      for (const { from, to, go } of [back, forth, back]) {
        for (let times = below(20); times > 0 && from.length; times--) {
          // The present state is what the way back must find, so it is stored before `go` replaces
          // it.
          to.push(state());
          go();
          compared++;
          const [expected, now] = [from.pop()!, state()];
          if (now !== expected) return { compared, done, expected, now };
        }
      }
      done.push('back and forth');
    }
    // With nothing lost both sides are empty objects, and the comparison outside passes.
    const [first = { left: {}, found: {} }] = lost;
    return { compared, done, expected: JSON.stringify(first.left), now: JSON.stringify(first.found) };
  }, [SECONDS, SEED]);
  await close();
  // Parsed again so that a failure shows the differing properties, with the last 25 acts as its
  // message.
  expect(JSON.parse(seen.now), seen.done.slice(-25).join()).toEqual(JSON.parse(seen.expected));
  expect(seen.compared).toBeGreaterThan(0);
}, (SECONDS + 60) * 1000);
