export { FirmwareUpgradeCard } from './card/FirmwareUpgradeCard';
export { FirmwareBootloaderResumeWatcher } from './FirmwareBootloaderResumeWatcher';
export { FirmwareUpgradeNotifier } from './FirmwareUpgradeNotifier';
export { FirmwareUpgradePreflightDialog } from './FirmwareUpgradePreflightDialog';
export { FirmwareUpgradeQuestion } from './FirmwareUpgradeQuestion';
export { FirmwareUploadOverlay } from './overlay/FirmwareUploadOverlay';
export { useConnectedBootloader } from './useConnectedBootloader';
