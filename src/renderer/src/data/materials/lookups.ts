/*
 * Turns the raw codes and scores of a material into what is shown for them, with a fallback where
 * nothing matches.
 */
import { MaterialScoreTierTag, MaterialType, NetWorkMaterialRejectReason } from './vocabulary';

/** Only the exact scores have a tier. */
export const getMaterialScoreTierTag = (score: unknown): MaterialScoreTierTag | undefined =>
  typeof score === 'number' && Object.hasOwn(MaterialScoreTierTag, score)
    ? MaterialScoreTierTag[score as keyof typeof MaterialScoreTierTag]
    : undefined;

/**
 * An unknown or absent code gives an empty text.
 */
export const rejectReasonLabel = (code: number | undefined): string =>
  Object.values(NetWorkMaterialRejectReason).find(({ value }) => value === code)?.label ?? '';

/**
 * Shifts the score by two and keeps it within 0 to 5: 0 gives 2 stars, 2.7 gives 4, and -3 gives
 * 0.
 */
export const officialScoreToStarDisplayCount = (officialScore: number): number =>
  Math.min(Math.max(Math.floor(officialScore) + 2, 0), 5);

export const isStoredPresetRecord = (record: { type?: unknown }): boolean =>
  record.type === MaterialType.hybridMusicPreset;
