import type { Turn } from '@/store/edits';
import { type Bytes, isDriverMacLayoutApplied, isKeyRectEmpty, keysWith, readSetting } from '@shared/keyboard';
import { isFnLayer, isMacLayer, type Layer, layerTables } from './layers';

/**
 * What the keys of a layer do of themselves: the factory's functions, on the Windows layers where the layout switches
 * moved them. Mac layers that are empty from the factory are as Mac mode fills them: else their keys would be dead.
 */
export async function ownKeys(kb: Pick<Turn, 'refreshed'>, layer: Layer = 'default'): Promise<Bytes> {
  const macKeys = isMacLayer(layer) ? await kb.refreshed(layerTables[layer].factory) : [];
  if (!isKeyRectEmpty(macKeys)) return macKeys;
  const factory = await kb.refreshed('defaultKeyRect');
  const factoryFn = isFnLayer(layer) ? await kb.refreshed('defaultFnKeyRect') : [];
  const mac = isMacLayer(layer) || isDriverMacLayoutApplied(await kb.refreshed('currentKeyRect'), factory);
  const settings = await kb.refreshed('currentFunctionalAreaData').catch(() => []);
  return keysWith({ mac, wasd: readSetting(settings, 'wasdSwap') }, factory, factoryFn)[layer] ?? factoryFn;
}
