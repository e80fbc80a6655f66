import { expect } from 'vitest';
import type { Locator, Page } from 'playwright-core';
import { elapse, type TestApp } from './harness';

export const REMAP_PAGE = '/keyboard-driver/pressKey';

/** Where the triplet of a key lies in the tables: found by what it does from the factory. */
export async function placeOf(app: Pick<TestApp, 'keyboard'>, usage: number): Promise<number> {
  const factory = await app.keyboard().area('16');
  for (let at = 0; at < factory.length; at += 3) {
    if (factory[at] === 0x10 && factory[at + 1] === 0 && factory[at + 2] === usage) return at;
  }
  throw new Error(`No key has the usage ${usage}`);
}

/** The key remap page as somebody sees it who sits before it. */
export class RemapPage {
  readonly board: Locator;
  readonly palettes: Locator;

  constructor(readonly page: Page) {
    this.board = page.getByRole('group', { name: 'Keyboard layout preview' });
    this.palettes = page.getByRole('region', { name: 'Key parameters' });
  }

  cap = (name: string) => this.board.getByRole('button', { name, exact: true });
  selected = () => this.board.locator('[aria-pressed=true]');
  tile = (name: string) => this.palettes.getByRole('button', { name, exact: true });
  /** A key of the key picker. */
  key = (code: string) => this.palettes.locator(`[data-key=${code}]`);
  layer = (group: string) => this.page.getByRole('group', { name: group }).getByRole('button').first();
  tab = (name: string) => this.page.getByRole('tab', { name }).click();

  /** Words on caps that don't fit into a line with their sign, and texts that are cut off there. */
  illegible = () => this.board.locator('.legend, .caption').evaluateAll((texts) =>
    texts.filter((text) => {
      const range = document.createRange();
      const lines = [...text.childNodes].flatMap((node) =>
        [...(node.nodeType === Node.TEXT_NODE ? node.textContent! : '').matchAll(/\w+( [-+])?/g)].map(
          ({ index, 0: word }) => {
            range.setStart(node, index);
            range.setEnd(node, index + word.length);
            return new Set([...range.getClientRects()].map(({ top }) => top)).size;
          },
        )
      );
      return text.scrollHeight > text.clientHeight + 1 || lines.some((count) => count > 1);
    }).map((text) => text.textContent)
  );

  /** Presses on the source, moves and releases: over a place, or after so many pixels. A key can be pressed before that. */
  async drag(source: Locator, to: Locator | number, key?: string): Promise<void> {
    const from = await middle(source);
    const end = typeof to === 'number' ? { x: from.x + to, y: from.y } : await middle(to);
    await this.page.mouse.move(from.x, from.y);
    await this.page.mouse.down();
    await this.page.mouse.move(end.x, end.y, { steps: 12 });
    if (key) await this.page.keyboard.press(key);
    await this.page.mouse.up();
    await elapse(this.page, 60); // the drag library drops clicks right after a drag
  }

  told = (text: string) => this.page.getByText(text, { exact: true }).first().waitFor();
}

async function middle(element: Locator) {
  const box = (await element.boundingBox())!;
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}

/** Waits until the keyboard holds these bytes there. */
export const holds = (app: TestApp, area: string, at: number, triplet: number[]) =>
  expect.poll(async () => (await app.keyboard().area(area)).slice(at, at + 3)).toEqual(triplet);
