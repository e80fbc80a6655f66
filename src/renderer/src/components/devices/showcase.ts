import { useStoredValue } from '@/hooks/useStoredValue';
import { deviceConfigManager, type ShowcaseImageVariant } from '@/data/deviceConfig';

/** Which colour of a product the user wants to see. */
interface DeviceShowcaseVariantPrefs {
  /** The choice is made: pointing at other colours no longer shows them. */
  locked: boolean;
  variantId: string;
}

type Variants = readonly ShowcaseImageVariant[] | undefined;

export const getDeviceShowcaseVariantPrefsKey = (productId: number) => `lv_hub_showcase_${productId}`;

/** A stored choice may name a colour that the product no longer has. */
export function normalizeDeviceShowcaseVariantPrefs(
  variants: Variants,
  prefs: Partial<DeviceShowcaseVariantPrefs>,
): DeviceShowcaseVariantPrefs {
  const chosen = variants?.find(({ id }) => id === prefs.variantId) ?? variants?.[0];
  return { locked: prefs.locked ?? false, variantId: chosen?.id ?? '' };
}

export function resolveDeviceShowcaseVariant(
  variants: Variants,
  prefs: Partial<DeviceShowcaseVariantPrefs>,
  previewVariantId?: string | null,
): ShowcaseImageVariant | undefined {
  const { locked, variantId } = normalizeDeviceShowcaseVariantPrefs(variants, prefs);
  const wanted = locked ? variantId : previewVariantId ?? variantId;
  return variants?.find(({ id }) => id === wanted) ?? variants?.[0];
}

export const getShowcaseVariants = (productId?: number): Variants =>
  productId === undefined
    ? undefined
    : deviceConfigManager.getConfig(productId)?.visual?.showcaseImageVariants;

export function useShowcasePrefs(productId: number | undefined, variants: Variants) {
  const key = productId === undefined ? 'lv_hub_showcase_empty' : getDeviceShowcaseVariantPrefsKey(productId);
  return useStoredValue(key, normalizeDeviceShowcaseVariantPrefs(variants, {}));
}
