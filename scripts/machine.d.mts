/**
 * Finds browsers and desktop tools; null means none, a wrong CHROMIUM setting throws.
 */
export function findChromium(): string | null;
export function findHeadlessChromium(): string | null;
export function canOpenVirtualDesktop(): boolean;
