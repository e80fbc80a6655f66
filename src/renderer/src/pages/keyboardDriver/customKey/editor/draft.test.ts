/*
 * Pins down which addresses and names `checkDraft` accepts, and when `withApp` may replace a
 * draft's name and picture.
 */
import { describe, expect, it, test } from 'vitest';
import { checkDraft, draftOf, withApp } from './draft';

/**
 * The spaces are there to be trimmed: the last test expects 'Docs'.
 */
const named = { ...draftOf(), name: ' Docs ' };
/**
 * The two paths differ, so the last test shows that the target is `targetPath`.
 */
const app = { name: 'Notes', targetPath: '/bin/notes', shortcutPath: '/menu/notes', icon: 'data:icon' };

describe('an address', () => {
  it.each([
    'example.com',
    'example.com/a b?c=1',
    '127.0.0.1',
    'my_host.a-b.org/',
    'HTTPS://x',
    'http://localhost:8080',
    'https://例子.中国',
    'example.com?q=1',
    'example.com#top',
  ])('%s is taken as it is typed', (url) => {
    // The outer spaces go, but no scheme is added: ' example.com ' is stored as 'example.com'.
    const { input, targetInvalid } = checkDraft({ ...named, url: ` ${url} ` });
    expect([input.target, targetInvalid]).toEqual([url, false]);
  });

  it.each([
    '',
    'https://',
    'https:// example.com',
    'localhost',
    'localhost:3000',
    'example.com:8443',
    'user@example.com',
    'file:///etc/passwd',
    'javascript:alert(1)',
    'a..b',
    '例子.中国',
  ])('"%s" is refused', (url) => expect(checkDraft({ ...named, url }).targetInvalid).toBe(true));
});

// Spaces alone are trimmed to nothing; 32 characters are the most that fit.
it.each([['   ', true], ['x'.repeat(32), false], ['x'.repeat(33), true]])(
  'the name "%s": invalid %s',
  (name, invalid) => expect(checkDraft({ ...named, name }).nameInvalid).toBe(invalid),
);

test('a program brings its name and its picture only where the user has chosen no others', () => {
  expect(withApp({ ...draftOf(), type: 'app' }, app)).toMatchObject({
    name: 'Notes',
    coverImage: 'data:icon',
    coverMode: 'icon',
  });
  // 'Notes' and its icon came from the first program, so both give way to the second, and the
  // picture is cleared because that one has none.
  const other = { name: 'Chat', targetPath: '/bin/chat', shortcutPath: '/menu/chat', icon: null };
  const replaced = withApp(withApp({ ...draftOf(), type: 'app' }, app), other);
  expect(replaced).toMatchObject({ name: 'Chat', coverImage: undefined, app: other });
  // A stored key has no program name, so 'notes' is derived from the path. It equals 'Notes' but
  // for case, which therefore counts as the program's name and is replaced; 'My notes' is kept.
  const stored = {
    key: '',
    slot: 0,
    name: 'Notes',
    type: 'app',
    target: 'C:\\Notes\\notes.exe',
    updatedAt: 0,
  } as const;
  expect(withApp(draftOf(stored), other).name).toBe('Chat');
  expect(withApp(draftOf({ ...stored, name: 'My notes' }), other).name).toBe('My notes');
  // The mode 'cover' marks the picture as the user's own, so the program's icon doesn't replace
  // it.
  const kept = withApp({ ...named, type: 'app', coverImage: 'data:mine', coverMode: 'cover' }, app);
  expect(checkDraft(kept)).toEqual({
    input: { name: 'Docs', type: 'app', target: '/bin/notes', coverImage: 'data:mine', coverMode: 'cover' },
    nameInvalid: false,
    targetInvalid: false,
  });
});
