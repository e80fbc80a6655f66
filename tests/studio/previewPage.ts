/*
 * Puts a light preview page into a known state for tests and reads back what it shows.
 * `wholeLibrary` and `flat` build the records, `open` writes them to localStorage, reloads and
 * then navigates through `comeWith`. Once the preview is on screen, `card` and `button` find its
 * parts and `lights` reads the keyboard's colours through the app harness.
 */
import type { Page } from 'playwright-core';
import type { PreviewRouteState } from '@/data/materials';
import { seed } from '../../stand-ins/service/seed';
import type { TestApp } from '../harness';

export const PREVIEW = '/light-sync/preview';

/** The page's own storage, as the library leaves it. */
export interface Library {
  materials: { id: string; name: string; category?: number; objects: unknown[]; timeline: object }[];
  presets: { id: string; name: string; code: string; isFromNet?: boolean; [field: string]: unknown }[];
}

/** What the made-up service holds for its user. */
export function wholeLibrary(): Library {
  const { materials } = seed();
  // Records of type 2 hold their objects and timeline as JSON text, and the timeline text has one
  // more `timeline` level to take off.
  const drawn = materials.filter(({ type }) => type === 2);
  return {
    materials: drawn.map((record) => ({
      ...record,
      objects: JSON.parse(record.objects!) as unknown[],
      timeline: (JSON.parse(record.timeline!) as { timeline: object }).timeline,
    })),
    presets: materials.filter(({ type }) => type === 1).map((record) => ({ ...record, code: record.code! })),
  };
}

/** A preset of the user: one colour everywhere, or what `body` draws. */
export const flat = (id: string, body = 'c.fillStyle = params.colour; c.fillRect(0, 0, 800, 500);') => ({
  id,
  name: `Preset ${id}`,
  icon: '',
  description: '',
  category: 3,
  userId: '42',
  type: 1,
  backGround: '',
  code: `{ id: '${id}', name: 'Preset ${id}', mode: 'imperative', canvas2d: true,
    params: [{ key: 'colour', name: 'Colour', type: 'color', default: '#ff0000' }],
    setup() { return {}; }, render({ canvas2d: c }, state, input, params) { ${body} } }`,
});

/** The preview as its user meets it. */
export class PreviewPage {
  readonly page: Page;

  constructor(private readonly app: TestApp) {
    this.page = app.page;
  }

  card = (name: string) => this.page.locator('.compact-material-card', { hasText: name });
  button = (name: string) => this.page.locator('.material-preview').getByRole('button', { name, exact: true });

  async open(library: Partial<Library> = {}, state?: PreviewRouteState): Promise<void> {
    // A missing half becomes an empty list, so `open()` without arguments also clears what an
    // earlier call stored.
    await this.page.evaluate(({ materials = [], presets = [] }) => {
      localStorage.setItem('effect-creator-materials', JSON.stringify({ state: { materials }, version: 0 }));
      localStorage.setItem('user-imperative-presets-v1', JSON.stringify(presets));
    }, library);
    // Must follow the writes: the reload starts the page's code afresh, with the new storage in
    // place.
    await this.page.reload();
    await this.comeWith(state);
    await this.page.locator('.material-preview').waitFor();
  }

  /** As the library leads here. */
  comeWith = (usr: PreviewRouteState | null = null) =>
    this.page.evaluate((carried) => {
      const state = { usr: carried, key: `library-${Date.now()}`, idx: 0 };
      history.pushState(state, '', '#/light-sync/preview');
      // `pushState` fires no popstate of its own, so the event is sent by hand with the same
      // state.
      dispatchEvent(new PopStateEvent('popstate', { state }));
    }, usr);

  /** The colours of a keyboard's lights, from the first on. */
  async lights(keyboard = 0): Promise<string[]> {
    const { colours } = await this.app.keyboard(keyboard).light();
    // Six characters make one light: 'ff000000ff00' gives 'ff0000' and '00ff00'. Without a match
    // the list is empty.
    return colours.match(/.{6}/g) ?? [];
  }
}
