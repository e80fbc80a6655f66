/*
 * Checks that whatever is thrown, even `null` or a cyclic object, becomes a name and a readable
 * message.
 */
import { expect, test } from 'vitest';
import { extractRouteError } from './extractRouteError';

/**
 * Has the fields by which `isRouteErrorResponse` recognises a response; without them it would be
 * treated as a plain object.
 */
const response = (statusText: string, data: unknown) => ({ status: 404, statusText, data, internal: true });
const loop: Record<string, unknown> = {};
// `JSON.stringify` throws on a cycle, which leads `textOf` into its fallback, `[object Object]`.
loop.self = loop;

test.each([
  ['a response with a status text', response('Not Found', 'ignored'), { name: '404', message: 'Not Found' }],
  ['a response without one', response('', 'No page here'), { name: '404', message: 'No page here' }],
  ['a response with an object as data', response('', { code: 7 }), { name: '404', message: '{"code":7}' }],
  ['a text', 'out of paper', { name: 'Error', message: 'out of paper' }],
  ['null', null, { name: 'Error', message: 'null' }],
  ['nothing', undefined, { name: 'Error', message: 'undefined' }],
  ['an object that holds itself', loop, { name: 'Error', message: '[object Object]' }],
])('%s becomes a readable error', (_what, thrown, summary) => {
  expect(extractRouteError(thrown)).toEqual(summary);
});

// Only real errors carry a stack; the cases above expect none.
test('an error keeps its name, message and stack', () => {
  const error = new RangeError('too far');
  expect(extractRouteError(error)).toEqual({ name: 'RangeError', message: 'too far', stack: error.stack });
});
