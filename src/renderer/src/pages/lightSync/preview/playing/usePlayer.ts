import { useState } from 'react';
import type { PresetParams } from '@/data/presets';
import { contentOf } from '@/store/materials';
import { isSame, type ItemName, type Playable } from '../drawer/items';
import type { MaterialPreviewModel } from '../engine';
import { isMusicMaterial, isMusicPreset } from '../engine/needsAudio';

/** Plays things on the stage, and knows which one it is. `onContent` hears of everything new. */
export function usePlayer(preview: MaterialPreviewModel, onContent: () => void) {
  const [playing, setPlaying] = useState<ItemName | null>(null);

  const listen = () => {
    const { isAudioActive, isAudioToggling } = preview.store.getState();
    const { startAudioCapture, toggleAudioCapture } = preview.captures;
    // The last sound may still be ending; one that is being opened is not opened twice.
    if (!isAudioActive) void (isAudioToggling ? startAudioCapture() : toggleAudioCapture());
  };
  const play = (item: Playable, params: PresetParams = {}) => {
    const { id, type, scope } = item;
    if (item.type === 'preset') {
      if (isMusicPreset(item.data)) listen();
      preview.playPreset(item.data, params, scope ?? 'user');
    } else {
      if (isMusicMaterial(item.data)) listen();
      preview.playMaterial(item.data);
    }
    setPlaying((last) => (isSame(last, item) ? last : { id, type, scope }));
    onContent();
  };

  /** What plays may have been edited on another page. */
  const playNewest = (newest: Playable, params?: PresetParams) => {
    const { currentMaterial, currentPreset } = preview.store.getState();
    const isEdited = newest.type === 'material'
      ? currentMaterial?.id === newest.id && contentOf(newest.data) !== contentOf(currentMaterial)
      : currentPreset?.id === newest.id && newest.data._sourceCode !== currentPreset._sourceCode;
    if (isEdited) play(newest, params);
  };
  return { playing, setPlaying, play, playNewest };
}
