import type { CodeName } from '@shared/keyboard';
import { layoutRow } from './layoutKeys';
import type { KeyboardLayoutConfig } from './types';

/** The board with navigation keys and without a number pad. Models differ in two keys of the bottom row. */
export const tenkeylessLayout = (rightOfAlt: CodeName, leftOfControl: CodeName): KeyboardLayoutConfig => ({
  width: '67rem',
  height: '22.3rem',
  layout: [
    layoutRow(0.5, [
      ['Escape', 0.5], ['F1', 6.305], ['F2', 9.87], ['F3', 13.435], ['F4', 17], ['F5', 22.805], ['F6', 26.37],
      ['F7', 29.935], ['F8', 33.5], ['F9', 39.305], ['F10', 42.87], ['F11', 46.435], ['F12', 50],
      ['PrintScreen', 56.05], ['ScrollLock', 59.62], ['Pause', 63.18],
    ]),
    layoutRow(4.1, [
      ['Backquote', 0.5], ['Digit1', 4.07], ['Digit2', 7.63], ['Digit3', 11.2], ['Digit4', 14.76], ['Digit5', 18.33],
      ['Digit6', 21.89], ['Digit7', 25.46], ['Digit8', 29.02], ['Digit9', 32.59], ['Digit0', 36.15], ['Minus', 39.72],
      ['Equal', 43.28], ['Backspace', 46.85, 6.5], ['Insert', 56.05], ['Home', 59.62], ['PageUp', 63.18],
    ]),
    layoutRow(7.7, [
      ['Tab', 0.5, 5.1], ['KeyQ', 5.8], ['KeyW', 9.36], ['KeyE', 12.91], ['KeyR', 16.47], ['KeyT', 20.02],
      ['KeyY', 23.57], ['KeyU', 27.13], ['KeyI', 30.68], ['KeyO', 34.23], ['KeyP', 37.79], ['BracketLeft', 41.34],
      ['BracketRight', 44.9], ['Backslash', 48.45, 5], ['Delete', 56.05], ['End', 59.62], ['PageDown', 63.18],
    ]),
    layoutRow(11.3, [
      ['CapsLock', 0.5, 6.56], ['KeyA', 7.28], ['KeyS', 10.84], ['KeyD', 14.41], ['KeyF', 17.97], ['KeyG', 21.53],
      ['KeyH', 25.09], ['KeyJ', 28.66], ['KeyK', 32.22], ['KeyL', 35.79], ['Semicolon', 39.35], ['Quote', 42.92],
      ['Enter', 46.49, 6.86],
    ]),
    layoutRow(14.85, [
      ['ShiftLeft', 0.5, 8.24], ['KeyZ', 9.06], ['KeyX', 12.62], ['KeyC', 16.19], ['KeyV', 19.75], ['KeyB', 23.31],
      ['KeyN', 26.88], ['KeyM', 30.44], ['Comma', 34.01], ['Period', 37.57], ['Slash', 41.14],
      ['ShiftRight', 44.7, 8.65], ['ArrowUp', 59.62],
    ]),
    layoutRow(18.45, [
      ['ControlLeft', 0.5, 4.2], ['MetaLeft', 4.9, 4.2], ['AltLeft', 9.3, 4.2], ['Space', 13.7, 21.4],
      ['AltRight', 35.3, 4.2], [rightOfAlt, 39.7, 4.2], [leftOfControl, 44.1, 4.2], ['ControlRight', 48.5, 4.85],
      ['ArrowLeft', 56.05], ['ArrowDown', 59.62], ['ArrowRight', 63.18],
    ]),
  ],
});
