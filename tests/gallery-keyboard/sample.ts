import { deviceConfigList } from '@/data/deviceConfig';
import { capLegend, getKeyLabel, type BoardKey, type CapLook } from '@/components/keyboard';

export const stageTexts = {
  noLayout: 'No keyboard layout', loading: 'Loading keyboard layout', syncing: 'Syncing device data',
};

/** The layout of a model, with slots as a keyboard would give them. */
export function sampleLayout(productId: number) {
  const { layout } = deviceConfigList.find(({ identity }) => identity.productId === productId)!;
  let slot = 0;
  const rows = layout!.keyboard!.layout.map((row) => row.map((item) => ({ ...item, index: 3 * slot++ })));
  return { ...layout!.keyboard!, layout: rows };
}

export const plainLook = ({ item }: BoardKey): CapLook =>
  ({ name: item.code ?? getKeyLabel(item), ...capLegend(item) });
