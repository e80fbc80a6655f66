import { expect } from 'vitest';
import type { Locator, Page } from 'playwright-core';
import type { TestApp } from './harness';

export const ADVANCED_KEYS_PAGE = '/keyboard-driver/advancedKey';

export type ModeName = 'tgl' | 'mt' | 'end' | 'dks' | 'socd' | 'rs';

const modeTitles: Record<ModeName, string> = {
  tgl: 'Toggle (TGL)',
  mt: 'Mod-Tap (MT)',
  end: 'Release Trigger (END)',
  dks: 'Dynamic Keystroke (DKS)',
  socd: 'Instant Release (SOCD)',
  rs: 'Rapid Snap (RS)',
};

/** The page of advanced keys as somebody sees it who sits before it. */
export class AdvancedKeysPage {
  readonly page: Page;
  readonly board: Locator;
  readonly bench: Locator;
  /** The stored keys. */
  readonly items: Locator;
  /** The rows of a dynamic keystroke. */
  readonly strips: Locator;

  constructor(readonly app: TestApp) {
    this.page = app.page;
    this.board = this.page.getByRole('group', { name: 'Keyboard layout preview' });
    this.bench = this.page.getByRole('region', { name: 'Advanced key parameters' });
    this.items = this.bench.getByRole('listitem');
    this.strips = this.bench.locator('.strip');
  }

  cap = (code: string) => this.board.getByRole('button', { name: code, exact: true });
  button = (name: string) => this.page.getByRole('button', { name, exact: true });
  /** The keys that the board marks. */
  marked = () => this.board.locator('[aria-pressed=true]').evaluateAll((caps) => caps.map((cap) => cap.ariaLabel));
  mode = (mode: ModeName) => this.bench.getByRole('radio', { name: modeTitles[mode] });
  told = (text: string) => this.page.getByText(text, { exact: true }).first().waitFor();

  /** Opens an editor and fills it: keys of the board, then keys of the picker. */
  async fill(mode: ModeName, board: readonly string[], picks: readonly string[] = []) {
    await this.mode(mode).click();
    for (const code of board) await this.cap(code).click();
    for (const code of picks) await this.pick(code);
  }

  /** A key of the picker. */
  pick = (code: string) => this.bench.locator(`[data-key=${code}]`).click();

  /** Saves, and waits until the list is there again. */
  async confirm() {
    await this.button('Confirm').click();
    await this.mode('rs').waitFor();
  }

  edit = (at: number) => this.items.nth(at).getByRole('button').first().click();

  async delete(at: number) {
    await this.items.nth(at).getByRole('button').last().click();
    await this.page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
    await this.page.getByRole('alertdialog').waitFor({ state: 'detached' });
  }

  /** The cross of a slot, by a part of the slot's name. */
  clear = (slot: string) => this.bench.getByRole('group', { name: slot }).getByRole('button', { name: 'Clear key' });

  async addTime(milliseconds: number) {
    const thumb = this.bench.getByRole('slider');
    await this.page.keyboard.press('Tab');
    for (let at = 0; at < milliseconds; at += 10) await thumb.press('PageUp');
  }

  /** Draws the end of a row's bar to a moment, or to a place between two. */
  async drawTo(row: number, bar: number, moment: number) {
    const strip = (await this.strips.nth(row).boundingBox())!;
    const end = (await this.strips.nth(row).locator('.bar > i').nth(bar).boundingBox())!;
    const y = end.y + end.height / 2;
    await this.page.mouse.move(end.x + end.width / 2, y);
    await this.page.mouse.down();
    await this.page.mouse.move(strip.x + end.width / 2 + (moment * (strip.width - end.width)) / 3, y, { steps: 6 });
    await this.page.mouse.up();
  }

  /** What the keyboard holds, without the zeros behind it. */
  async records(): Promise<string> {
    const area = await this.app.keyboard().area('3a');
    return hex(area.slice(0, area.findLastIndex(Boolean) + 1));
  }

  triplets = async (...slots: number[]) => {
    const table = await this.app.keyboard().area('17');
    return slots.map((slot) => hex(table.slice(3 * slot, 3 * slot + 3)));
  };

  async holds(records: string, triplets: Record<number, string>) {
    await expect.poll(() => this.records()).toBe(records);
    await expect.poll(() => this.triplets(...Object.keys(triplets).map(Number))).toEqual(Object.values(triplets));
  }
}

const hex = (bytes: readonly number[]) => bytes.map((byte) => byte.toString(16).padStart(2, '0')).join(' ');
