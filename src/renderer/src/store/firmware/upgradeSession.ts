import { create } from 'zustand';
import { hidReadFirmwareVersionString } from '@/apis/firmware';
import { getActiveDevice } from '@/store/activeDevice';
import { lightUsers, stopLightUsers } from '@/store/device';

/** What lights the keyboard and must stop first. */
export type PreflightConflict = 'music' | 'preview';

export interface UpgradeTarget {
  vendorId: number;
  productId: number;
}

/** What the device service offers for one keyboard. */
export const noOffer = {
  /** Address of the image; empty when nothing is offered. */
  firmwareUrl: '',
  /** The product that the image is for. */
  firmwareProductId: 0,
  /** The keyboard behind the receiver, 0 when none. */
  upgradeRealProductId: 0,
  /** Whether the service has said what there is. Until then nobody knows. */
  isAnswered: false,
  /** It hangs on the receiver, and takes firmware over its cable only. */
  upgradeRequiresWired: false,
};

const idle = {
  ...noOffer,
  /** The overlay is open and its procedure runs. */
  showUploadOverlay: false,
  /** The keyboard has left its firmware, and a new one is being written. */
  firmwareUploading: false,
  /** Whether the user is asked if the keyboard's settings may go. */
  isAsking: false,
  showPreflightDialog: false,
  preflightConflicts: [] as readonly PreflightConflict[],
  /** A keyboard that was found in its bootloader. */
  upgradeTargetMeta: undefined as UpgradeTarget | undefined,
};

interface FirmwareUpgradeActions {
  setFirmwareUploading(firmwareUploading: boolean): void;
  resetUpgradeUi(): void;
  /** Never fails: a version that cannot be read is empty. */
  refreshFirmwareVersion(): Promise<void>;
  setAsking(isAsking: boolean): void;
  /** Asks first when something lights the keyboard. */
  requestStartUpgrade(): void;
  confirmPreflightAndStart(): void;
  cancelPreflight(): void;
}

const noDialog = { isAsking: false, showPreflightDialog: false, preflightConflicts: [] };

function computePreflightConflicts(): PreflightConflict[] {
  const users = lightUsers();
  return (['music', 'preview'] as const).filter((name) => users[name]);
}

/** The upgrade of a keyboard's firmware, from its offer to its end. */
export const useFirmwareUpgradeSession = create<
  typeof idle & { firmwareVersion: string; newVersion: string; explainText: string } & FirmwareUpgradeActions
>()((set, get) => ({
  ...idle,
  /** Of the connected keyboard, as "1.05"; empty when unread. */
  firmwareVersion: '',
  newVersion: '',
  explainText: '',

  setFirmwareUploading: (firmwareUploading) => set({ firmwareUploading }),
  resetUpgradeUi: () => set(idle),
  refreshFirmwareVersion: async () => {
    const device = getActiveDevice();
    const firmwareVersion = device ? await hidReadFirmwareVersionString(device).catch(() => '') : '';
    if (device === getActiveDevice()) set({ firmwareVersion });
  },
  setAsking: (isAsking) => set({ isAsking }),
  requestStartUpgrade: () => {
    if (isUpgradeRunning(get())) return;
    const preflightConflicts = computePreflightConflicts();
    if (preflightConflicts.length) set({ showPreflightDialog: true, preflightConflicts });
    else get().confirmPreflightAndStart();
  },
  confirmPreflightAndStart: () => {
    void stopLightUsers();
    set({ ...noDialog, showUploadOverlay: true });
  },
  cancelPreflight: () => set(noDialog),
}));

type Session = ReturnType<typeof useFirmwareUpgradeSession.getState>;

export const isUpgradeRunning = (
  { firmwareUploading, showUploadOverlay }: Session = useFirmwareUpgradeSession.getState(),
) => firmwareUploading || showUploadOverlay;
