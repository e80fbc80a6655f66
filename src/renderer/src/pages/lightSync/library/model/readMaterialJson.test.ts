/*
 * Feeds `readMaterialJson` broken and whole texts, and checks either the null with its single
 * toast or the material that comes back.
 */
import { beforeEach, expect, test, vi } from 'vitest';

const error = vi.fn();
vi.mock('@/locales/appToast', () => ({ appToast: { error } }));
vi.mock('./acts', () => ({ reasonOf: ({ message }: Error) => message }));
/**
 * Imported only here: the toast mock reads `error`, which a static import would reach before it is
 * set.
 */
const { readMaterialJson } = await import('./readMaterialJson');
beforeEach(() => error.mockClear());

const whole = { name: 'Aurora', objects: [], timeline: {} };

// Each row passes the checks before the one it fails; 'null' parses well, but holds no name.
test.each([
  [' ', 'toast.enterJsonContent'],
  ['{name}', 'toast.importJsonFormatError'],
  ['null', 'toast.importMissingName'],
  [JSON.stringify({ ...whole, name: 1 }), 'toast.importMissingName'],
  [JSON.stringify({ ...whole, objects: {} }), 'toast.importMissingObjects'],
  [JSON.stringify({ ...whole, timeline: [] }), 'toast.importMissingTimeline'],
])('%s is no material', (text, reason) => {
  expect(readMaterialJson(text, 'New')).toBeNull();
  expect(error.mock.calls.map(([key]) => key)).toEqual([reason]);
});

test("the user's name comes before that of the file", () => {
  expect([' ', ' New '].map((name) => readMaterialJson(JSON.stringify(whole), name))).toEqual([whole, {
    ...whole,
    name: 'New',
  }]);
});
