export * from './MusicEffect';
export * from './RunningMusic';
export * from './useMusicLight';
