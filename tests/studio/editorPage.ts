/*
 * Drives the effect creator through its visible controls, so that scenarios can draw, animate and
 * save without repeating selectors. Locators are looked up anew at each use, and actions run on
 * the one page taken from the app. Results are read from the requests the service received, not
 * from the canvas; `update` relies on that record growing by one.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { SerializedShape } from '@/data/materials';
import { show, type TestApp } from '../harness';

export const EDITOR = '/light-sync/editor';

interface Saved {
  path: string;
  name: string;
  objects: string;
  timeline: string;
}

/** The effect creator as its user meets it. */
export class EditorPage {
  private readonly page: Page;

  constructor(private readonly app: TestApp) {
    this.page = app.page;
  }

  button = (name: string) => this.page.locator('.effect-creator').getByRole('button', { name, exact: true });
  field = (name: string) => this.page.getByLabel(name, { exact: true });
  /**
   * Matches part of the text, so '椭圆' also finds '椭圆 1'.
   */
  layer = (name: string) => this.page.locator('.layer-item', { hasText: name });
  /**
   * Without `exact`, 0 would match '250ms' too.
   */
  keyframe = (time: number) =>
    this.page.locator('.timeline-track').getByRole('button', { name: `${time}ms`, exact: true });

  async signIn(): Promise<void> {
    await show(this.page, '/login');
    await this.page.frameLocator('.login-page iframe').frameLocator('iframe').getByRole('button').click();
    // Leaving sooner could let the redirect after login replace the editor.
    await this.page.waitForURL(/#\/light-sync\/library$/);
    await show(this.page, EDITOR);
  }

  /** One shape, by a double-click as well. */
  async add(tool: string, variant: string): Promise<void> {
    await this.page.locator('.shape-toolbar').getByRole('button', { name: tool }).click();
    await this.page.locator('.shape-variants').getByRole('button', { name: variant }).dblclick();
  }

  /**
   * The editor may settle on another time: 9999 in a timeline of 1234 ms becomes 1234.
   */
  async at(time: number): Promise<void> {
    await this.page.locator('.timeline-panel').getByRole('button', { name: '当前时间' }).click();
    await this.field('当前时间').fill(String(time));
    await this.page.keyboard.press('Enter');
  }

  /** Comes from the library with a material to edit. */
  handOver = (materialId: string) =>
    this.page.evaluate((id) => {
      const state = { usr: { materialId: id, action: 'edit' }, key: `library-${Date.now()}`, idx: 0 };
      history.pushState(state, '', '#/light-sync/editor');
      // `pushState` fires no `popstate` itself, so the router has to be told.
      dispatchEvent(new PopStateEvent('popstate', { state }));
    }, materialId);

  /** What the service was told to keep, oldest first. */
  async saved(): Promise<Saved[]> {
    const calls = (await this.app.onService()).filter(({ path }) => /\/(save|update)\b/.test(path));
    return calls.map(({ path, body }) => ({ path, ...(body as Omit<Saved, 'path'>) }));
  }

  /** Saves what is on the canvas once more, and gives it. */
  async update(): Promise<Saved & { shapes: SerializedShape[] }> {
    const before = (await this.saved()).length;
    await this.button('更新').first().click();
    // The click returns before the request is recorded; reading at once could give the previous
    // save.
    await expect.poll(async () => (await this.saved()).length).toBe(before + 1);
    const saved = (await this.saved()).at(-1)!;
    return { ...saved, shapes: JSON.parse(saved.objects) as SerializedShape[] };
  }
}
