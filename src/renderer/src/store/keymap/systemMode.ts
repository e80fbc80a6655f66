import { useFunctionalAreaStore, useKeyboardStore } from '@/store/device';
import { edit } from '@/store/edits';
import { isFnLayer, type Layer } from './layers';

/** Where the keyboard keeps whether it works with its Windows layers or its Mac layers. */
const SYSTEM_BYTE = 26;

/** By that byte: the layer, and the one with Fn. */
const layersOfSystem: readonly (readonly [Layer, Layer])[] = [['default', 'fn'], ['mac', 'macFn']];

const systemOf = (layer: Layer) => layersOfSystem.findIndex((layers) => layers.includes(layer));

/** Shows a layer and makes the keyboard work with it. */
export async function selectLayer(layer: Layer): Promise<void> {
  useKeyboardStore.getState().setCurrentLayer(layer);
  try {
    await edit(['currentFunctionalAreaData'], async (kb) => {
      const area = kb.bytes('currentFunctionalAreaData');
      if (area.length <= SYSTEM_BYTE) throw new Error('The function area could not be read');
      await kb.setFunctionalAreaInfo(area.with(SYSTEM_BYTE, systemOf(layer)));
      await kb.read('currentFunctionalAreaData');
    }, 'layer');
  } catch (error) {
    console.error('设置功能区信息失败:', error);
  }
}

/** Shows the layer that the keyboard works with, also when it was switched by its own keys. Returns what ends it. */
export function followSystemMode(): () => void {
  let seen: readonly number[] | undefined;
  const follow = ({ currentFunctionalAreaData: area } = useFunctionalAreaStore.getState()) => {
    if (area === seen) return;
    seen = area;
    const { currentLayer, setCurrentLayer } = useKeyboardStore.getState();
    const layer = layersOfSystem[area[SYSTEM_BYTE]]?.[isFnLayer(currentLayer) ? 1 : 0];
    if (layer) setCurrentLayer(layer);
  };
  follow();
  return useFunctionalAreaStore.subscribe(follow);
}
