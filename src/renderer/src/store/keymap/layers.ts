import { type TextKey, translate } from '@/locales';
import { type Layer, useKeyboardStore } from '@/store/device';
import type { Area, WritableArea } from '@shared/keyboard';

export type { Layer };

/** In the order in which they are shown and restored. */
export const LAYERS: readonly Layer[] = ['default', 'fn', 'mac', 'macFn'];

/** The two tables of each layer: what the user made of it, and what it is from the factory. */
export const layerTables = {
  default: { current: 'currentKeyRect', factory: 'defaultKeyRect' },
  fn: { current: 'currentFnKeyRect', factory: 'defaultFnKeyRect' },
  mac: { current: 'macCurrentKeyRect', factory: 'macDefaultKeyRect' },
  macFn: { current: 'macCurrentFnKeyRect', factory: 'macFnDefaultKeyRect' },
} as const satisfies Record<Layer, { current: WritableArea; factory: Area }>;

export const LAYER_LABEL_KEY = {
  default: 'keyboard.layers.windowsDefault',
  fn: 'keyboard.layers.windowsFn',
  mac: 'keyboard.layers.macDefault',
  macFn: 'keyboard.layers.macFn',
} as const satisfies Record<Layer, TextKey>;

export const translateLayerLabel = (layer: Layer, t: (key: TextKey) => string = translate) => t(LAYER_LABEL_KEY[layer]);

export const isFnLayer = (layer: Layer) => layer === 'fn' || layer === 'macFn';
export const isMacLayer = (layer: Layer) => layer === 'mac' || layer === 'macFn';

type ShownLayers = Record<'showFnLayer' | 'showMacLayer' | 'showMacFnLayer', boolean>;

/** The layers that the keyboard uses. Where only the Mac's Fn layer is filled, no key would type on a Mac. */
export const shownLayers = ({ showFnLayer, showMacLayer, showMacFnLayer }: ShownLayers): Layer[] =>
  LAYERS.filter((_, at) => [true, showFnLayer, showMacLayer, showMacLayer && showMacFnLayer][at]);

/** The table of the layer that is shown, as the screen has it. */
export function getCurrentLayerKeyRect(): readonly number[] {
  const state = useKeyboardStore.getState();
  return state[layerTables[state.currentLayer].current];
}
