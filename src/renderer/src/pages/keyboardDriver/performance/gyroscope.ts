/** Keyboards that notice when they are tilted. */
const GYRO_FEATURE_PRODUCT_IDS: readonly number[] = [12819];

export const hasGyroscope = (productId: number) => GYRO_FEATURE_PRODUCT_IDS.includes(productId);
