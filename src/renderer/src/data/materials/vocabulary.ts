/** What kind of thing a user's material is. */
export const MaterialType = {
  /** Program text that paints light. */
  hybridMusicPreset: 1,
  /** Shapes and keyframes. */
  materialData: 2,
} as const;
/**
 * Shares its name with the constant, so one import brings both the values and the type 1 | 2.
 */
export type MaterialType = (typeof MaterialType)[keyof typeof MaterialType];

export const NetworkMaterialSortType = { latest: 1, hot: 2, recommend: 3 } as const;
export type NetworkMaterialSortType = (typeof NetworkMaterialSortType)[keyof typeof NetworkMaterialSortType];

/**
 * `rejected` has the value 0, so a test for truth would confuse it with an absent status.
 */
export const NetWorkMaterialStatus = {
  rejected: { value: 0, label: '拒绝' },
  Pending: { value: 1, label: '待审核' },
  approved: { value: 2, label: '审核通过' },
  shelved: { value: 3, label: '上架' },
  unshelved: { value: 4, label: '下架' },
} as const;
/**
 * Takes only the `value` of each entry, a number from 0 to 4, not the entry with its label.
 */
export type NetWorkMaterialStatus = (typeof NetWorkMaterialStatus)[keyof typeof NetWorkMaterialStatus]['value'];

/**
 * `rejectReasonLabel` searches by `value`, so two entries must not share one: the first would win.
 */
export const NetWorkMaterialRejectReason = {
  CONTENT_POLICY: { value: 1, label: '内容不符合平台规范' },
  DUPLICATE: { value: 2, label: '重复或与已有素材高度相似' },
  QUALITY: { value: 3, label: '质量或完成度不达标' },
} as const;

/** By official score. */
export const MaterialScoreTierTag = {
  1: { label: '实用精选', tone: 'amber' },
  2: { label: '爆款潜力', tone: 'rose' },
  3: { label: '镇站之宝', tone: 'violet' },
} as const;
/**
 * The whole entry with `label` and `tone`, unlike the status type above. The scores are the keys
 * of the table.
 */
export type MaterialScoreTierTag = (typeof MaterialScoreTierTag)[keyof typeof MaterialScoreTierTag];

export const FEEDBACK_MAX_IMAGES = 5;

/** The steps that a submitted material goes through. */
export const PIPELINE = [
  { label: '提交', desc: '同步至云端' },
  { label: '审核', desc: '内容与规范' },
  { label: '上架', desc: '进入网络库' },
] as const;
