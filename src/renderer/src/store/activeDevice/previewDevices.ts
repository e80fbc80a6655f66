import { create } from 'zustand';

interface PreviewDevices {
  /** The keyboards on which the material preview plays; each change makes a new set. */
  previewDeviceIds: ReadonlySet<string>;
  /** Those of them that it lights. The others are only drawn: nobody knows where their lights are. */
  litDeviceIds: ReadonlySet<string>;
  pendingRemovalId: string | null;
  /** While either is true the preview neither samples nor sends frames. This one lasts until the preview is shown again. */
  pausePreviewSync: boolean;
  /** Commands go to a keyboard. */
  isBatchOpen: boolean;
  registerPreviewDevice(id: string, isLit?: boolean): void;
  unregisterPreviewDevice(id: string): void;
  isDeviceInPreview(id: string): boolean;
  requestRemoveFromPreview(id: string): void;
  clearPendingRemoval(): void;
  setPausePreviewSync(paused: boolean): void;
}

const without = (ids: ReadonlySet<string>, id: string) => new Set([...ids].filter((held) => held !== id));

export const usePreviewDeviceStore = create<PreviewDevices>()((set, get) => ({
  previewDeviceIds: new Set(),
  litDeviceIds: new Set(),
  pendingRemovalId: null,
  pausePreviewSync: false,
  isBatchOpen: false,
  registerPreviewDevice: (id, isLit = true) =>
    set(({ previewDeviceIds, litDeviceIds }) => ({
      previewDeviceIds: new Set([...previewDeviceIds, id]),
      litDeviceIds: isLit ? new Set([...litDeviceIds, id]) : without(litDeviceIds, id),
    })),
  unregisterPreviewDevice: (id) =>
    set(({ previewDeviceIds, litDeviceIds }) => ({
      previewDeviceIds: without(previewDeviceIds, id),
      litDeviceIds: without(litDeviceIds, id),
    })),
  isDeviceInPreview: (id) => get().previewDeviceIds.has(id),
  requestRemoveFromPreview: (pendingRemovalId) => set({ pendingRemovalId }),
  clearPendingRemoval: () => set({ pendingRemovalId: null }),
  setPausePreviewSync: (pausePreviewSync) => set({ pausePreviewSync }),
}));
