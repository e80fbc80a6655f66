/*
 * Keeps the worker and the light engine in step with the stores while the music service is open,
 * and draws nothing itself. Following is mounted only for that time; it loads the product's
 * settings, says which keyboard plays, and posts the config whenever it changes.
 */
import { useEffect, useMemo } from 'react';
import { useActiveDeviceStore, useDeviceInfoStore } from '@/store/activeDevice';
import { useLightStore } from '@/store/device';
import { paramOf, useMusicStore } from '@/store/music';
import type { MusicWorkerConfig } from '@/workers/music/protocol';
import { configureMusic, playOn } from './musicService';
import { useMusicKeys, useWhatIsMissing } from './useMusicKeys';

function useMusicConfig(): MusicWorkerConfig {
  const keys = useMusicKeys();
  const settings = useMusicStore();
  // The store is read whole, so a change to any part of its state makes a new config, which the
  // effect below then posts.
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

function Following() {
  const { _productId: productId, deviceType } = useDeviceInfoStore((state) => state.deviceInfoData);
  const musicWorker = useLightStore((state) => state.musicWorker);
  const keyboard = useActiveDeviceStore((state) => state.connectedDeviceId);
  const config = useMusicConfig();
  useWhatIsMissing();
  useEffect(() => {
    useMusicStore.getState().load(productId).catch((error) => console.error('[Music] 设置读取失败:', error));
  }, [productId]);
  // With a null keyboard the music goes on, but no frames are sent out.
  useEffect(() => playOn(keyboard, deviceType), [keyboard, deviceType]);
  // The worker is made only after the service counts as open, so the first call may find none and
  // do nothing. Having musicWorker among the dependencies sends the config again once it exists.
  useEffect(() => configureMusic(config), [config, musicWorker]);
  return null;
}

/** As long as the music runs, the keyboard in use shows it as its user wishes, whichever page and keyboard that is. */
export const RunningMusic = () => useLightStore((state) => state.openMusicService) && <Following />;
