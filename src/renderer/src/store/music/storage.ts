/*
 * Reads and writes the music settings in the database, one record for each keyboard model; both
 * savers go through update(), which merges their change into the record.
 */
import { db } from '@/store/database';
import type { MusicSettingsRow, ParamName, StoredParams } from './types';

export const getMusicSettings = (productId: number): Promise<MusicSettingsRow | undefined> =>
  db.musicSettings.get(productId);

/** Changes a model's record in one step, so that two changes never lose each other. */
async function update(productId: number, change: (row: MusicSettingsRow) => Partial<MusicSettingsRow>): Promise<void> {
  await db.transaction('rw', db.musicSettings, async () => {
    // The empty mode means that none was chosen yet.
    const row = await db.musicSettings.get(productId)
      ?? { productId, musicMode: '', musicModeSettings: {}, updatedAt: 0 };
    // Comes last, so a change cannot set its own time.
    await db.musicSettings.put({ ...row, ...change(row), updatedAt: Date.now() });
  });
}

export const saveMusicMode = (productId: number, musicMode: string) => update(productId, () => ({ musicMode }));

/**
 * A first parameter also fixes the mode: '' becomes 'waveform', but a stored 'soundWave' stays.
 */
export const saveMusicModeParams = <Name extends ParamName>(
  productId: number,
  mode: string,
  paramName: Name,
  value: StoredParams[Name],
) => update(productId, ({ musicMode, musicModeSettings }) => ({
  musicMode: musicMode || mode,
  musicModeSettings: { ...musicModeSettings, [mode]: { ...musicModeSettings?.[mode], [paramName]: value } },
}));
