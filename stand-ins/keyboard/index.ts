export { startControl } from './control';
export { VirtualKeyboard, type PlugInOptions } from './keyboard';
export { KeyboardRack } from './rack';
