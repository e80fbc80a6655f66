import { changeSettings, useFunctionalAreaStore, useKeyboardStore } from '@/store/device';
import { holdsSetting, readSetting } from '@shared/keyboard';
import { isFnLayer, type Layer } from './layers';

/** By the keyboard's system mode: the layer, and the one with Fn. */
const layersOfSystem: readonly (readonly [Layer, Layer])[] = [['default', 'fn'], ['mac', 'macFn']];

const systemOf = (layer: Layer) => layersOfSystem.findIndex((layers) => layers.includes(layer));

/** Shows a layer and makes the keyboard work with it. */
export async function selectLayer(layer: Layer): Promise<void> {
  useKeyboardStore.getState().setCurrentLayer(layer);
  try {
    await changeSettings({ systemMode: systemOf(layer) });
  } catch {
    // It has been logged, and the next reading shows the layer that the keyboard works with.
  }
}

/** Shows the layer that the keyboard works with, also when it was switched by its own keys. Returns what ends it. */
export function followSystemMode(): () => void {
  let seen: readonly number[] | undefined;
  const follow = ({ currentFunctionalAreaData: area } = useFunctionalAreaStore.getState()) => {
    if (area === seen || !holdsSetting(area, 'systemMode')) return;
    seen = area;
    const { currentLayer, setCurrentLayer } = useKeyboardStore.getState();
    const layer = layersOfSystem[readSetting(area, 'systemMode')]?.[isFnLayer(currentLayer) ? 1 : 0];
    if (layer) setCurrentLayer(layer);
  };
  follow();
  return useFunctionalAreaStore.subscribe(follow);
}
