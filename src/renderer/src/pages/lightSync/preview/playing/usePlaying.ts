import { useCallback, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { useStore } from 'zustand';
import type { PresetParams } from '@/data/presets';
import { turns } from '@/lib/newest';
import { appToast } from '@/locales/appToast';
import { useUserStore } from '@/store/user';
import { isSame, type ItemName } from '../drawer/items';
import { chosenOf, hasEndedPage, type MaterialPreviewModel } from '../engine';
import { lastPlayed } from './lastPlayed';
import { useItems, useNamed } from './useItems';
import { useMemory } from './useMemory';
import { usePlayer } from './usePlayer';
import { useRoute } from './useRoute';

/**
 * Decides what plays: what the way to the page names, what the user picks in the drawer, or else what played last.
 * `onContent` hears of everything new.
 */
export function usePlaying(preview: MaterialPreviewModel, onContent: () => void) {
  const { isHere, isOld, route, replaceRoute, leaveForLibrary } = useRoute();
  const memory = useMemory();
  const { playing, setPlaying, play, playNewest } = usePlayer(preview, onContent);
  const currentPreset = useStore(preview.store, (state) => state.currentPreset);
  const items = useItems(playing?.scope === 'network' && currentPreset?.id === playing.id ? currentPreset : null);
  const [choices] = useState(turns);

  const { source, scope = 'user', stopped } = route;
  const id = source === 'preset' ? route.presetId : route.materialId;
  const asked = useMemo((): ItemName | null => (source && id ? { id, type: source, scope } : null), [
    id,
    source,
    scope,
  ]);
  const found = useNamed(asked, items);
  const playingItem = useNamed(playing, items);

  const stop = useCallback(() => {
    preview.clear();
    setPlaying(null);
  }, [preview, setPlaying]);
  /** What somebody saved leaves with them, and so does the network library. */
  const stopFor = useEffectEvent((leaving: string) => {
    if (playing && (playing.scope !== 'network' || leaving)) stop();
  });
  const userId = useUserStore((user) => user.userInfo.id);
  useEffect(() => () => stopFor(userId), [userId]);

  /** What plays may be edited on another page, or deleted: the keyboards show it at once. */
  const followRecord = useEffectEvent(() => {
    if (playing && playingItem) playNewest(playingItem, memory?.get(playing.id));
    else if (playing && playing.scope !== 'network') stop();
  });
  useEffect(() => followRecord(), [playingItem?.data]);

  /** Gives way to whatever the user chooses meanwhile. */
  const restore = async () => {
    const isNewest = choices();
    const last = await lastPlayed();
    if (last && isNewest()) play(last.item, last.params);
  };

  /** What played last goes on when the program starts. What is ended after that stays so. */
  const isStart = useRef(true);
  const follow = useEffectEvent(() => {
    const isFirst = isStart.current;
    isStart.current = false;
    if (stopped || !memory) return;
    if (!asked) {
      if (isFirst) void restore().catch((error) => console.error('[Preview] 恢复最后素材失败:', error));
      return;
    }
    choices();
    if (!found) {
      if (asked.type === 'material') appToast.error('toast.materialNotFound');
      return leaveForLibrary();
    }
    if (isOld && hasEndedPage(asked.id)) return replaceRoute({ stopped: true, scope });
    // The way back leads to what plays already.
    if (!isOld || !isSame(playing, asked)) play(found, memory.get(asked.id) ?? route.savedParams);
  });
  const isReady = memory !== null;
  useEffect(() => {
    if (isHere && isReady) follow();
  }, [isHere, isReady, route]);

  const isIdle = useStore(preview.store, (state) => !state.currentMaterial && !state.currentPreset);
  /** A preset that could not be loaded, or was ended. */
  const noteEnd = useEffectEvent(() => {
    if (!playing || preview.plays()) return;
    setPlaying(null);
    replaceRoute({ stopped: true, scope: playing.scope });
  });
  // The address is that of the page that is shown.
  useEffect(() => {
    if (isIdle && isHere) noteEnd();
  }, [isIdle, isHere]);

  const playingScope = playing ? playing.scope : asked?.scope ?? route.scope;
  /** What plays can be stopped here, also where it is not in the user's own list. */
  const shownItems = useMemo(() => {
    const foreign = scope === 'user' && items.network.find((item) => isSame(playing, item));
    return foreign ? [foreign, ...items.user] : items[scope];
  }, [items, playing, scope]);

  const switchTo = useCallback((item: ItemName) => {
    choices();
    if (isSame(playing ?? (stopped ? null : asked), item)) {
      stop();
      return replaceRoute({ stopped: true, scope });
    }
    preview.materials.stopAudioResponseLoop();
    setPlaying(item);
    const named = item.type === 'preset'
      ? { presetId: item.id, savedParams: memory?.get(item.id) }
      : { materialId: item.id };
    replaceRoute({ ...named, source: item.type, scope: item.scope });
  }, [asked, choices, memory, playing, preview, replaceRoute, scope, setPlaying, stop, stopped]);

  const changeParams = useCallback((changes: PresetParams) => {
    preview.presets.updatePresetParams(changes);
    const { currentPreset, presetParams } = preview.store.getState();
    if (currentPreset) memory?.set(currentPreset.id, chosenOf(currentPreset, presetParams));
  }, [memory, preview]);

  return {
    /** The side of the library that the drawer shows. */
    items: shownItems,
    playing: playing ?? asked,
    playingScope,
    title: (found ?? playingItem)?.data.name,
    /** Something was asked for and nothing plays yet. */
    isLoading: !stopped && asked !== null && !playing,
    switchTo,
    changeParams,
  };
}
