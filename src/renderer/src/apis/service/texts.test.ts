/*
 * Checks that a timeline is read from an object or a JSON text, wrapped or bare, and that
 * unreadable input gives an empty timeline or no shapes.
 */
import { expect, test } from 'vitest';
import { emptyTimeline, parseApiObjects, parseApiTimeline } from './texts';

const timeline = { duration: 5000, keyframes: { obj_1: [] } };

const texts: [raw: unknown, read: unknown][] = [
  [{ timeline }, timeline],
  [timeline, timeline],
  [JSON.stringify({ timeline }), timeline],
  [` ${JSON.stringify(timeline)} `, timeline],
];

test.each(texts)('the timeline %j', (raw, read) => expect(parseApiTimeline(raw)).toEqual(read));

test.each([undefined, null, 7, '', '[]', 'null', '{', '{"timeline":null}', '{"duration":"5","keyframes":{}}'])(
  'the timeline %j is an empty one',
  (raw) => expect(parseApiTimeline(raw)).toEqual(emptyTimeline()),
);

// Only the outer list is checked, not its items: `[{}]` counts as one shape.
test.each([['[{"id":"obj_1"}]', 1], [[{}], 1], [undefined, 0], ['', 0], ['{}', 0], ['{', 0], [7, 0]])(
  'the shapes %j',
  (raw, count) => expect(parseApiObjects(raw)).toHaveLength(count),
);
