/*
 * Ties the music mode to a mounted view: it gathers light positions and settings into one config,
 * posts each new one to the worker, and hands back the function that starts the capture. While the
 * service is closed it has the engine drop its scene.
 */
import { useEffect, useMemo, useRef } from 'react';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useLightStore } from '@/store/device';
import { paramOf, useMusicStore } from '@/store/music';
import type { MusicWorkerConfig } from '@/workers/music/protocol';
import { configureMusic, releaseEngine, startCapture } from './musicService';
import { useKeyboardForMusic, useMusicKeys } from './useMusicKeys';

function useMusicConfig(): MusicWorkerConfig {
  const keys = useMusicKeys();
  const settings = useMusicStore();
  return useMemo(() => ({
    ...keys,
    musicMode: settings.musicMode,
    themeColor: paramOf(settings, 'themeColor'),
    heartColor: paramOf(settings, 'heartColor'),
    lightParams: {
      lowAmplitude: paramOf(settings, 'lowAmplitude'),
      midAmplitude: paramOf(settings, 'midAmplitude'),
      highAmplitude: paramOf(settings, 'highAmplitude'),
      brightness: paramOf(settings, 'brightness'),
      smoothness: paramOf(settings, 'smoothness'),
    },
  }), [keys, settings]);
}

function useStoredMusicSettings(): void {
  const productId = useDeviceInfoStore((state) => state.deviceInfoData._productId);
  // Runs again when another product is connected; a failed read is only logged.
  useEffect(() => {
    const { load } = useMusicStore.getState();
    load(productId).catch((error) => console.error('[Music] 设置读取失败:', error));
  }, [productId]);
}

/** Keeps the running mode as the view shows it, and gives what starts it. */
export function useMusic(): () => Promise<void> {
  const isOpen = useLightStore((state) => state.openMusicService);
  const config = useMusicConfig();
  // A start function from an earlier render reads the config through this ref, so it gets the last
  // one committed and not the one it was made with.
  const newest = useRef(config);
  useKeyboardForMusic();
  useStoredMusicSettings();
  useEffect(() => {
    newest.current = config;
    // Does nothing while no worker runs.
    configureMusic(config);
  }, [config]);
  // Whoever else ended the mode knows nothing of what the host keeps for it.
  useEffect(() => {
    // This also runs on mount with the mode closed, and once more after stopCapture has released
    // the engine itself; releaseEngine can be repeated.
    if (!isOpen) releaseEngine();
  }, [isOpen]);
  return () => startCapture(() => newest.current);
}
