/*
 * Drives the editor engine in a built page, without the user interface around it. Nearly all of
 * the work happens inside page.evaluate: a test makes its own editor with window.newEditor, acts
 * on its shapes and timeline, and hands back plain values, which are compared out here. The page
 * is shared by all tests, but the editors are not. Many tests turn on one rule: a change belongs
 * to the moment at which it was made, so setting the time, changing a property and adding a
 * keyframe give other results in another order. What is kept is read from the element, from the
 * keyframes or from a saved and reopened work.
 */
import path from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBuiltPage } from '../support/builtPage';

let page: Page;
let close: () => Promise<void>;

beforeAll(async () => {
  ({ page, close } = await openBuiltPage(path.join(import.meta.dirname, 'engine/vite.config.ts')));
  // The page's script defines this function, so no test may start before it is there.
  await page.waitForFunction(() => window.newEditor);
});
// If opening the page failed, close was never assigned. The optional call keeps a second error
// from covering the first.
afterAll(() => close?.());

test('shapes are made, changed about their centre, copied and reset', async () => {
  const seen = await page.evaluate(() => {
    const editor = window.newEditor();
    const rect = editor.addShape('rect')!;
    const made = { ...editor.getSelectedProperties(), id: rect.id, name: rect.name, zIndex: rect.zIndex };
    // The middle of the box is read in world coordinates: 350 + 100 / 2 and 210 + 80 / 2 give 400,
    // 250, which each turn below has to keep.
    const centre = () => {
      const { x, y, width, height } = rect.element.worldBoxBounds;
      return [x + width / 2, y + height / 2].map(Math.round);
    };
    // Angles are brought between -180 and 180: 270 becomes -90, 540 becomes 180 and -190 becomes
    // 170. What is no number counts as 0.
    const turned = [270, 540, -190, 'x'].map((value) => {
      editor.updateSelectedProperty('rotation', value);
      return [Math.round(rect.element.rotation!), ...centre()];
    });
    // Set past the editor, so that the update finds a scale it did not set itself. The result is 2
    // and not half of it, as the value is absolute.
    rect.element.scale = 0.5;
    editor.updateSelectedProperty('scale', 2);
    // A copy of a copy gets the suffix twice. The copy also takes the selection, so the reset
    // after it leaves the first rectangle at scale 2.
    const copy = editor.duplicateObject(editor.duplicateObject(rect.id)!.id)!;
    editor.resetSelectedProperties();
    const reset = editor.getSelectedProperties();
    editor.clearCanvas();
    editor.addShape('ellipse');
    editor.updateSelectedProperty('startAngle', -90);
    const { startAngle, endAngle } = editor.getSelectedProperties()!;
    editor.addShape('path');
    const path = editor.getSelectedProperties()!.path;
    // Neither outline can be drawn: the first has no point, and 1e999 overflows to Infinity. Both
    // must be refused, with the path left as it was.
    for (const half of ['M', 'M 0,0 L 1e999,4']) editor.updateSelectedProperty('path', half);
    const kept = [editor.getSelectedProperties()!.path === path];
    // This one is valid and is taken, so that the reset has something to lead back from.
    editor.updateSelectedProperty('path', 'M 0,0 H 9 V 9 Z');
    editor.resetSelectedProperties();
    kept.push(editor.getSelectedProperties()!.path === path);
    // The line is 120 wide. A width of 240 doubles the x of each point and leaves the y alone, so
    // the height stays 40.
    editor.addShape('line', { points: [0, 40, 60, 0, 120, 40] });
    editor.updateSelectedProperty('width', 240);
    const { width, height, points } = editor.getSelectedProperties()!;
    return {
      made,
      turned,
      scale: rect.element.scale,
      copied: [copy.name, copy.zIndex],
      reset,
      angles: [startAngle, endAngle],
      kept,
      line: [width, height, points],
      ids: [...editor.store.getState().objects.keys()],
    };
  });
  // The ids go on after the canvas was cleared: the rectangle and its two copies had 1 to 3, so
  // the next shapes are 4 to 6. An id that was used again could meet something kept under the old
  // one.
  const place = { x: 350, y: 210, rotation: 0, scale: 1, opacity: 1, width: 100, height: 80, cornerRadius: 8 };
  expect(seen).toMatchObject({
    made: { ...place, id: 'obj_1', name: '矩形 1', zIndex: 1, fill: expect.stringMatching(/^#[0-9a-f]{6}$/) },
    turned: [[-90, 400, 250], [180, 400, 250], [170, 400, 250], [0, 400, 250]],
    scale: 2,
    copied: ['矩形 1 副本 副本', 3],
    reset: place,
    angles: [-90, 180],
    kept: [true, true],
    line: [240, 40, [0, 40, 120, 0, 240, 40]],
    ids: ['obj_4', 'obj_5', 'obj_6'],
  });
});

test('a picture is fitted when it has loaded, and survives undo and redo', async () => {
  const seen = await page.evaluate(async () => {
    const editor = window.newEditor();
    const picture = document.createElement('canvas');
    Object.assign(picture, { width: 100, height: 50 });
    // Without a url no shape comes of it, so the picture added next is the only object and the one
    // at index 0.
    editor.addShape('image');
    const shape = editor.addShape('image', { url: picture.toDataURL() })!;
    // The natural size is known only after loading, so the data is looked at once a frame until it
    // appears.
    while (!('naturalWidth' in editor.serialize().objects[0].data)) await new Promise(requestAnimationFrame);
    const before = editor.serialize().objects;
    // Fitting the picture must not be a step of its own: one undo takes back the adding and the
    // fitting together, and leaves no object.
    editor.undo();
    const undone = editor.store.getState().objects.size;
    editor.redo();
    // A picture is drawn by its fill, so a colour set there would replace it. Its data must come
    // out unchanged.
    editor.updateSelectedProperty('fill', '#ff0000');
    const isSame = JSON.stringify(editor.serialize().objects) === JSON.stringify(before);
    // The undo and redo may rebuild the shape. A reset after them must still know the fitted 200
    // by 100, and not fall back to the 500 that was set or the natural 100 by 50.
    editor.updateSelectedProperty('width', 500);
    editor.undo();
    editor.redo();
    editor.resetSelectedProperties();
    const { width, height } = editor.getSelectedProperties()!;
    return {
      before,
      undone,
      isSame,
      reset: [width, height],
      id: shape.id,
    };
  });
  expect(seen).toMatchObject({
    undone: 0,
    isSame: true,
    reset: [200, 100],
    before: [{ id: seen.id, data: { width: 200, height: 100, naturalWidth: 100, naturalHeight: 50 } }],
  });
});

test('a keyframe replaces its nearest neighbour, sets a line straight again, and leaves a picture alone', async () => {
  const seen = await page.evaluate(() => {
    const editor = window.newEditor();
    const { timeline } = editor;
    const line = editor.addShape('line')!;
    const keyframeAt = (time: number) => {
      timeline.setCurrentTime(time);
      timeline.addKeyframe();
    };
    // 145 is 15 away from the keyframe at 160 and replaces it, but 45 away from the one at 100,
    // which stays.
    [100, 160, 145].forEach(keyframeAt);
    const times = timeline.state.keyframes.get(line.id)!.map(({ time }) => time);
    timeline.setCurrentTime(1000);
    editor.updateSelectedProperty('curve', 0.5);
    timeline.addKeyframe();
    // First the bent moment and then back to 0, where the line had no curve. Were the curve only
    // set and not taken away again, the second look would still find 0.5.
    const curves = [1000, 0].map((time) => {
      timeline.setCurrentTime(time);
      return line.element.get('curve' as never) as unknown;
    });

    const rect = editor.addShape('rect')!;
    timeline.addKeyframe();
    // The copied keyframe is that of a rectangle and holds its colour. Pasted on a picture, that
    // must not take the place of the picture's own fill.
    timeline.selectKeyframe(rect.id, 0);
    timeline.copyKeyframe();
    const picture = editor.addShape('image', { url: 'picture.png' })!;
    const before = JSON.stringify(picture.element.fill);
    timeline.pasteKeyframe();
    return { times, curves, isSame: JSON.stringify(picture.element.fill) === before };
  });
  expect(seen).toEqual({ times: [100, 145], curves: [0.5, false], isSame: true });
});

test('whoever deletes at once takes back the keyframe that was put last, not the one from which he came', async () => {
  const seen = await page.evaluate(() => {
    const editor = window.newEditor();
    const { timeline } = editor;
    const { id } = editor.addShape('rect')!;
    const times = () => timeline.state.keyframes.get(id)!.map(({ time }) => time);
    for (const time of [0, 1000]) {
      timeline.setCurrentTime(time);
      timeline.addKeyframe();
    }
    // Adding and pasting are called on their own, without the timeline before the dot, so they
    // must work without a receiver. Each round ends with the keyframes it began with, which lets
    // the second one start alike.
    return [timeline.addKeyframe, timeline.pasteKeyframe].map((put) => {
      // The keyframe at 1000 is selected first. Putting one at 500 has to move the selection
      // there, or the deletion would take the one at 1000.
      timeline.selectKeyframe(id, 1);
      timeline.copyKeyframe();
      timeline.setCurrentTime(500);
      put();
      const more = times();
      timeline.deleteKeyframe();
      return [more, times()];
    });
  });
  expect(seen).toEqual([1, 2].map(() => [[0, 500, 1000], [0, 1000]]));
});

test('a line keeps the colour that it gets on a keyframe of a star', async () => {
  const seen = await page.evaluate(() => {
    const editor = window.newEditor();
    const { timeline } = editor;
    const line = editor.addShape('line')!;
    timeline.addKeyframe();
    const star = editor.addShape('star')!;
    timeline.addKeyframe();
    timeline.selectKeyframe(star.id, 0);
    timeline.copyKeyframe();
    timeline.setCurrentTime(1000);
    editor.selectObject(line.id);
    // The line now has a keyframe whose properties come from a star, so the stroke set next has to
    // be kept there although the copied ones were meant for another type.
    timeline.pasteKeyframe();
    editor.updateSelectedProperty('stroke', '#12ab34');
    // Leaving the moment and coming back shows what the keyframe holds, and not what the element
    // happened to have last.
    timeline.setCurrentTime(0);
    timeline.setCurrentTime(1000);
    return editor.getSelectedProperties()!.stroke;
  });
  expect(seen).toBe('#12ab34');
});

test.each(
  [
    ['star', { width: 200, height: 200 }, [0, 120, 240, 360]],
    ['line', { points: [0, 40, 60, 0, 160, 40] }, [0, 360]],
    ['path', {}, [90, 0, 300]],
    ['rect', { scaleX: -1 }, [0, 120]],
  ] as const,
)('a %s turns on the spot', async (type, variant, angles) => {
  const seen = await page.evaluate(([kind, made, turns]) => {
    const editor = window.newEditor();
    const { element } = editor.addShape(kind, made as never)!;
    // One keyframe a second, each with its own angle: three angles make a film of two seconds.
    turns.forEach((angle, at) => {
      editor.timeline.setCurrentTime(1000 * at);
      editor.updateSelectedProperty('rotation', angle);
      editor.timeline.addKeyframe();
    });
    const places = new Set<string>();
    const shown = new Set<number>();
    for (let time = 0; time <= 1000 * (turns.length - 1); time += 100) {
      editor.timeline.setCurrentTime(time);
      // The box is in the shape's own coordinates. Its middle, carried into the world, must stay
      // one point while the shape turns, also where the shape is placed by a corner or mirrored.
      // Rounding to pixels leaves room for small errors of calculation.
      const { x, y, width, height } = element.boxBounds;
      const middle = element.getWorldPoint({ x: x + width / 2, y: y + height / 2 });
      places.add([middle.x, middle.y].map(Math.round).join());
      shown.add(Math.round(element.rotation!));
    }
    return { places: places.size, angles: shown.size };
  }, [type, variant, angles] as const);
  // The shortest films are looked at 11 times. If 0 to 360 were taken for no turn at all, there
  // would be a single angle.
  expect(seen).toEqual({ places: 1, angles: expect.toSatisfy((count: number) => count > 8) });
});

test('what turns whole still does when it is made larger or turned a little further', async () => {
  const seen = await page.evaluate(() => {
    // Makes a star that turns from 0 to 360 in three seconds, applies one change at the given
    // moment, and reads the angle early and late in the film. Where the change adds no keyframe,
    // going to another moment has to keep it.
    const turns = (time: number, change: (editor: ReturnType<typeof window.newEditor>) => void) => {
      const editor = window.newEditor();
      const { timeline } = editor;
      // Pictures and paths are placed by their centre.
      const { element } = editor.addShape('star', { around: 'center' })!;
      timeline.addKeyframe();
      timeline.setCurrentTime(3000);
      editor.updateSelectedProperty('rotation', 360);
      timeline.addKeyframe();
      timeline.setCurrentTime(time);
      change(editor);
      return [500, 2500].map((moment) => {
        timeline.setCurrentTime(moment);
        return Math.round(element.rotation!);
      });
    };
    return [
      turns(0, () => {}),
      turns(3000, (editor) => editor.updateSelectedProperty('scale', 2)),
      turns(3000, ({ scene }) => scene.stage!.editor.scaleOf('center', 2)),
      turns(1500, (editor) => {
        editor.updateSelectedProperty('rotation', 190);
        editor.timeline.addKeyframe();
      }),
      turns(1500, ({ scene, timeline }) => {
        scene.stage!.editor.rotateOf('center', 10);
        timeline.addKeyframe();
      }),
      turns(3000, (editor) => editor.updateSelectedProperty('rotation', 0)),
      turns(0, (editor) => editor.updateSelectedProperty('rotation', 360)),
    ];
  });
  // The way between two keyframes is eased: an untouched turn is at 7 after 500, where an even
  // pace would give 60. A keyframe of 190 at 1500 splits it, so 500 is now a third of the way to
  // 190, which gives 28, and 2500 is two thirds of the way from there to 360, which gives 335.
  // Turning by 10 at 1500 comes to the same, as the star is at 180 there.
  const onward = [28, 335];
  // In the last two cases start and end get the same number. Then nothing turns, and 360 stays 360
  // instead of becoming 0.
  expect(seen).toEqual([[7, 353], [7, 353], [7, 353], onward, onward, [0, 0], [360, 360]]);
});

test('a stored work goes on turning once when its start is corrected, it is made larger and gets a keyframe', async () => {
  const angles = await page.evaluate(() => {
    const editor = window.newEditor();
    const { timeline, scene } = editor;
    const properties = { x: 300, y: 200, scale: 1, fill: '#00ff00' };
    // From -179 to 180 is nearly a whole turn. Taken the short way it would be a single degree.
    const list = [-179, 180].map((rotation, at) => ({ time: 3000 * at, properties: { ...properties, rotation } }));
    const objects = [{
      id: 'obj_1',
      type: 'path',
      name: '',
      data: { path: 'M0 0H90V50Z', around: 'center', ...properties },
    }];
    editor.loadMaterial({ id: 'm', objects, timeline: { duration: 3000, keyframes: { obj_1: list } } } as never);
    editor.selectObject('obj_1');
    editor.updateSelectedProperty('rotation', 190);
    // The end is made larger first, and then a moment between the keyframes. The loop stops at
    // 2000, which is where the keyframe below is put.
    for (const time of [3000, 2000]) {
      timeline.setCurrentTime(time);
      scene.stage!.editor.scaleOf('center', 2);
    }
    timeline.addKeyframe();
    return timeline.state.keyframes.get('obj_1')!.map((own) => Math.round(own.properties.rotation as number));
  });
  // The typed 190 is kept as -170, on the same side as the -179 it corrects, so 350 degrees remain
  // to be turned. At 2000 the eased way is about 0.85 done: -170 + 298 is 128. The end stays at
  // 180 although it was scaled.
  expect(angles).toEqual([-170, 128, 180]);
});

test('what turns whole may be made larger before it gets its keyframe', async () => {
  const angles = await page.evaluate(() =>
    (['path', 'star'] as const).map((type) => {
      const editor = window.newEditor();
      const { element } = editor.addShape(type)!;
      editor.updateSelectedProperty('rotation', 360);
      editor.updateSelectedProperty('scale', 3);
      // The scale is changed both through the properties and by the stage's own editor, as a
      // handle does it. Neither may bring 360 down to 0, as the turn would then be lost before a
      // keyframe could keep it.
      editor.scene.stage!.editor.scaleOf('center', 2);
      return element.rotation;
    })
  );
  expect(angles).toEqual([360, 360]);
});

test.each([['path', { path: 'M 0 0 L 100 0 L 100 40 Z' }], ['rect', {}]])(
  'a %s that tells no size is where it was when it gets its keyframe',
  async (type, data) => {
    const middles = await page.evaluate(([kind, shape]) => {
      const editor = window.newEditor();
      // The data gives no width or height. Turning about the centre needs a size, so it has to
      // come from the shape that is drawn.
      const objects = [{ id: 'obj_1', type: kind, name: '', data: { x: 300, y: 200, ...shape } }];
      editor.loadMaterial({ id: 'm', objects, timeline: { duration: 1000, keyframes: {} } } as never);
      editor.selectObject('obj_1');
      editor.updateSelectedProperty('rotation', 90);
      const middle = () => {
        const { x, y, width, height } = editor.scene.selected()!.element.getBounds('box', 'local');
        return [x + width / 2, y + height / 2].map(Math.round).join();
      };
      // The turn shows whether place and angle are kept together: if the keyframe stored a corner
      // that does not belong to the turned shape, the middle would jump as it is added.
      const before = middle();
      editor.timeline.addKeyframe();
      return [before, middle()];
    }, [type, data] as const);
    expect(new Set(middles).size).toBe(1);
  },
);

test('a mirrored shape stays as it is when its work is opened, looked at and saved', async () => {
  const scales = await page.evaluate(async () => {
    const editor = window.newEditor();
    const data = { x: 300, y: 100, width: 100, height: 60, scaleX: -1 };
    // The keyframes tell only x. Going through the film must leave the scales alone, so a missing
    // scaleY counts as 1 below and scaleX must still be -1.
    const keyframes = { obj_1: [0, 1000].map((time) => ({ time, properties: { x: 300 + time / 10 } })) };
    const objects = [{ id: 'obj_1', type: 'rect', name: '', data }];
    editor.loadMaterial({ id: 'm', objects, timeline: { duration: 1000, keyframes } } as never);
    // Passes between the keyframes and on both of them, so that the shape is written to in each
    // way before it is saved.
    for (const time of [500, 1000, 0]) editor.timeline.setCurrentTime(time);
    const { objects: [saved] } = (await editor.saveAsMaterial('', ''))!;
    return [saved.data.scaleX, saved.data.scaleY ?? 1];
  });
  expect(scales).toEqual([-1, 1]);
});

/** Their keyframes tell only what moves, and their shapes can have two scales. */
test.each<[name: string, moments: object[], key: string, value: unknown, data?: object]>([
  ['a boat is turned', [{ x: 100 }, { x: 300 }, { x: 600 }], 'rotation', 40],
  ['a boat is enlarged', [{ x: 100 }, { x: 300 }, { x: 600 }], 'scale', 2],
  ['a tilted boat is turned', [{ x: 100 }, { x: 300 }], 'rotation', 70, { rotation: 30 }],
  ['a wide flag is enlarged', [{ x: 100 }, { x: 300 }], 'scale', 4, { scaleX: 2, scaleY: 0.5 }],
  ['a flag that rises is enlarged', [{ scaleX: 2, scaleY: 0.5 }, { scaleX: 2, scaleY: 2 }], 'scale', 4],
  [
    'a rolling star is recoloured, and rolls on as it did',
    [0, 360, 720].map((rotation) => ({ x: 100 + rotation, y: 200, rotation, fill: '#00ff00' })),
    'fill',
    '#ff0000',
  ],
])('in a film of others %s on its way: so it is there when that is opened again', async (_name, moments, ...change) => {
  const seen = await page.evaluate(async ([told, key, value, data]) => {
    const editor = window.newEditor();
    const { timeline } = editor;
    const shape = { x: 100, y: 200, width: 100, height: 60, fill: '#00ff00', ...data };
    const objects = [{ id: 'obj_1', type: 'rect', name: '', data: shape }];
    const keyframes = { obj_1: told.map((properties, at) => ({ time: 1000 * at, properties })) };
    // What somebody sees of the shape: its middle, the size of the box around it, and its colour.
    // Two shapes with different properties may look the same, and the look is what counts here.
    const look = () => {
      const { element } = editor.scene.shape('obj_1')!;
      const { x, y, width, height } = element.getBounds('box', 'local');
      return [x + width / 2, y + height / 2, width, height, element.fill as string];
    };
    const lookAt = (time: number) => {
      timeline.setCurrentTime(time);
      return look();
    };
    const looks: [opened: unknown[], left: unknown[]][] = [];
    // Once with the change just left waiting, which the saving has to turn into a keyframe, and
    // once with a keyframe added by hand. Both must open alike.
    for (const isAdded of [false, true]) {
      editor.loadMaterial({ id: 'm', objects, timeline: { duration: 2000, keyframes } } as never);
      // The middle at the end of the film, noted before anything is changed, to be compared after
      // the reopening.
      const middle = lookAt(2000).slice(0, 2);
      timeline.setCurrentTime(500);
      editor.selectObject('obj_1');
      editor.updateSelectedProperty(key, value);
      // Taken before the keyframe is added, so that it is the look which the user left and not one
      // that the adding made.
      const left = look();
      if (isAdded) timeline.addKeyframe();
      editor.loadMaterial((await editor.saveAsMaterial('', ''))!);
      looks.push([lookAt(500), left]);
      // About its corner, which goes straight.
      if (key === 'fill') looks.push([lookAt(750), [400, 150, 60, 100, '#808000']]);
      // An upright one comes to the same end.
      else if (!data && 'x' in told[0]) looks.push([lookAt(2000).slice(0, 2), middle]);
    }
    return looks;
  }, [moments, ...change] as const);
  // Only numbers are rounded. Colours are compared as they are.
  const rounded = (parts: unknown[]) => parts.map((part) => (typeof part === 'number' ? Math.round(part) : part));
  for (const [opened, left] of seen) expect(rounded(opened)).toEqual(rounded(left));
});

test('what is changed again after undo at a selected keyframe still changes that alone', async () => {
  const scales = await page.evaluate(() => {
    const editor = window.newEditor();
    const { timeline } = editor;
    const { id } = editor.addShape('rect')!;
    for (const time of [0, 1000]) {
      timeline.setCurrentTime(time);
      editor.updateSelectedProperty('x', time / 2);
      timeline.addKeyframe();
    }
    // The change is bound to this selected keyframe. Undo must not loosen that, or the second
    // scale would land elsewhere or on both keyframes.
    timeline.selectKeyframe(id, 1);
    editor.updateSelectedProperty('scale', 3);
    editor.undo();
    editor.updateSelectedProperty('scale', 2);
    // Reads the keyframes together with what still waits to be written into them, so nothing has
    // to be added first.
    return timeline.withChanges().get(id)!.map(({ properties }) => properties.scale);
  });
  expect(scales).toEqual([1, 2]);
});

test('shapes that were placed anew wait there for their keyframes', async () => {
  expect(
    await page.evaluate(() => {
      const editor = window.newEditor();
      const { timeline } = editor;
      const shapes = ['rect', 'star', 'ellipse'].map((type) => {
        const shape = editor.addShape(type as 'rect')!;
        timeline.addKeyframe();
        return shape;
      });
      timeline.setCurrentTime(1000);
      const [first, second, third] = shapes;
      // Moved directly on the elements, as when several shapes are dragged before any gets its
      // keyframe. Their places at 1000 are 10, 11 and 12.
      shapes.forEach(({ element }, at) => element.set({ x: 10 + at }));
      editor.selectObject(second.id);
      // Adding a keyframe to one shape, and deleting another, must not put the first back to where
      // its own keyframe has it: its x is still 10 afterwards.
      timeline.addKeyframe();
      editor.deleteObject(third.id);
      const placed = first.element.x;
      editor.selectObject(first.id);
      timeline.addKeyframe();
      timeline.setCurrentTime(0);
      // At 0 both shapes are back at the places from their first keyframes, so the keyframes put
      // at 1000 did not touch those.
      return [placed, first.element.x, second.element.x];
    }),
  ).toEqual([10, 350, 400]);
});

test('a deleted shape leaves no keyframes behind', async () => {
  const left = await page.evaluate(() => {
    const editor = window.newEditor();
    for (const type of ['rect', 'star'] as const) {
      editor.addShape(type);
      editor.timeline.addKeyframe();
    }
    editor.deleteObject('obj_1');
    // Read from what would be stored, where keyframes without their shape would otherwise remain.
    return Object.keys(editor.serialize().timeline.keyframes);
  });
  expect(left).toEqual(['obj_2']);
});

test('what is changed at a keyframe is there when it plays, and undo takes it back in one step', async () => {
  const seen = await page.evaluate(async () => {
    const editor = window.newEditor();
    const { timeline } = editor;
    const { id } = editor.addShape('rect')!;
    // Gives x the values 100, 200 and 300 at indexes 0, 1 and 2, so that the index of a keyframe
    // is its time divided by 1000.
    [0, 1000, 2000].forEach((time) => {
      timeline.setCurrentTime(time);
      editor.updateSelectedProperty('x', 100 + time / 10);
      timeline.addKeyframe();
    });
    const inKeyframes = (name: string) => timeline.state.keyframes.get(id)!.map(({ properties }) => properties[name]);
    // A short pause lets callbacks that wait for the current task to end run between the selection
    // and the change.
    const rest = () => new Promise((resolve) => setTimeout(resolve, 20));
    // Changes one property at a selected keyframe, leaves it in the given way, and reads that
    // property from all keyframes, before and after a single undo. Leaving must write the change
    // without making a second step of it.
    const changes = async (time: number, key: string, value: unknown, leave: () => void) => {
      timeline.setCurrentTime(time);
      timeline.selectKeyframe(id, time / 1000);
      await rest();
      editor.updateSelectedProperty(key, value);
      leave();
      const kept = inKeyframes(key);
      editor.undo();
      return [kept, inKeyframes(key)];
    };
    // The two ways of leaving are the selection of another keyframe and the start of the film. The
    // other keyframes keep their values in both cases.
    return [
      await changes(2000, 'opacity', 0, () => timeline.selectKeyframe(id, 0)),
      await changes(1000, 'x', 7, timeline.playAnimation),
    ];
  });
  expect(seen).toEqual([[[1, 1, 0], [1, 1, 1]], [[100, 7, 300], [100, 200, 300]]]);
});

/**
 * Steps as a user does them with a green square, whose corner is at 100, 100, and then what is in the keyframes of each
 * shape: also after all was undone and done again.
 */
test.each<[name: string, steps: string, properties: string, ...keyframes: string[]]>([
  [
    'a bird gets its two keyframes first, and then its places',
    'add, at 3000, add, at 0, x 100, at 3000, x 600',
    'x',
    '0: 100 | 3000: 600',
  ],
  [
    'a sun turns yellow and goes a bit further where its keyframe was put',
    'add, at 3000, drag 0 -90, add, fill #ffee00, drag 7 -5',
    'x y fill',
    '0: 100 100 #00ff00 | 3000: 107 5 #ffee00',
  ],
  [
    'so it does when a moon is put beside it, which waits for its own keyframe',
    'add, new, add, at 3000, drag 50 0, layer 0, drag 0 -90, add, fill #ffee00, layer 1, add',
    'x y fill',
    '0: 100 100 #00ff00 | 3000: 100 10 #ffee00',
    '0: 100 100 #00ff00 | 3000: 150 100 #00ff00',
  ],
  [
    'the start of a sun is corrected after the film',
    'add, at 3000, drag 0 -90, add, film, stop, drag 0 30',
    'y',
    '0: 130 | 3000: 10',
  ],
  [
    'and its end, which was put by mouse, whatever time was typed before',
    'add, at 2983, drag 300 0, add, at 3000, film, drag 50 70, add',
    'x y',
    '0: 100 100 | 3000: 450 170',
  ],
  [
    'or at the time that was meant, which is typed now',
    'add, at 2973, drag 300 0, add, at 3000, drag 0 70, add',
    'x y',
    '0: 100 100 | 3000: 400 170',
  ],
  [
    'whoever types the time that he clicked before corrects the keyframe there',
    'add, at 1527, drag 300 0, add, at 3000, add, at 1500, drag 0 70, at 0',
    'x y',
    '0: 100 100 | 1527: 400 170 | 3000: 400 100',
  ],
  [
    'what is changed close to a keyframe is changed there',
    'add, at 1000, add, at 3000, add, at 1010, fill #ff0000, at 2000',
    'fill',
    '0: #00ff00 | 1000: #ff0000 | 3000: #00ff00',
  ],
  [
    'a film that is played from its last moment begins anew',
    'add, at 3000, add, at 2960, play, x 7',
    'x',
    '0: 7 | 3000: 100',
  ],
  [
    'what is tried between two keyframes is gone',
    'add, at 3000, drag 50 0, add, at 500, x 7, at 1000',
    'x',
    '0: 100 | 3000: 150',
  ],
  [
    'unless it gets its own, also after it was saved',
    'add, at 3000, drag 50 0, add, at 500, x 7, save, add',
    'x',
    '0: 100 | 500: 7 | 3000: 150',
  ],
  [
    'or the film is cut there',
    'add, at 3000, drag 50 0, add, at 1199.4, x 7, length 1199, add',
    'x',
    '0: 100 | 1199: 7 | 3000: 150',
  ],
  [
    'so does a moon that was saved before its second keyframe',
    'add, at 3000, drag 50 0, save, add',
    'x',
    '0: 100 | 3000: 150',
  ],
  [
    'what waits for keyframes when the work is saved gets them',
    'add, new, add, at 3000, add, layer 0, x 400, add, at 1500, fill #ff0000, layer 1, x 7, save, at 0',
    'x fill',
    '0: 100 #00ff00 | 1500: 250 #ff0000 | 3000: 400 #00ff00',
    '0: 100 #00ff00 | 1500: 7 #00ff00 | 3000: 100 #00ff00',
  ],
  [
    'and what was only looked at, or copied there, gets none',
    'add, at 3000, x 400, add, at 581, copy, save, at 1200, save, at 0',
    'x',
    '0: 100 | 3000: 400',
    '0: 120 | 3000: 420',
  ],
  [
    'undo takes a keyframe back with its change, and what is tried after that is gone as ever',
    'add, at 3000, add, at 1500, fill #ff0000, save, undo, save, fill #0000ff, step, x 7, undo, at 0',
    'x fill',
    '0: 100 #00ff00 | 3000: 100 #00ff00',
  ],
  [
    'of two changes that were saved it takes back one',
    'add, at 3000, add, at 1500, fill #ff0000, step, x 7, save, undo, at 0',
    'x fill',
    '0: 100 #00ff00 | 1500: 100 #ff0000 | 3000: 100 #00ff00',
  ],
  [
    'and a keyframe that was put by hand alone',
    'add, at 3000, add, at 1500, fill #ff0000, add, save, undo, at 0',
    'x fill',
    '0: 100 #00ff00 | 3000: 100 #00ff00',
  ],
  [
    'redo brings back the other one, also when the first was saved meanwhile',
    'add, at 3000, add, at 1500, fill #ff0000, step, x 7, undo, save, redo, at 0',
    'x fill',
    '0: 100 #00ff00 | 1500: 7 #ff0000 | 3000: 100 #00ff00',
  ],
  [
    'what was tried in one work gets none when another one is saved',
    'add, at 3000, add, at 1500, fill #ff0000, load, layer 0, at 1500, fill #0000ff, save, undo, undo, at 0',
    'fill',
    '0: #00ff00 | 3000: #00ff00',
  ],
  [
    'what goes out burns no more, whatever is tried behind it',
    'add, at 1000, opacity 0, add, at 3000, opacity 1, play',
    'opacity',
    '0: 1 | 1000: 0',
  ],
  [
    'unless it is saved there',
    'add, at 1000, opacity 0, add, at 3000, opacity 1, save, at 0',
    'opacity',
    '0: 1 | 1000: 0 | 3000: 1',
  ],
  [
    'what is tried before its first keyframe leaves that as it was, and is back after undo, one change after the other',
    'at 1000, add, at 2000, add, at 0, x 7, step, fill #ff0000, play, undo, undo, add',
    'x fill',
    '0: 7 #00ff00 | 1000: 100 #00ff00 | 2000: 100 #00ff00',
  ],
  [
    'a film that is made shorter than its moment takes one step',
    'add, at 1000, add, at 3000, x 7, step, fill #ff0000, length 2000, undo, undo, add',
    'x fill',
    '0: 100 #00ff00 | 1000: 100 #00ff00 | 3000: 7 #00ff00',
  ],
  [
    'whoever looks at another moment between undo and redo loses neither change',
    'add, at 1000, add, at 3000, x 7, step, fill #ff0000, undo, at 500, redo, add',
    'x fill',
    '0: 100 #00ff00 | 1000: 100 #00ff00 | 3000: 7 #ff0000',
  ],
  [
    'a ripple fades',
    'scale 0.5, add, at 3000, scale 3, add, opacity 0',
    'scale opacity',
    '0: 0.5 1 | 3000: 3 0',
  ],
  [
    'a slanted picture that is turned and enlarged grows',
    'slanted, add, at 3000, rotation 40, scale 2, add',
    'scaleX scaleY',
    '0: 1 1 | 3000: 2 1.8',
  ],
  ['a meadow is recoloured after the film', 'add, film, fill #005500', 'fill', '0: #005500'],
  ['so it is again after undo', 'add, film, fill #ff0000, at 1000, undo, fill #005500', 'fill', '0: #005500'],
  ['so it is while it plays', 'at 2000, add, at 1000, play, fill #005500', 'fill', '2000: #005500'],
  [
    'two stars with one keyframe each are put elsewhere and opened again',
    'add, new, add, at 1500, drag 50 0, layer 0, drag 0 90, open, at 1000',
    'x y',
    '0: 100 190',
    '0: 150 100',
  ],
  [
    'a copy flies beside its sun, also where that was just corrected, until it is changed itself',
    'add, at 3000, drag 0 300, add, drag 10 0, copy, at 0, drag 50 0',
    'x y',
    '0: 100 100 | 3000: 110 400',
    '0: 170 120 | 3000: 130 420',
  ],
  [
    'a whole turn is corrected to a quarter',
    'add, at 3000, rotation 360, add, rotation 90',
    'rotation',
    '0: 0 | 3000: 90',
  ],
  [
    'so is one that was turned by its handle, after the film',
    'add, at 2983, turn 122, turn 122, turn 120, add, film, rotation 90',
    'rotation',
    '0: 0 | 2983: 90',
  ],
  [
    'and another goes on from number to number',
    'add, at 2000, turn 130, turn 130, turn 130, add, at 3000, rotation 60, add',
    'rotation',
    '0: 0 | 2000: 390 | 3000: 420',
  ],
  [
    'a swing to the left begins a little further to the right',
    'add, at 3000, turn -28, add, at 0, rotation 10',
    'rotation',
    '0: 10 | 3000: -28',
  ],
  [
    'a start that was tilted to the left by its handle is set upright, and its end a little further',
    'add, at 3000, add, at 0, turn -12, at 3000, rotation 5, at 0, rotation 0',
    'rotation',
    '0: 0 | 3000: 5',
  ],
  [
    'a slider goes to its end and back',
    'rotation 270, add, at 3000, rotation 280, rotation 360, rotation 286, add',
    'rotation',
    '0: 270 | 3000: 286',
  ],
  [
    'a propeller that is turned by its handle goes once round',
    'add, at 1000, turn 120, add, at 2000, turn 120, add, at 3000, turn 60, turn 60, add',
    'rotation',
    '0: 0 | 1000: 120 | 2000: 240 | 3000: 360',
  ],
  ['whose second keyframe was forgotten stands still', 'add, at 3000, drag 0 -90, at 0', 'y', '0: 10'],
  ['until that is undone', 'add, at 3000, drag 0 -90, at 0, undo', 'y', '0: 100'],
  [
    'a film that is made shorter keeps what was changed at its end',
    'add, at 3000, drag 0 -90, length 2000',
    'y',
    '0: 10',
  ],
  [
    'a windmill fades to red right after its last keyframe',
    'add, at 3000, rotation 360, add, fill #ff0000',
    'rotation fill',
    '0: 0 #00ff00 | 3000: 360 #ff0000',
  ],
  [
    'what is recoloured at its first keyframe fades, when that was clicked',
    'add, at 3000, add, click 0, fill #ff0000',
    'fill',
    '0: #ff0000 | 3000: #00ff00',
  ],
])('%s', async (_name, steps, properties, ...expected) => {
  // Each step is a word with its values, parted by a comma and a space. In "drag 0 -90" the shape
  // goes up by 90, so a corner at y 100 is then at 10. One expected string belongs to each shape,
  // in the order in which the shapes were made, and lists its keyframes with the named properties.
  const seen = await page.evaluate(async ([wanted, names]) => {
    const editor = window.newEditor();
    const { timeline, store } = editor;
    const selected = () => store.getState().selectedId!;
    // The words that do something other than set a property. Methods of the editor and the
    // timeline are taken off their objects here, so they have to work without a receiver.
    const acts: Record<string, (...values: number[]) => unknown> = {
      new: () => editor.addShape('rect', { x: 100, y: 100, width: 100, height: 100, fill: '#00ff00' }),
      slanted: () => editor.addShape('image', { url: 'picture.png', skewY: 20 }),
      add: timeline.addKeyframe,
      at: timeline.setCurrentTime,
      click: (index) => timeline.selectKeyframe(selected(), index),
      // Layers are counted from 0 in the order of the stored objects.
      layer: (at) => editor.selectObject([...store.getState().objects.keys()][at]),
      drag: (right, down) => editor.scene.stage!.editor.move(right, down),
      // Turns by an amount, as a handle does, while the word rotation sets an angle. Three turns
      // of 130 add up to 390, and a typed 60 after that is kept as 420, the nearest angle that
      // looks the same.
      turn: (degrees) => editor.scene.stage!.editor.rotateOf('center', degrees),
      copy: () => editor.duplicateObject(selected(), true),
      undo: editor.undo,
      redo: editor.redo,
      step: editor.holdStep,
      play: timeline.playAnimation,
      stop: timeline.stopAnimation,
      length: timeline.setDuration,
      save: () => editor.saveAsMaterial('', ''),
      open: async () => editor.loadMaterial((await editor.saveAsMaterial('', ''))!),
      // Opens the same objects and keyframes as another work with its own id, so changes that wait
      // in the first one must not reach it.
      load: () => editor.loadMaterial({ id: 'other', ...editor.serialize() } as never),
      // Moves the time of the last step back by the whole duration, so that the film is over after
      // a few frames instead of seconds. Then it waits, frame by frame, until the timeline itself
      // says that it has stopped.
      film: async () => {
        timeline.playAnimation();
        timeline['lastStep'] -= timeline.state.duration;
        while (timeline.state.isPlaying) await new Promise(requestAnimationFrame);
      },
    };
    // The first square is there before the steps begin, which is why no row has to make it.
    acts.new();
    for (const step of wanted.split(', ')) {
      const [act, ...values] = step.split(' ');
      // Each act is awaited, since saving and the film take time and the next step builds on their
      // result. A word that is no act is the name of a property, such as x or fill.
      if (act in acts) await acts[act](...values.map(Number));
      else editor.updateSelectedProperty(act, act === 'fill' ? values[0] : Number(values[0]));
    }
    // One decimal is enough to compare, and hides small errors of calculation. Colours pass
    // through unchanged.
    const shown = (value: unknown) => (typeof value === 'number' ? Math.round(10 * value) / 10 : value);
    // Includes changes that still wait at their keyframe, so a row may end with a change that was
    // not followed by anything.
    const kept = () =>
      [...timeline.withChanges().values()].map((list) =>
        list
          .map((own) => `${own.time}: ${names.split(' ').map((name) => shown(own.properties[name])).join(' ')}`)
          .join(' | ')
      );
    const first = kept();
    let undone = 0;
    // Goes back to the very beginning and counts the steps, then does exactly as many again. The
    // state is asked anew each time, as every undo can change it. The keyframes must then read as
    // they did before.
    for (; store.getState().canUndo; undone++) editor.undo();
    for (; undone; undone--) editor.redo();
    return [first, kept()];
  }, [steps, properties] as const);
  expect(seen).toEqual([expected, expected]);
});

test('20 steps can be undone, also when somebody looked at another moment between undo and redo', async () => {
  const undone = await page.evaluate(() => {
    const editor = window.newEditor();
    const { timeline, store } = editor;
    editor.addShape('rect');
    for (const time of [0, 1000, 2000]) {
      if (time < 2000) timeline.addKeyframe();
      timeline.setCurrentTime(time);
    }
    const change = (x: number) => {
      // Ends the step that is open, or the quick changes below would run together into a single
      // one.
      editor.holdStep();
      editor.updateSelectedProperty('x', x);
    };
    // 25 changes are already more than the history keeps. Undo, a look at 500 and redo follow, and
    // then five more changes, which must neither lengthen the history nor empty it.
    for (let x = 0; x < 25; x++) change(x);
    editor.undo();
    timeline.setCurrentTime(500);
    editor.redo();
    for (let x = 30; x < 35; x++) change(x);
    // Counted by undoing until nothing is left, which finds the steps that can really be taken
    // back.
    let steps = 0;
    for (; store.getState().canUndo; steps++) editor.undo();
    return steps;
  });
  expect(undone).toBe(20);
});

test('changes that follow one another quickly are one step, which undo ends', async () => {
  expect(
    await page.evaluate(() => {
      const editor = window.newEditor();
      const { element } = editor.addShape('rect')!;
      // The angles are set one after the other in the same task, with nothing between them, so
      // they count as one step.
      const turnTo = (...angles: number[]) =>
        angles.forEach((angle) => editor.updateSelectedProperty('rotation', angle));
      // Reads the shape from the store each time, so it also holds when undo has put another
      // element in place of the first.
      const rotation = () => Math.round([...editor.store.getState().objects.values()][0].element.rotation!);
      turnTo(10, 20, 30);
      const seen = [Math.round(element.rotation!)];
      editor.undo();
      seen.push(rotation());
      // Must begin a step of its own and not join the one just undone: the next undo then leads to
      // 0. It also does away with what could have been redone, which is why that is read before
      // the undo.
      turnTo(40);
      const { canRedo } = editor.store.getState();
      editor.undo();
      return [...seen, rotation(), canRedo];
    }),
  ).toEqual([30, 0, 0, false]);
});

test('whatever a stored material holds, what can be drawn is drawn and the rest harms nobody', async () => {
  const seen = await page.evaluate(async () => {
    const editor = window.newEditor();
    const shape = (id: unknown, type: string, data: unknown) => ({ id, type, name: null, data });
    // A shape needs an object with a text as id, a type that is known and data. An id that comes
    // twice goes to the first, so the star is dropped. Among the rest are sizes that overflow, a
    // negative radius, fills without proper stops, points that are no numbers, far too many sides,
    // and names such as remove and parent, which must not replace members of the element.
    const objects = [
      null,
      7,
      shape('obj_1', 'rect', null),
      shape('obj_2', 'hologram', {}),
      shape(3, 'rect', {}),
      shape('obj_3', 'rect', { width: 9, height: 9, fill: '#0000ff', cornerRadius: [] }),
      shape('obj_4', 'rect', {
        x: 'left',
        y: null,
        width: 1e999,
        height: 60,
        fill: '#00ff00',
        filter: 'blur(4px)',
        around: 'middle',
        origin: 'centre',
        cornerRadius: -5,
        remove: 'me',
        parent: {},
        __proto__: null,
      }),
      shape('obj_4', 'star', {}),
      shape('obj_5', 'path', { path: 'M', fill: { type: 'linear', stops: [{ color: '#ff0000' }] } }),
      shape('obj_6', 'line', { points: [0, 'x'], stroke: ['#ff0000', null], shadow: [null] }),
      shape('obj_7', 'polygon', { sides: 1e12, width: 50, height: 50, fill: { type: 'linear', from: 'middle' } }),
      shape('obj_8', 'image', { url: 'gone.png' }),
    ];
    // Entries that are no object or have no number as time are dropped, and the others are put in
    // order: 100 before 900. Their properties are kept as they came, also the ones that cannot be
    // used. A list that is no list goes altogether.
    const keyframes = {
      obj_4: [
        { time: 900, properties: { x: 9, rotation: 'up' } },
        null,
        { time: 'soon' },
        { time: 100, properties: { x: 1, parent: 'me', __: 0 } },
      ],
      obj_5: 'none',
      obj_40: [{ time: 0, properties: {} }],
    };
    const material = {
      id: 'm',
      name: '',
      userId: '',
      createTime: 0,
      updateTime: 0,
      objects,
      timeline: { duration: 0, keyframes },
    };
    editor.loadMaterial(material as never);
    // Each broken work is opened and then undone, so opening is a step that leads back. What is
    // read afterwards must be the first material again.
    for (const broken of [{}, { objects: 3, timeline: null }]) {
      editor.loadMaterial(broken as never);
      editor.undo();
    }
    const { timeline, objects: kept } = editor.serialize();
    editor.selectObject('obj_4');
    // The shape has a rotation of 'up' in one keyframe. A proper angle must still be taken, and
    // not turn into NaN.
    editor.updateSelectedProperty('rotation', 360);
    const { rotation } = editor.getSelectedProperties()!;
    // The keyframes name obj_40, though there is no such shape. New ids begin above it, or a later
    // shape could come into keyframes that were not made for it.
    const next = editor.addShape('rect')!.id;
    // Leaves time to draw, so that an error during drawing shows and there is a colour to read
    // below.
    await new Promise((resolve) => setTimeout(resolve, 50));
    return { kept: kept.map(({ id }) => id), timeline, next, rotation, colour: window.colourAt(30, 50) };
  });
  expect(seen).toEqual({
    kept: ['obj_3', 'obj_4', 'obj_5', 'obj_6', 'obj_7', 'obj_8'],
    next: 'obj_41',
    rotation: 360,
    colour: [0, 255, 0, 255],
    timeline: {
      duration: 3000,
      keyframes: {
        obj_4: [
          { time: 100, properties: { x: 1, parent: 'me', __: 0 } },
          { time: 900, properties: { x: 9, rotation: 'up' } },
        ],
        obj_40: [{ time: 0, properties: {} }],
      },
    },
  });
});

test('a shape without a colour paints none, and a faint one with a shadow that cannot be drawn is there', async () => {
  await page.evaluate(() => {
    const editor = window.newEditor();
    const picture = document.createElement('canvas');
    // A canvas is 300 by 150 unless it is told otherwise, so this fills it with opaque black.
    picture.getContext('2d')!.fillRect(0, 0, 300, 150);
    // One look per shape, 100 apart. An empty fill and 'none' both paint nothing. The blur of
    // '40px' is no number: the shadow cannot be drawn, but its shape has to be. The picture comes
    // with an empty fill, which must not wipe it out.
    const looks = [
      { fill: '#00ff00' },
      { fill: 'none' },
      { fill: '#ffffff', opacity: 0.5, shadow: { x: 0, y: 0, blur: '40px', color: '#ff0000' } },
      { fill: '#00ff00', stroke: '#ff0000', strokeWidth: 10 },
      { url: picture.toDataURL(), fill: '' },
      { fill: '' },
    ];
    const objects = looks.map((look, at) => ({
      id: `obj_${at}`,
      type: 'url' in look ? 'image' : 'rect',
      name: '',
      data: { x: 100 * at, width: 50, height: 50, ...look },
    }));
    // A keyframe counts over the shape's own data, also when it says no colour: obj_3 loses its
    // green and its red outline, while obj_5 gets a blue that it did not have.
    const keyframes = {
      obj_3: [{ time: 0, properties: { fill: '', stroke: '' } }],
      obj_5: [{ time: 0, properties: { fill: '#0000ff' } }],
    };
    editor.loadMaterial({ id: 'm', objects, timeline: { duration: 1000, keyframes } } as never);
  });
  // Each point lies in the middle of a shape, except 302, which lies on the left edge of obj_3,
  // where its outline would be.
  const colours = () => page.evaluate(() => [25, 125, 225, 325, 302, 425, 525].map((x) => window.colourAt(x, 25)));
  const [none, black, blue] = [[0, 0, 0, 0], [0, 0, 0, 255], [0, 0, 255, 255]];
  // Polled, since the picture has to load first. White at half opacity has an alpha of 128, which
  // is 0.5 of 255 rounded up.
  await expect.poll(colours).toEqual([[0, 255, 0, 255], none, [255, 255, 255, 128], none, none, black, blue]);
});

test('an outline whose arcs are written as in icons is as large as the browser draws it, also after a save', async () => {
  const sizes = await page.evaluate(async () => {
    // The two flags of an arc may be written without anything between them and the next number:
    // 0180 is 0, 1 and 80. Likewise 9.5.5 is 9.5 and .5. Whoever splits only at spaces and commas
    // gets other numbers and so another size.
    const path = 'M20 80a40 40 0 0180 0a40 40 0 11-80 0M0 0a9.5.5 30 01.5.5.5.5 0 00-1 0z';
    document.body.insertAdjacentHTML('beforeend', `<svg><path d="${path}" /></svg>`);
    const editor = window.newEditor();
    editor.addShape('path', { path });
    const drawn = () => editor.scene.shape('obj_1')!.element.boxBounds;
    // The browser's own box of the same outline is the measure. The second box comes from the
    // editor, and a third is taken after saving and opening, when the path may have been written
    // anew.
    const boxes = [document.querySelector('path')!.getBBox(), drawn()];
    editor.loadMaterial((await editor.saveAsMaterial('', ''))!);
    return [...boxes, drawn()].map(({ x, y, width, height }) => [x, y, width, height].map((part) => part.toFixed(1)));
  });
  expect(sizes).toEqual(sizes.map(() => sizes[0]));
});

test.each(['path', 'line', 'polygon'])('an imported %s stays as large as its handle made it', async (kind) => {
  const sizes = await page.evaluate(async (type) => {
    const editor = window.newEditor();
    // Neither a size nor points are given, only an outline of 80 by 80, also for the line and the
    // polygon. Scaled by 2, each must be 160 by 160 after it was saved and opened.
    const data = { path: 'M0 0L80 0L40 80Z', fill: '#ff0000' };
    const objects = [{ id: 'obj_1', type, name: '', data }];
    editor.loadMaterial({ id: 'm', objects, timeline: { duration: 1000, keyframes: {} } } as never);
    editor.selectObject('obj_1');
    editor.scene.stage!.editor.scaleOf('center', 2);
    editor.loadMaterial((await editor.saveAsMaterial('', ''))!);
    const { width, height } = editor.scene.shape('obj_1')!.element.getBounds('box', 'local');
    return [width, height];
  }, kind);
  expect(sizes).toEqual([160, 160]);
});

test('a shape that is selected after a line has its own frame again', async () => {
  // An editor cannot be handed out of the page as a plain value. The handle keeps this one, so
  // that screenshots can be taken between the calls.
  const editor = await page.evaluateHandle(() => window.newEditor());
  await editor.evaluate((on) => {
    on.addShape('ellipse');
    // The first callback runs before its frame is painted, so only the second one can tell that
    // the ellipse is on the screen.
    return new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
  });
  const before = await page.screenshot();
  await editor.evaluate((on) => {
    // Adding the line selects it and changes the frame around the selection. After it is gone,
    // nothing of that may remain on the ellipse.
    on.deleteObject(on.addShape('line')!.id);
    on.selectObject('obj_1');
  });
  // The pictures are compared byte by byte, and taken again until they agree, as the selection may
  // need a frame to be drawn.
  await expect.poll(async () => (await page.screenshot()).equals(before)).toBe(true);
});

test('a keyboard on the canvas shows what lies under its keys, as faint as it is', async () => {
  const seen = await page.evaluate(async () => {
    const editor = window.newEditor();
    // Covers the canvas only up to x 125, so that one of the first three keys lies on it and the
    // two others beside it.
    editor.addShape('rect', { x: 0, y: 0, width: 125, height: 500, cornerRadius: 0, fill: '#ff8000', opacity: 0.2 });
    const model = await editor.keyboards.createKeyboardDevice('k', { productId: 1 });
    // Registered by hand before the lights are updated, since the update has to find the device.
    editor.keyboards.registry.set('k', model);
    await editor.keyboards.updateKeyboardLights();
    // The keyboard is no shape of the work. Selecting it on the stage must leave the editor's own
    // selection at the rectangle.
    editor.scene.stage!.editor.select(model.container);
    const { selectedId } = editor.store.getState();
    const fills = [...model.keys.values()].slice(0, 3).map((key) => key.fill);
    editor.keyboards.removeKeyboardDevice('k');
    return { size: [model.keys.size, model.maxIndex], fills, selectedId, left: editor.keyboards.registry.size };
  });
  // 65 keys with three colour parts each make 195. The orange is dimmed by its opacity of 0.2 over
  // black: 255 gives 51 and 128 gives 26.
  expect(seen).toEqual({
    size: [65, 195],
    fills: ['rgb(51, 26, 0)', 'rgb(0, 0, 0)', 'rgb(0, 0, 0)'],
    selectedId: 'obj_1',
    left: 0,
  });
});
