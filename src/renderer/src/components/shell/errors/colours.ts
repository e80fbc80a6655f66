/** The theme's own red, for thin lines. */
export const ERROR_COLOR = 'var(--destructive)';

/** The same as a tone on the ground, so that no page turns red. */
export const ERROR_GROUND = `color-mix(in oklab, ${ERROR_COLOR} 55%, var(--background))`;
