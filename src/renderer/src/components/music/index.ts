export * from './MusicEffect';
export * from './RunningMusic';
export * from './useMusicLight';
export { useWhatIsMissing } from './useMusicKeys';
