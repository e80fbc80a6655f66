import { edit, UnreadError } from '@/store/edits';
import {
  holdsTriplet,
  isKeyRectEmpty,
  isMacLayoutInUse,
  type LayoutFeatures,
  layersWithFeatures,
  placesOfLayoutFeatures,
  readSetting,
  withSettings,
  worksWithMacLayers,
} from '@shared/keyboard';
import { releasePairs } from './advancedChanges';
import { commitLayerKeyRectWrite } from './changes';
import { LAYERS, layerTables } from './layers';

const SETTINGS = 'currentFunctionalAreaData';

/** Rearranges the keys of all layers, or of none. */
export const applyKeyboardLayoutFeatures = (features: LayoutFeatures): Promise<void> =>
  edit([
    SETTINGS,
    'defaultKeyRect',
    'currentKeyRect',
    'defaultFnKeyRect',
    'currentFnKeyRect',
  ], async (kb) => {
    const factory = kb.bytes('defaultKeyRect');
    if (isKeyRectEmpty(factory)) throw new Error('defaultKeyRect unavailable');
    const isTold = (place: number) => holdsTriplet(kb.bytes('currentKeyRect'), place);
    if (!placesOfLayoutFeatures(factory).every(isTold)) throw new UnreadError('Half of a pair would be moved');
    const held = kb.bytes(SETTINGS);
    const isMac = isMacLayoutInUse(held, kb.bytes('currentKeyRect'), factory);
    const turned = { mac: features.mac !== isMac, wasd: features.wasd !== readSetting(held, 'wasdSwap') };
    try {
      await releasePairs(kb, placesOfLayoutFeatures(factory, turned));
      const layers = layersWithFeatures(features, {
        factory,
        current: kb.bytes('currentKeyRect'),
        factoryFn: kb.bytes('defaultFnKeyRect'),
        currentFn: kb.bytes('currentFnKeyRect'),
      }, turned);
      const systemMode = features.mac && worksWithMacLayers(factory) ? 1 : 0;
      await kb.write(SETTINGS, withSettings(held, { wasdSwap: features.wasd, systemMode }));
      for (const layer of LAYERS) {
        const { length } = layers[layer] ? await kb.refreshed(layerTables[layer].current) : [];
        if (length) await commitLayerKeyRectWrite(kb, layer, layers[layer]!.slice(0, length));
      }
      await kb.read(SETTINGS);
    } catch (error) {
      kb.undo();
      throw error;
    }
  }, 'layoutFeatures');
