import { deviceConfigManager, getIs8kKeyboard } from '@/data/deviceConfig';

/** By the commands of its own interface, or by the mechanical keyboard's reports. */
export type FirmwareUpgradeMode = '8k' | 'mechanical';

/** Nothing for a product whose firmware can't be upgraded here. */
export function getFirmwareUpgradeMode(productId = 0): FirmwareUpgradeMode | undefined {
  if (getIs8kKeyboard({ productId })) return '8k';
  const isMechanical = deviceConfigManager.getCapabilities(productId).keyboard?.keyboardType === 'mechanical';
  return isMechanical ? 'mechanical' : undefined;
}

export const isFirmwareUpgradeSupportedProduct = (productId?: number) =>
  getFirmwareUpgradeMode(productId) !== undefined;
