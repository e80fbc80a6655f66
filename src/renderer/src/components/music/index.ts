export * from './MusicEffect';
export * from './useMusicLight';
