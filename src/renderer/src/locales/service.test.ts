import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { TextKey } from './keys';

const stored = new Map<string, string>();
const tray = vi.fn(async () => ({ success: true }));
const localStorage = {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => void stored.set(key, value),
};

/** A start of the page: all modules are loaded anew, only what was stored is still there. */
async function start(storage: Partial<Storage> = localStorage, settingsBridge: unknown = { setLanguage: tray }) {
  vi.resetModules();
  vi.stubGlobal('localStorage', storage);
  vi.stubGlobal('window', { localStorage: storage, settingsBridge });
  vi.stubGlobal('document', { documentElement: { lang: '' } });
  return {
    ...(await import('@/locales')),
    ...(await import('./ownTexts')),
    ...(await import('@/store/settings')),
    ...(await import('@/components/shell/LanguageBootstrap')),
  };
}

beforeEach(() => {
  stored.clear();
  tray.mockClear();
});

describe('a lookup', () => {
  const raw = (text: string) => text as TextKey;

  it('shows what users typed exactly as they typed it', async () => {
    const { translate } = await start();
    for (const name of ['$t(common.cancel)', '{{name}}', 'Tom & <b>Jerry</b>', '$& $1', 'a: b']) {
      expect(translate('toast.profileCreated', { name })).toBe(`Created ${name}`);
    }
  });

  it('gives the default text, else the key, where there is no text', async () => {
    const { translate, hasText } = await start();
    const without = [
      'common.cancle',
      'Server says: try again.',
      '$t(common.cancel)',
      'hub',
      'common.constructor',
      'keyboardDriver.axis.conflict.labels.2',
      'keyboardDriver.pressKey.quickFn.8',
    ];
    for (const key of without) {
      expect(hasText(key), key).toBe(false);
      expect(translate(raw(key))).toBe(key);
      expect(translate(raw(key), { defaultValue: 'Other' })).toBe('Other');
    }
  });

  it('reaches list elements, whole lists and numbered entries', async () => {
    const { translate } = await start();
    expect(translate('keyboardDriver.axis.conflict.labels.1')).toBe('Material Preview');
    expect(translate('keyboardDriver.performance.power.pollingOptions', { returnObjects: true }))
      .toEqual(['8K', '4K', '2K', '1K']);
    expect(translate('keyboardDriver.pressKey.quickFn.119')).toBe('Launchpad');
    expect([1, 2].map((count) => translate('common.pagination.total', { count }))).toEqual(['1 item', '2 items']);
  });

  it('translates the labels of the device catalogue and leaves others alone', async () => {
    const { localizeLabel } = await start();
    expect(['呼吸', 'logo灯', 'Logo灯', 'constructor', 'My effect'].map((label) => localizeLabel(label)))
      .toEqual(['Breathe', 'Logo Light', 'Logo灯', 'constructor', 'My effect']);
  });
});

describe('the language', () => {
  it('survives a restart, in the first frame and in the tray', async () => {
    const first = await start();
    first.syncLanguage();
    expect(stored.get('lumivane-language')).toBe('en-US');
    first.useSettingsStore.getState().setLanguage('es-ES');
    expect(first.translate('settings.languageEsES')).toBe('Español');
    expect(document.documentElement.lang).toBe('es-ES');

    tray.mockClear();
    const second = await start();
    expect(second.translate('common.listSeparator')).toBe(',');
    second.syncLanguage();
    expect(tray).toHaveBeenLastCalledWith('es-ES');
    expect(JSON.parse(stored.get('app-settings')!)).toMatchObject({ version: 6, state: { language: 'es-ES' } });
  });

  it('follows the settings where the two records differ', async () => {
    stored.set('lumivane-language', 'es-ES');
    const { readStoredLanguage, syncLanguage, translate } = await start();
    expect(readStoredLanguage()).toBe('es-ES');
    syncLanguage();
    expect(translate('common.listSeparator')).toBe(', ');
    expect(stored.get('lumivane-language')).toBe('en-US');
  });

  it('is never one that is not offered', async () => {
    stored.set('lumivane-language', 'zh-CN');
    stored.set('app-settings', JSON.stringify({ state: { language: 'zh-CN' }, version: 6 }));
    const { readStoredLanguage, syncLanguage, translate, useSettingsStore } = await start();
    expect(readStoredLanguage()).toBe('en-US');
    expect(translate('common.cancel')).toBe('Cancel');
    syncLanguage();
    expect(useSettingsStore.getState().language).toBe('en-US');
    expect(tray).toHaveBeenLastCalledWith('en-US');
  });

  it('changes without storage and without a host', async () => {
    const broken = () => {
      throw new Error('no storage');
    };
    const { changeAppLanguage, ownText, translate } = await start({ getItem: broken, setItem: broken }, undefined);
    changeAppLanguage('es-ES');
    expect(translate('common.listSeparator')).toBe(',');
    expect(ownText('sidebar')).toBe('Barra lateral');
    expect(document.documentElement.lang).toBe('es-ES');
  });
});
