/** What the user can choose from. The codes of the speed steps are in `shared/keyboard/light.ts`. */

/** The groups of effects in their order; `value` is the `type` of their entries. */
export const lightType = [
  { value: 0, label: '动态光效' },
  { value: 1, label: '互动灯效' },
  { value: 2, label: '自定义灯效' },
] as const;

/** Colours that keyboards show well, in the order of the spectrum. */
export const quickColors = [
  { color: '#ff3b30' },
  { color: '#ff8a1f' },
  { color: '#fff000' },
  { color: '#38d65a' },
  { color: '#22d3ee' },
  { color: '#3b6cff' },
  { color: '#b04dff' },
  { color: '#ffffff' },
] as const;

/** Two colours between which a key fades. */
export const gradientList = [
  { id: 0, gradient: 'linear-gradient(90deg, #ff5fa8, #ff2d2d)' },
  { id: 1, gradient: 'linear-gradient(90deg, #ffe600, #2fd05a)' },
  { id: 2, gradient: 'linear-gradient(90deg, #22e0ee, #2f5bff)' },
  { id: 3, gradient: 'linear-gradient(90deg, #8df08a, #ff9a2e, #8a8f98)' },
] as const;
