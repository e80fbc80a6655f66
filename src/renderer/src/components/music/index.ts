export * from './MusicEffect';
export * from './RunningMusic';
export * from './useMusicLight';
export { useShowsNoMusic, useWhatIsMissing } from './useMusicKeys';
