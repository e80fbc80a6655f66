import { type Area, type Bytes, isKeyRectEmpty, turnedOn, type WindowsLayers, withTurned } from '@shared/keyboard';
import { isFnLayer, isMacLayer, type Layer, layerTables } from './layers';

/** A keyboard, or what was kept of one. */
interface Tables {
  latest(area: Area): Promise<Bytes>;
}

export async function windowsLayers(kb: Tables): Promise<WindowsLayers> {
  const fn = (area: Area) => kb.latest(area).catch(() => []);
  return {
    currentKeyRect: await kb.latest('currentKeyRect'),
    defaultKeyRect: await kb.latest('defaultKeyRect'),
    currentFnKeyRect: await fn('currentFnKeyRect'),
    defaultFnKeyRect: await fn('defaultFnKeyRect'),
  };
}

/** What the keys of a layer do of themselves: the factory's functions, where the layout switches have put them. */
export async function ownKeys(kb: Tables, layer: Layer = 'default'): Promise<Bytes> {
  const windows = await windowsLayers(kb);
  const { defaultKeyRect: factory } = windows;
  const settings = await kb.latest('currentFunctionalAreaData').catch(() => []);
  const turned = turnedOn(windows, settings);
  const own = await kb.latest(layerTables[layer].factory);
  if (!isMacLayer(layer) || !isKeyRectEmpty(own)) return withTurned(layer, own, factory, turned);
  // Somebody has filled a layer that is empty from the factory: as it was then, its keys would be dead.
  const imitated = isFnLayer(layer) ? 'fn' : 'default';
  return withTurned(imitated, await kb.latest(layerTables[imitated].factory), factory, { ...turned, mac: true });
}
