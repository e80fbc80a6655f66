/*
 * Gives the key positions of this board in six rows and changes the action of one key. `layoutRow`
 * makes the keys of a row from its top and placements, then `withFactoryAction` goes over them
 * all. It copies the `WakeUp` key with the code value of `App` and returns the others as they are.
 * `code` itself stays `WakeUp`, so the key is still found under that name.
 */
import { codeValues } from '@shared/keyboard';
import { layoutRow } from '../layoutKeys';
import type { KeyboardLayoutConfig, LayoutKey } from '../types';

/** The factory puts the menu key's action on the key with the Fn legend, so its slot is found by that. */
const withFactoryAction = (key: LayoutKey): LayoutKey =>
  key.code === 'WakeUp' ? { ...key, codeValue: codeValues.App } : key;

/**
 * A placement is a name, a left edge and, for wider keys, a width. The edges are absolute, so a
 * new width means moving the keys after it by hand. `Backspace`, for one, ends at 46.85 + 6.5 =
 * 53.35, short of `Insert` at 56.046. That same edge, 56.046, closes each row but the first, and
 * changing it in one row alone would break the column.
 */
export const keyboardLayout_12913: KeyboardLayoutConfig = {
  width: '59.9rem',
  height: '22.3rem',
  layout: [
    layoutRow(0.5, [
      ['Escape', 0.5], ['F1', 5.848], ['F2', 9.413], ['F3', 12.979], ['F4', 16.544], ['F5', 21.892], ['F6', 25.458],
      ['F7', 29.023], ['F8', 32.588], ['F9', 37.937], ['F10', 41.502], ['F11', 45.067], ['F12', 48.633],
    ]),
    layoutRow(4.1, [
      ['Backquote', 0.5], ['Digit1', 4.065], ['Digit2', 7.631], ['Digit3', 11.196], ['Digit4', 14.762],
      ['Digit5', 18.327], ['Digit6', 21.892], ['Digit7', 25.458], ['Digit8', 29.023], ['Digit9', 32.588],
      ['Digit0', 36.154], ['Minus', 39.719], ['Equal', 43.285], ['Backspace', 46.85, 6.5], ['Insert', 56.046],
    ]),
    layoutRow(7.7, [
      ['Tab', 0.5, 5.1], ['KeyQ', 5.804], ['KeyW', 9.358], ['KeyE', 12.912], ['KeyR', 16.465], ['KeyT', 20.019],
      ['KeyY', 23.573], ['KeyU', 27.127], ['KeyI', 30.681], ['KeyO', 34.235], ['KeyP', 37.788], ['BracketLeft', 41.342],
      ['BracketRight', 44.896], ['Backslash', 48.45, 5], ['Delete', 56.046],
    ]),
    layoutRow(11.3, [
      ['CapsLock', 0.5, 6.56], ['KeyA', 7.276], ['KeyS', 10.841], ['KeyD', 14.407], ['KeyF', 17.972], ['KeyG', 21.527],
      ['KeyH', 25.093], ['KeyJ', 28.658], ['KeyK', 32.223], ['KeyL', 35.789], ['Semicolon', 39.354], ['Quote', 42.92],
      ['Enter', 46.485, 6.86], ['PageUp', 56.046],
    ]),
    layoutRow(14.85, [
      ['ShiftLeft', 0.5, 8.244], ['KeyZ', 9.06], ['KeyX', 12.625], ['KeyC', 16.185], ['KeyV', 19.751], ['KeyB', 23.311],
      ['KeyN', 26.877], ['KeyM', 30.442], ['Comma', 34.007], ['Period', 37.573], ['Slash', 41.138],
      ['ShiftRight', 44.703, 6.5], ['ArrowUp', 52.481], ['PageDown', 56.046],
    ]),
    layoutRow(18.45, [
      ['ControlLeft', 0.5, 4.2], ['MetaLeft', 4.9, 4.2], ['AltLeft', 9.3, 4.2], ['Space', 13.7, 21.9],
      ['AltRight', 35.8, 4.2], ['WakeUp', 40.2, 4.2], ['ArrowLeft', 48.915], ['ArrowDown', 52.481],
      ['ArrowRight', 56.046],
    ]),
  ].map((row) => row.map(withFactoryAction)),
};
