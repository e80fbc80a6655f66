/** The theme's own red, for thin lines. */
export const ERROR_COLOR = 'var(--destructive)';

/** For headings: softer by night; by day that would be too pale to read. */
export const ERROR_COLOR_SOFT = `light-dark(${ERROR_COLOR}, oklch(0.7 0.2 25))`;

/** The same as a tone on the ground, so that no page turns red. */
export const ERROR_GROUND = `color-mix(in oklab, ${ERROR_COLOR} 55%, var(--background))`;
