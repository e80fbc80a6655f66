import { type Area, type Bytes, isKeyRectEmpty, turnedOn, withTurned } from '@shared/keyboard';
import { isFnLayer, isMacLayer, type Layer, layerTables } from './layers';

/** A keyboard, or what was kept of one. */
interface Tables {
  refreshed(area: Area): Promise<Bytes>;
}

/** What the keys of a layer do of themselves: the factory's functions, where the layout switches have put them. */
export async function ownKeys(kb: Tables, layer: Layer = 'default'): Promise<Bytes> {
  const factory = await kb.refreshed('defaultKeyRect');
  const settings = await kb.refreshed('currentFunctionalAreaData').catch(() => []);
  const typing = await kb.refreshed(layerTables[isMacLayer(layer) ? 'mac' : 'default'].current);
  const turned = turnedOn(typing, factory, settings);
  const own = await kb.refreshed(layerTables[layer].factory);
  if (!isMacLayer(layer) || !isKeyRectEmpty(own)) return withTurned(layer, own, factory, turned);
  // Somebody has filled a layer that is empty from the factory: as it was then, its keys would be dead.
  const imitated = isFnLayer(layer) ? 'fn' : 'default';
  return withTurned(imitated, await kb.refreshed(layerTables[imitated].factory), factory, { ...turned, mac: true });
}
