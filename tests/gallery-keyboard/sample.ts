/*
 * Supplies the gallery pages with shared stage texts, a sample layout and a basic cap look.
 */
import { deviceConfigManager } from '@/data/deviceConfig';
import { capLegend, getKeyLabel, type PlacedKey, type CapLook } from '@/components/keyboard';

export const stageTexts = {
  noLayout: 'No keyboard layout',
  loading: 'Loading keyboard layout',
  syncing: 'Syncing device data',
};

/** The layout of a model, with slots as a keyboard would give them. */
export function sampleLayout(productId: number) {
  // The product must have a configuration with a keyboard layout.
  const keyboard = deviceConfigManager.getConfig(productId)!.layout.keyboard!;
  // Counts on across rows, giving 0, 3, 6 and so on; items are copied, so the configuration keeps
  // its own.
  let slot = 0;
  const rows = keyboard.layout.map((row) => row.map((item) => ({ ...item, index: 3 * slot++ })));
  return { ...keyboard, layout: rows };
}

export const plainLook = ({ item }: PlacedKey): CapLook => ({
  name: item.code ?? getKeyLabel(item),
  face: capLegend(item),
});
