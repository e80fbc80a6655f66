/*
 * Reads the style sheets outside the styles folder and checks by their selectors that no
 * component's styles can reach another's. A small parser yields each selector with its nesting; a
 * first pass over the outermost ones records which sheet owns which root class, and a second
 * checks all selectors against those roots. Faults are gathered in one list, so a single run shows
 * them all.
 */
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';

const source = path.resolve(import.meta.dirname, '..');
const sheets = readdirSync(source, { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.css') && !file.startsWith('styles'));

/** Every selector of a sheet as it is written, and the names of its keyframes. */
function* selectorsOf(file: string) {
  const around: string[] = [];
  const text = readFileSync(path.join(source, file), 'utf8').replace(/\/\*.*?\*\//gs, '');
  for (const [, before, mark] of text.matchAll(/([^{};]*)([{};])/g)) {
    const head = before!.trim();
    const isInKeyframes = around.at(-1)?.startsWith('@keyframes');
    // The steps inside keyframes, such as "from" or "50%", are no selectors and are passed over.
    if (mark === '{' && !isInKeyframes && (head.startsWith('@keyframes') || !head.startsWith('@'))) {
      const isRoot = around.every((outer) => outer.startsWith('@'));
      // Splits at commas outside parentheses only: ".a:is(.b, .c), .d" gives ".a:is(.b, .c)" and
      // ".d".
      yield* head.split(/,(?![^(]*\))/).map((selector) => ({ file, isRoot, selector: selector.trim() }));
    }
    if (mark === '{') around.push(head);
    if (mark === '}') around.pop();
  }
}

const longName = /\.(?!is-|has-)[a-z]+(-[a-z\d]+)+/g;
/**
 * Finds a one-word class that is nested without a combinator or follows a space: ".icon" and "&
 * .icon" match, "& > .icon" does not.
 */
const shortNameAnywhere = /(^|[^>+~,\s]\s+)\.(?!lucide\b|is-|has-)[a-z]+(?![\w-])/;

test('a style reaches only the component that it stands beside', () => {
  const all = sheets.flatMap((file) => [...selectorsOf(file)]);
  const owners = new Map<string, string>();
  const faults: string[] = [];
  for (const { file, selector } of all.filter(({ isRoot }) => isRoot)) {
    const root = /^(@keyframes .+|\.[a-z]+(-[a-z\d]+)+)/.exec(selector)?.[0];
    if (!root) faults.push(`${file}: "${selector}" must begin with a root class: two words or more`);
    else if ((owners.get(root) ?? file) !== file) faults.push(`${file}: ${root} belongs to ${owners.get(root)}`);
    else owners.set(root, file);
  }
  // Complete only after the first pass, since a selector may use a root from a sheet that comes
  // later.
  const roots = [...owners.keys()];
  for (const { file, isRoot, selector } of all) {
    // The added hyphens make whole words count: with the root ".key-panel", ".key-panel-title"
    // passes and ".key-panels" does not.
    const unknown = selector.match(longName)?.find((name) => !roots.some((root) => `${name}-`.startsWith(`${root}-`)));
    if (unknown) faults.push(`${file}: ${unknown} is no root class, so its name must be one word`);
    if (!isRoot && shortNameAnywhere.test(selector)) faults.push(`${file}: "${selector}" needs ">" before it`);
    if (/(:root|html|body):has/.test(selector))
      faults.push(`${file}: "${selector}" styles the page anew with each change`);
  }
  expect(faults).toEqual([]);
});
