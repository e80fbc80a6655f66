import { deviceConfigManager } from '@/data/deviceConfig';

export const PROFILE_MAX_COUNT = 16;

export const isInvalidSnCode = (snCode?: string | null) => !snCode || /^0+$/.test(snCode);

/** One set of profiles for each keyboard, or for each model where keyboards have no serial number. */
export const getProfileScopeKey = (productId: number, snCode?: string | null) =>
  isInvalidSnCode(snCode) ? `pid:${productId}` : `sn:${snCode}`;

export const isOnboardSupported = (productId?: number) =>
  !!productId && deviceConfigManager.hasFeature(productId, 'supportOnboard');

/** Keyboards that keep profiles in their own memory need none here. */
export const isLocalProfileEnabled = (productId?: number) => !!productId && !isOnboardSupported(productId);
