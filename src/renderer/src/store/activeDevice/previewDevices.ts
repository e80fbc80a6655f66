import { create } from 'zustand';

interface PreviewDevices {
  /** The keyboards on which the material preview plays; each change makes a new set. */
  previewDeviceIds: ReadonlySet<string>;
  pendingRemovalId: string | null;
  /** While either is true the preview neither samples nor sends frames. This one lasts until the preview is shown again. */
  pausePreviewSync: boolean;
  /** Commands go to a keyboard. */
  isBatchOpen: boolean;
  registerPreviewDevice(id: string): void;
  unregisterPreviewDevice(id: string): void;
  isDeviceInPreview(id: string): boolean;
  requestRemoveFromPreview(id: string): void;
  clearPendingRemoval(): void;
  setPausePreviewSync(paused: boolean): void;
}

export const usePreviewDeviceStore = create<PreviewDevices>()((set, get) => ({
  previewDeviceIds: new Set(),
  pendingRemovalId: null,
  pausePreviewSync: false,
  isBatchOpen: false,
  registerPreviewDevice: (id) => set({ previewDeviceIds: new Set([...get().previewDeviceIds, id]) }),
  unregisterPreviewDevice: (id) =>
    set({ previewDeviceIds: new Set([...get().previewDeviceIds].filter((held) => held !== id)) }),
  isDeviceInPreview: (id) => get().previewDeviceIds.has(id),
  requestRemoveFromPreview: (pendingRemovalId) => set({ pendingRemovalId }),
  clearPendingRemoval: () => set({ pendingRemovalId: null }),
  setPausePreviewSync: (pausePreviewSync) => set({ pausePreviewSync }),
}));
