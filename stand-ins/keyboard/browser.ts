import { BrowserHid, type BrowserHidOptions } from './browserHid';
import type { PlugInOptions } from './keyboard';
import { KeyboardRack } from './rack';

export { BrowserHid, KeyboardRack };

declare global {
  interface Window {
    keyboardRack?: KeyboardRack;
  }
}

/** For an init script: the page finds these keyboards behind `navigator.hid`, a test finds them in `keyboardRack`. */
export function installKeyboards(keyboards: PlugInOptions[], options?: BrowserHidOptions): KeyboardRack {
  const rack = new KeyboardRack();
  keyboards.forEach((keyboard) => rack.plugIn(keyboard));
  Object.defineProperty(navigator, 'hid', { value: new BrowserHid(rack, options), configurable: true });
  window.keyboardRack = rack;
  return rack;
}
