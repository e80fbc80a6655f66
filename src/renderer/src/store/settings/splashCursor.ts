/**
 * Describes the pointer trail's configuration and forces values of unknown kind into it. Numbers
 * are clamped to the table of limits, resolutions are first rounded to a grid, and flags and the
 * colour fall back to the defaults. A partial configuration is filled up from the defaults before
 * it takes the same path, and a fresh copy of the defaults is made that way too.
 */
export interface SplashCursorConfig {
  SIM_RESOLUTION: number;
  DYE_RESOLUTION: number;
  CAPTURE_RESOLUTION: number;
  DENSITY_DISSIPATION: number;
  VELOCITY_DISSIPATION: number;
  PRESSURE: number;
  PRESSURE_ITERATIONS: number;
  CURL: number;
  SPLAT_RADIUS: number;
  SPLAT_FORCE: number;
  SHADING: boolean;
  COLOR_UPDATE_SPEED: number;
  RAINBOW_MODE: boolean;
  COLOR: string;
}

export const DEFAULT_SPLASH_CURSOR_CONFIG: Readonly<SplashCursorConfig> = {
  SIM_RESOLUTION: 128,
  DYE_RESOLUTION: 1440,
  CAPTURE_RESOLUTION: 512,
  DENSITY_DISSIPATION: 3.5,
  VELOCITY_DISSIPATION: 2,
  PRESSURE: 0.1,
  PRESSURE_ITERATIONS: 20,
  CURL: 3,
  SPLAT_RADIUS: 0.08,
  SPLAT_FORCE: 4200,
  SHADING: true,
  COLOR_UPDATE_SPEED: 10,
  RAINBOW_MODE: true,
  COLOR: '#ff0000',
};

/**
 * `satisfies` keeps the exact names, so `keyof typeof LIMITS` admits only members that have
 * limits. The ends of the three resolutions are multiples of `GRID`; otherwise clamping could
 * leave the grid.
 */
export const LIMITS = {
  SIM_RESOLUTION: [64, 192],
  DYE_RESOLUTION: [256, 1440],
  CAPTURE_RESOLUTION: [128, 512],
  DENSITY_DISSIPATION: [0.5, 8],
  VELOCITY_DISSIPATION: [0.5, 8],
  PRESSURE: [0.01, 1],
  PRESSURE_ITERATIONS: [5, 30],
  CURL: [0, 20],
  SPLAT_RADIUS: [0.01, 0.16],
  SPLAT_FORCE: [1000, 6000],
  COLOR_UPDATE_SPEED: [1, 20],
} satisfies Partial<Record<keyof SplashCursorConfig, [min: number, max: number]>>;

const GRID = 32;

/** What is not a number becomes the lower limit. */
export const clampNum = (v: unknown, min: number, max: number): number =>
  typeof v === 'number' && Number.isFinite(v) ? Math.min(Math.max(v, min), max) : min;

/**
 * Rounds before it clamps: 1500 becomes 1504 on the grid and then 1440. What is not a number is
 * passed on as it is and ends at `min`.
 */
export const snapResolution = (v: unknown, min: number, max: number): number =>
  clampNum(typeof v === 'number' ? Math.round(v / GRID) * GRID : v, min, max);

export function sanitizeSplashCursorColorHex(input: unknown): string {
  const typed = typeof input === 'string' ? input.trim().toLowerCase() : '';
  // Takes three or six digits with at most one '#', so '##abc' and '#abcde' give the default
  // colour.
  const digits = /^#?([0-9a-f]{3}|[0-9a-f]{6})$/.exec(typed)?.[1];
  if (!digits) return DEFAULT_SPLASH_CURSOR_CONFIG.COLOR;
  // Short colours have each digit doubled: 'f0a' becomes '#ff00aa'.
  return `#${digits.length === 3 ? digits.replace(/./g, '$&$&') : digits}`;
}

/** Accepts a configuration from a stored record, where any member may be of any kind. */
export function sanitizeSplashCursorConfig(config: { [K in keyof SplashCursorConfig]: unknown }): SplashCursorConfig {
  // An unusable number ends at the lower limit, not at the default: a `PRESSURE` of 'much' gives
  // 0.01 and not 0.1.
  const within = (name: keyof typeof LIMITS) => clampNum(config[name], ...LIMITS[name]);
  const snapped = (name: keyof typeof LIMITS) => snapResolution(config[name], ...LIMITS[name]);
  // Only real booleans count; a 1 gives the default.
  const flag = (name: 'SHADING' | 'RAINBOW_MODE') => {
    const value = config[name];
    return typeof value === 'boolean' ? value : DEFAULT_SPLASH_CURSOR_CONFIG[name];
  };
  // Members are named one by one, so unknown ones are dropped. Rounding after the clamp stays
  // within the limits, as those of the two rounded members are whole: 12.5 iterations become 13.
  return {
    SIM_RESOLUTION: snapped('SIM_RESOLUTION'),
    DYE_RESOLUTION: snapped('DYE_RESOLUTION'),
    CAPTURE_RESOLUTION: snapped('CAPTURE_RESOLUTION'),
    DENSITY_DISSIPATION: within('DENSITY_DISSIPATION'),
    VELOCITY_DISSIPATION: within('VELOCITY_DISSIPATION'),
    PRESSURE: within('PRESSURE'),
    PRESSURE_ITERATIONS: Math.round(within('PRESSURE_ITERATIONS')),
    CURL: within('CURL'),
    SPLAT_RADIUS: within('SPLAT_RADIUS'),
    SPLAT_FORCE: within('SPLAT_FORCE'),
    SHADING: flag('SHADING'),
    COLOR_UPDATE_SPEED: Math.round(within('COLOR_UPDATE_SPEED')),
    RAINBOW_MODE: flag('RAINBOW_MODE'),
    COLOR: sanitizeSplashCursorColorHex(config.COLOR),
  };
}

/**
 * A member that is present but undefined still covers its default, and a number then falls to its
 * lower limit.
 */
export const sanitizePartialSplashCursor = (partial: object): SplashCursorConfig =>
  sanitizeSplashCursorConfig({ ...DEFAULT_SPLASH_CURSOR_CONFIG, ...partial });

/**
 * A new object at each call, so that no caller holds the shared defaults themselves.
 */
export const cloneSplashCursorDefaults = (): SplashCursorConfig => sanitizePartialSplashCursor({});
