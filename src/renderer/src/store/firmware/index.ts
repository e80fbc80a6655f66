export {
  type BootloaderCandidate,
  type BootloaderConnection,
  isDeviceInBootloader,
  listBootloaderCandidates,
  ToldError,
} from './bootloaders';
export { checkForFirmware, resumeInBootloader } from './offers';
export { endWaiting, untilReplugged } from './replug';
export * from './steps';
export { keyboardToUpgrade, upgradeFirmware } from './upgrade';
export * from './upgradeSession';
