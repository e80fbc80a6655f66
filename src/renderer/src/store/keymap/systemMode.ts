import { create } from 'zustand';
import { appToast } from '@/locales/appToast';
import { changeSettings, useFunctionalAreaStore, useKeyboardStore } from '@/store/device';
import { tell } from '@/store/edits';
import { holdsSetting, readSetting } from '@shared/keyboard';
import { isFnLayer, type Layer } from './layers';

/** By the keyboard's system mode: the layer, and the one with Fn. */
const layersOfSystem: readonly (readonly [Layer, Layer])[] = [['default', 'fn'], ['mac', 'macFn']];

const systemOf = (layer: Layer) => layersOfSystem.findIndex((layers) => layers.includes(layer));

/** Layers that the user has chosen and the keyboard does not work with yet: until then older answers say nothing. */
const useChoices = create(() => ({ underWay: 0 }));
const count = (change: number) => useChoices.setState(({ underWay }) => ({ underWay: underWay + change }));

/** Shows a layer and makes the keyboard work with it. Says so when its keys do something else from then on. */
export async function selectLayer(layer: Layer): Promise<void> {
  const { currentFunctionalAreaData: held } = useFunctionalAreaStore.getState();
  const systemMode = systemOf(layer);
  const isOther = holdsSetting(held, 'systemMode') && readSetting(held, 'systemMode') !== systemMode;
  useKeyboardStore.getState().setCurrentLayer(layer);
  count(1);
  // After a failure the keyboard's own layer is shown again.
  const isDone = await tell(changeSettings({ systemMode }), { log: '[Keymap] 切换图层失败:', isQuiet: true });
  count(-1);
  if (!isDone || !isOther || useChoices.getState().underWay) return;
  appToast.success(systemMode ? 'toast.macLayersInUse' : 'toast.windowsLayersInUse', {}, { id: 'layersInUse' });
}

/** Shows the layer that the keyboard works with, also when it was switched by its own keys. Returns what ends it. */
export function followSystemMode(): () => void {
  const follow = () => {
    const { currentFunctionalAreaData: area } = useFunctionalAreaStore.getState();
    if (useChoices.getState().underWay || !holdsSetting(area, 'systemMode')) return;
    const { currentLayer, setCurrentLayer } = useKeyboardStore.getState();
    const layer = layersOfSystem[readSetting(area, 'systemMode')]?.[isFnLayer(currentLayer) ? 1 : 0];
    if (layer) setCurrentLayer(layer);
  };
  follow();
  const stops = [useFunctionalAreaStore.subscribe(follow), useChoices.subscribe(follow)];
  return () => stops.forEach((stop) => stop());
}
