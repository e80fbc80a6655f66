import { hasText, type TextKey, translate } from '@/locales';
import type { CodeName } from '@shared/keyboard';

type Below<K> = K extends `keyboardDriver.pressKey.${infer Rest}` ? Rest : never;

/** Where the names of actions stand below "keyboardDriver.pressKey". The keys of a keyboard have only legends. */
export const PRESS_KEY_CODE_I18N_MAP = {
  MS_LEFT: 'mouse.left',
  MS_RIGHT: 'mouse.right',
  MS_MIDDLE: 'mouse.middle',
  MS_FORWORD_KEY: 'mouse.forward',
  MS_BACK_KEY: 'mouse.back',
  MEDIA: 'media.multimedia',
  PLAY: 'media.play',
  STOP: 'media.stop',
  PREV: 'media.prev',
  NEXT: 'media.next',
  VOL_ADD: 'media.volumeUp',
  VOL_DEC: 'media.volumeDown',
  Mute: 'media.mute',
  WEB: 'browser.web',
  WEB_REFRESH: 'browser.refresh',
  WEB_STOP: 'browser.stop',
  WEB_BACK: 'browser.back',
  WEB_FORWARD: 'browser.forward',
  WEB_FAVORITE: 'browser.favorite',
  SEARCH: 'browser.search',
  WEB_COMPUTER: 'browser.computer',
  Calc: 'browser.calculator',
  MAIL: 'browser.mail',
  MAC_LIGHT_DOWN: 'mac.lightDown',
  MAC_LIGHT_UP: 'mac.lightUp',
  MAC_CONTROL: 'mac.control',
  MAC_LAUNCHPAD: 'mac.launchpad',
  POWER: 'system.power',
  SLEEP: 'system.sleep',
  WAKE: 'system.wake',
  OFFICE_OPEN: 'office.open',
  OFFICE_NEW: 'office.new',
  OFFICE_UNDO: 'office.undo',
  OFFICE_SAVE: 'office.save',
  OFFICE_COPY: 'office.copy',
  OFFICE_CUT: 'office.cut',
  OFFICE_PASTE: 'office.paste',
  OFFICE_FIND: 'office.find',
  OFFICE_CHECKED_ALL: 'office.selectAll',
  OFFICE_DEC: 'office.zoomOut',
  OFFICE_ADD: 'office.zoomIn',
  K45: 'otherCategories.specialKeys.nubs',
  K56: 'otherCategories.specialKeys.ro',
  K14: 'otherCategories.specialKeys.yen',
  K131: 'otherCategories.specialKeys.muhenkan',
  K132: 'otherCategories.specialKeys.henkan',
  K133: 'otherCategories.specialKeys.kana',
  K150: 'otherCategories.specialKeys.kanji',
  K151: 'otherCategories.specialKeys.hanja',
} as const satisfies Partial<Record<CodeName, Below<TextKey>>>;

/** Short enough for a cap: what is printed there on keyboards of other countries, in letters that the user reads. */
const capTexts: Partial<Record<CodeName, TextKey>> = {
  K131: 'keyboardDriver.pressKey.otherCategories.specialKeyIcons.muhenkan',
  K132: 'keyboardDriver.pressKey.otherCategories.specialKeyIcons.henkan',
  K150: 'keyboardDriver.pressKey.otherCategories.specialKeyIcons.kanji',
};

/** Nothing where the legend serves in every language. */
export const translateLegend = (code: string, t: Translate = translate): string | undefined => {
  const key = capTexts[code as CodeName];
  return key && t(key);
};

export type Translate = (key: TextKey, options?: { defaultValue: string }) => string;

const isNamed = (code: string): code is keyof typeof PRESS_KEY_CODE_I18N_MAP =>
  Object.hasOwn(PRESS_KEY_CODE_I18N_MAP, code);

/** The name of an action, or `fallback` when it has none. */
export const translatePressKeyLabel = (code: string, fallback: string, t: Translate = translate): string =>
  isNamed(code)
    ? t(`keyboardDriver.pressKey.${PRESS_KEY_CODE_I18N_MAP[code]}`, { defaultValue: fallback })
    : fallback;

const quickFnKey = (number: number) => `keyboardDriver.pressKey.quickFn.${number}` as const;

export const isQuickFn = (number: number) => hasText(quickFnKey(number));

/** The name of one of the keyboard's own functions, or its number. */
export const translateQuickFn = (number: number, t: Translate = translate): string =>
  t(quickFnKey(number), { defaultValue: String(number) });

export const translatePressKeyTab = (tab: string, fallback: string, t: Translate = translate): string =>
  t(`keyboardDriver.pressKey.tabs.${tab}` as TextKey, { defaultValue: fallback });
