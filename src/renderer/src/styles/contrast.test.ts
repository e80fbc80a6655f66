import { readFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';

const namesIn = (text: string) => [...text.matchAll(/^\s*(--[\w-]+):/gm)].map(([, name]) => name!);
const read = (file: string) => readFileSync(path.join(import.meta.dirname, file), 'utf8');

test('a contrast theme of the system gives every colour of the program', () => {
  const [, byDay] = /\n\.light \{(.*?)\n\}/s.exec(read('tokens.css'))!;
  const given = new Set(namesIn(read('contrast.css')));
  // Shadows under things, strengths of the light, and red under white text stay as they are.
  const kept = /^--(pressed|destructive-solid|cap-shadow|elev-case|light-.+)$/;
  expect(namesIn(byDay!).filter((name) => !given.has(name) && !kept.test(name))).toEqual([]);
});
