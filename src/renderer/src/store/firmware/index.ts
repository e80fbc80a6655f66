export {
  type BootloaderCandidate,
  type BootloaderConnection,
  isDeviceInBootloader,
  listBootloaderCandidates,
} from './bootloaders';
export { checkForFirmware, resumeInBootloader } from './offers';
export * from './steps';
export { keyboardToUpgrade, upgradeFirmware } from './upgrade';
export * from './upgradeSession';
