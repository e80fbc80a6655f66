import { create } from 'zustand';

interface PreviewDevices {
  /** The keyboards on the stage of the material preview; each change makes a new set. */
  previewDeviceIds: ReadonlySet<string>;
  /** Those of them that it lights: none while nothing plays, and none whose lights nobody knows. */
  litDeviceIds: ReadonlySet<string>;
  /** Somebody needed them alone: they get no frames until the preview is shown again. */
  pausedDeviceIds: ReadonlySet<string>;
  /** Commands go to a keyboard, and no frames to any. */
  isBatchOpen: boolean;
  registerPreviewDevice(id: string, isLit?: boolean): void;
  unregisterPreviewDevice(id: string): void;
  isDeviceInPreview(id: string): boolean;
  pausePreviewOn(id: string): void;
  resumePreview(): void;
}

const without = (ids: ReadonlySet<string>, id: string) => new Set([...ids].filter((held) => held !== id));

export const usePreviewDeviceStore = create<PreviewDevices>()((set, get) => ({
  previewDeviceIds: new Set(),
  litDeviceIds: new Set(),
  pausedDeviceIds: new Set(),
  isBatchOpen: false,
  registerPreviewDevice: (id, isLit = true) =>
    set(({ previewDeviceIds, litDeviceIds }) => ({
      previewDeviceIds: new Set([...previewDeviceIds, id]),
      litDeviceIds: isLit ? new Set([...litDeviceIds, id]) : without(litDeviceIds, id),
    })),
  unregisterPreviewDevice: (id) =>
    set(({ previewDeviceIds, litDeviceIds, pausedDeviceIds }) => ({
      previewDeviceIds: without(previewDeviceIds, id),
      litDeviceIds: without(litDeviceIds, id),
      pausedDeviceIds: without(pausedDeviceIds, id),
    })),
  isDeviceInPreview: (id) => get().previewDeviceIds.has(id),
  pausePreviewOn: (id) => set(({ pausedDeviceIds }) => ({ pausedDeviceIds: new Set([...pausedDeviceIds, id]) })),
  resumePreview: () => set({ pausedDeviceIds: new Set() }),
}));

/** Whether the preview lights a keyboard now. */
export const isPreviewing = (id: string | null, preview = usePreviewDeviceStore.getState()): boolean =>
  id !== null && preview.litDeviceIds.has(id) && !preview.pausedDeviceIds.has(id);
