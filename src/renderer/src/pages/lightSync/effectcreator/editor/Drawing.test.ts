/*
 * Follows one canvas, opened from the material Wave, through two saves and checks where it ends up
 * when their answers come in order, swapped or only in part.
 */
import { expect, test } from 'vitest';
import { Drawing } from './Drawing';

/** Saves are named by what they make of the canvas, in the order in which they are asked for and answered. */
test.each([
  { asked: ['Wave', 'Copy'], answered: ['Wave', 'Copy'], title: 'Copy', isSaved: true },
  { asked: ['Wave', 'Copy'], answered: ['Copy', 'Wave'], title: 'Copy', isSaved: true },
  { asked: ['Copy', 'Wave'], answered: ['Copy', 'Wave'], title: 'Copy', isSaved: false },
  { asked: ['Copy', 'Wave'], answered: ['Wave', 'Copy'], title: 'Copy', isSaved: false },
  { asked: ['Copy', 'Other'], answered: ['Copy', 'Other'], title: 'Other', isSaved: true },
  { asked: ['Copy', 'Other'], answered: ['Other', 'Copy'], title: 'Other', isSaved: true },
  { asked: ['Wave', 'Copy'], answered: ['Wave'], title: 'Wave', isSaved: false },
  { asked: ['Wave', 'Copy'], answered: ['Copy'], title: 'Copy', isSaved: true },
])('$asked, answered $answered: it is $title', ({ asked, answered, title, isSaved }) => {
  const drawing = new Drawing();
  drawing.open('Wave', true);
  // Each save follows a change of its own: opening took version 1, so these two carry 2 and 3.
  const saves = asked.map((id) => {
    drawing.change();
    return { id, isSavedIn: drawing.saving() };
  });
  // For Copy then Wave, answered swapped, Wave brings version 3, then Copy takes the canvas with
  // version 2: it ends as Copy, unsaved.
  for (const id of answered) saves.find((save) => save.id === id)!.isSavedIn(id);
  expect([drawing.materialId(), drawing.isSaved()]).toEqual([title, isSaved]);
});
