/*
 * Drives the program through its settings and checks what lasts beyond the page itself. One
 * scenario follows a language and a theme into storage, the tray and the first picture after a
 * restart. Another starts with a storage that throws, and the last compares the startup switch
 * with an entry on disk. Page locators are used again after app.restart(), and values that may
 * settle later are polled rather than read once.
 */
import { existsSync } from 'node:fs';
import path from 'node:path';
import { expect } from 'vitest';
import { scenario } from '../scenario';

declare global {
  interface Window {
    firstPicture?: { text: string; theme: string; lang: string };
  }
}

/** Keeps what a person sees first at each load. */
function rememberFirstPicture() {
  // Tries again at each animation frame until a tab exists, then stops. Since ??= writes only to
  // an unset field, a later theme or language change can't replace the first record.
  const look = () => {
    const page = document.querySelector('[role="tab"]');
    if (page)
      window.firstPicture ??= {
        text: page.textContent!,
        theme: document.documentElement.className,
        lang: document.documentElement.lang,
      };
    else requestAnimationFrame(look);
  };
  look();
}

scenario(
  'a chosen language reaches the page, the tray and the next start',
  { before: rememberFirstPicture },
  async (app) => {
    const { page } = app;
    await page.getByRole('button', { name: 'Settings' }).click();
    await page.getByRole('tab', { name: 'Appearance' }).click();
    await page.getByRole('radio', { name: 'Español' }).click();
    // The translated heading shows that the change has reached the page, so the storage read below
    // doesn't run too early.
    await page.getByRole('heading', { name: 'Apariencia' }).waitFor();
    const kept = await page.evaluate(() => ({
      lang: document.documentElement.lang,
      language: localStorage.getItem('lumivane-language'),
      settings: JSON.parse(localStorage.getItem('app-settings')!),
    }));
    expect(kept).toMatchObject({
      lang: 'es-ES',
      language: 'es-ES',
      settings: { version: 6, state: { language: 'es-ES' } },
    });
    const items = ['Mostrar ventana', 'Ocultar ventana', 'Reiniciar aplicación', 'Salir'];
    await expect.poll(async () => (await app.desktop()).tray?.items).toEqual(items);

    // Light differs from the dark look that the page has without readable storage, so the restart
    // proves a kept choice and not a default.
    await page.getByRole('radio', { name: 'Claro' }).click();
    await app.restart();
    const first = await page.waitForFunction(() => window.firstPicture);
    // A first tab in another language, or under another theme class, would be what was recorded,
    // and the exact comparison would fail.
    expect(await first.jsonValue()).toEqual({ text: 'Mis dispositivos', theme: 'light', lang: 'es-ES' });
    await expect.poll(async () => (await app.desktop()).tray?.items).toEqual(items);
  },
);

scenario('the program starts and works in a browser that refuses its storage', {
  keyboards: ['12924'],
  route: '/hub',
  before: () =>
    Object.defineProperty(window, 'localStorage', {
      // The getter throws as soon as the property is touched, so even code that only looks whether
      // localStorage exists meets the error.
      get: () => {
        throw new DOMException('', 'SecurityError');
      },
    }),
}, async ({ page }) => {
  await page.getByRole('button', { name: /^Open controls/ }).click();
  await page.getByRole('link', { name: 'Key Mapping' }).click();
  await page.getByText('Restore defaults').waitFor();
  expect(await page.evaluate(() => document.documentElement.className)).toBe('dark');
});

scenario('start at login is what the system says', { route: '/settings' }, async (app) => {
  // A function, so that each poll looks at the disk again.
  const entry = () => existsSync(path.join(app.data, 'lumivane.desktop'));
  const toggle = app.page.getByRole('switch', { name: 'Launch at startup' });
  await app.page.getByText('1.0.2').waitFor();
  await expect.poll(() => toggle.getAttribute('aria-checked')).toBe('false');
  await toggle.click();
  await expect.poll(() => toggle.getAttribute('aria-checked')).toBe('true');
  // Checked once without polling: by the time the switch shows on, the entry must already exist.
  expect(entry()).toBe(true);

  await app.restart();
  await expect.poll(() => toggle.getAttribute('aria-checked')).toBe('true');
  await toggle.focus();
  await app.page.keyboard.press('Space');
  await expect.poll(entry).toBe(false);
});
