import type { Page } from 'playwright-core';
import { elapse, show, type TestApp } from '../harness';

export const LIBRARY = '/light-sync/library';

/** A drawn material as the service tells of it. */
export const drawn = (id: number, name: string | undefined) => ({
  id,
  name,
  userId: 42,
  type: 2,
  category: 3,
  createTime: 1e12,
  updateTime: 1e12,
  objects: '[]',
  timeline: '',
});

/** The service's answer with these. */
export const listOf = (records: object[], total = records.length) => ({
  body: { code: 200, data: { records, total }, msg: '' },
});

/** The library as its user meets it. */
export class LibraryPage {
  readonly page: Page;
  /** Presses since the last look. */
  private clicks = 0;

  constructor(private readonly app: TestApp) {
    this.page = app.page;
  }

  card = (name: string) => this.page.locator('.material-card', { hasText: name });
  names = () => this.page.locator('.material-card h2 > button').allTextContents();
  /** A short message. */
  told = (text: string) => this.page.locator('.ui-toast', { hasText: text }).waitFor();

  /** Ends in the library. Somebody new has an empty one. */
  async signIn(userId?: string): Promise<void> {
    await show(this.page, '/login');
    await this.page.frameLocator('.login-page iframe').frameLocator('iframe').getByRole('button').waitFor();
    await this.app.onService({ scan: { userId } });
    await this.page.waitForURL(/#\/light-sync\/library$/);
  }

  async signOut({ isAsked = false } = {}): Promise<void> {
    await show(this.page, '/profile');
    // Sooner, a press in the same place would be the second one of a double click.
    await elapse(this.page, 500);
    await this.press('Sign out');
    if (isAsked) await this.page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).click();
    await this.page.waitForURL(/#\/login$/);
  }

  async press(name: string, role: 'button' | 'tab' | 'radio' | 'menuitem' = 'button'): Promise<void> {
    this.clicks++;
    await this.page.getByRole(role, { name, exact: true }).click();
  }

  async play(name: string): Promise<void> {
    this.clicks++;
    await this.card(name).click({ position: { x: 100, y: 60 } });
  }

  async choose(name: string, entry: string): Promise<void> {
    await this.card(name).hover();
    await this.card(name).getByRole('button', { name: '更多' }).click();
    await this.press(entry, 'menuitem');
  }

  clicksSoFar(): number {
    const { clicks } = this;
    this.clicks = 0;
    return clicks;
  }

  /** What the service was asked at paths that end like this, oldest first. */
  async asked<T = Record<string, unknown>>(path: string): Promise<T[]> {
    return (await this.app.onService()).filter((call) => call.path.split('?')[0].endsWith(path)).map(({ body }) =>
      body as T
    );
  }
}
