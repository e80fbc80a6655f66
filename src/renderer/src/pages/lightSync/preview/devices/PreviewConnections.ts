import { createStore } from 'zustand/vanilla';
import { getDongleAndKeyboardStatus } from '@/apis/areas';
import type { DeviceInfo } from '@/apis/hid';
import { deviceManager } from '@/apis/hid';
import { getPreviewDeviceLabel } from '@/components/devices';
import { isDonglePid } from '@/data/deviceConfig';
import { isPreviewing, useActiveDeviceStore, usePreviewDeviceStore } from '@/store/activeDevice';
import { showsNoMusic, useLightStore } from '@/store/device';
import { connectAuthorizedDeviceByIndex } from '@/store/session';
import { inLine } from '@shared/promises';
import type { MaterialPreviewModel } from '../engine';
import { uiDeviceIds } from './uiDeviceIds';

interface Devices {
  /** Every keyboard that may be opened, and the id of each. */
  devices: readonly DeviceInfo[];
  ids: readonly string[];
  labels: readonly string[];
  /** Also of those that are away: they are on the stage again as soon as they are back. */
  selectedDeviceIds: readonly string[];
}

/** From one look at a keyboard that sleeps behind its receiver to the next, in ms. */
const NEXT_LOOK = 5000;

/** Opens the keyboards that the user selected and lays them on the stage, whatever the device pages work on. */
export class PreviewConnections {
  readonly store = createStore<Devices>(() => ({ devices: [], ids: [], labels: [], selectedDeviceIds: [] }));
  /** Ids of open connections to ids of the stage. */
  private readonly deviceIdMapping = new Map<string, string>();
  /** Keyboards that somebody needed alone when they went, by their ids of the stage: in another port they have other paths. */
  private readonly pausedIds = new Set<string>();
  private readonly idsOf: ReturnType<typeof uiDeviceIds>;
  private readonly line = inLine();
  private stopLightSync: (() => void) | undefined;
  private nextLook: ReturnType<typeof setTimeout> | undefined;
  private hasAutoSelected = false;
  private isPageShown = false;
  private isShown = true;
  private isPlaying = false;

  constructor(private readonly preview: MaterialPreviewModel) {
    this.idsOf = uiDeviceIds((id) => this.isSelected(id) && !preview.keyboards.registry.has(id));
  }

  /** Returns what ends it all; connections stay open. */
  open = (): () => void => {
    const stops = [
      deviceManager.onDeviceDisconnect((actualId) => this.takeAway(actualId)),
      usePreviewDeviceStore.subscribe(() => {
        // Music gives way to what plays on its keyboard. One that it comes along to is read first, which is told here too.
        const { connectedDeviceId } = useActiveDeviceStore.getState();
        if (isPreviewing(connectedDeviceId) && !showsNoMusic()) useLightStore.getState().closeMusicService();
        this.followWatchers();
      }),
    ];
    return () => {
      stops.forEach((stop) => stop());
      this.store.setState({ selectedDeviceIds: [] });
      [...this.preview.keyboards.registry.keys()].forEach(this.preview.keyboards.removeKeyboardDevice);
      const { previewDeviceIds, unregisterPreviewDevice } = usePreviewDeviceStore.getState();
      previewDeviceIds.forEach(unregisterPreviewDevice);
      this.deviceIdMapping.clear();
      this.hasAutoSelected = false;
      this.followModels();
    };
  };

  setDevices(devices: readonly DeviceInfo[]): void {
    const ids = this.idsOf(devices);
    this.store.setState({ devices, ids, labels: devices.map(getPreviewDeviceLabel) });
    const isFirst = !this.hasAutoSelected && ids.length > 0;
    this.hasAutoSelected ||= isFirst;
    void this.handleDeviceSelectionChange(isFirst ? ids : this.store.getState().selectedDeviceIds);
  }

  /** Changes follow one another; the last one counts. */
  handleDeviceSelectionChange = (selectedDeviceIds: readonly string[]): Promise<void> => {
    this.store.setState({ selectedDeviceIds });
    return this.line(() => this.followSelection());
  };

  /** Behind other pages what plays goes on for the keyboards that show it. */
  follow(isPageShown: boolean, isInSight: boolean, isPlaying: boolean): void {
    if (isPageShown && !this.isPageShown) {
      // Whoever needed a keyboard alone is done with it.
      this.pausedIds.clear();
      usePreviewDeviceStore.getState().resumePreview();
    }
    this.isPageShown = isPageShown;
    this.isShown = isPageShown && isInSight;
    this.isPlaying = isPlaying;
    this.followModels();
  }

  /** For new content. */
  restartLightSyncLoopIfActive = (): void => {
    this.stopLightSync?.();
    this.stopLightSync = undefined;
    this.followModels();
  };

  private isSelected = (id: string) => this.store.getState().selectedDeviceIds.includes(id);

  private async followSelection(): Promise<void> {
    const { registry, removeKeyboardDevice } = this.preview.keyboards;
    for (const id of [...registry.keys()].filter((shown) => !this.isSelected(shown))) {
      removeKeyboardDevice(id);
      const actualId = [...this.deviceIdMapping].find(([, uiId]) => uiId === id)?.[0];
      if (actualId !== undefined) usePreviewDeviceStore.getState().unregisterPreviewDevice(actualId);
    }
    for (const id of this.store.getState().selectedDeviceIds) {
      if (registry.has(id) || !this.isSelected(id)) continue;
      await this.connect(id).catch((error) => console.error('[PreviewConnections] 连接/创建预览设备失败:', id, error));
      this.followModels();
    }
    this.followModels();
  }

  private async connect(id: string): Promise<void> {
    const { devices, ids } = this.store.getState();
    const index = ids.indexOf(id);
    if (index < 0) return;
    const actualId = await connectAuthorizedDeviceByIndex(devices[index], index, { skipSyncCompanion: true });
    const device = deviceManager.getDevice(actualId);
    if (device && isDonglePid(devices[index].productId) && !(await getDongleAndKeyboardStatus(device))) {
      // To read it would hold up the light of all others, and tell nothing.
      clearTimeout(this.nextLook);
      this.nextLook = setTimeout(() => void this.line(() => this.followSelection()), NEXT_LOOK);
      return;
    }
    this.deviceIdMapping.set(actualId, id);
    // Whoever chooses another keyboard meanwhile leaves this one open.
    const { registerPreviewDevice, unregisterPreviewDevice, pausePreviewOn } = usePreviewDeviceStore.getState();
    registerPreviewDevice(actualId, false);
    if (this.pausedIds.has(id)) pausePreviewOn(actualId);
    const { registry, createKeyboardDevice, removeKeyboardDevice } = this.preview.keyboards;
    const model = await createKeyboardDevice(id, devices[index], actualId);
    registry.set(id, model);
    // Pulled out or deselected while it was read.
    if (this.isSelected(id) && deviceManager.getDevice(actualId)) return;
    removeKeyboardDevice(id);
    unregisterPreviewDevice(actualId);
  }

  private takeAway(actualId: string): void {
    const { pausedDeviceIds, unregisterPreviewDevice } = usePreviewDeviceStore.getState();
    const id = this.deviceIdMapping.get(actualId);
    if (id !== undefined) {
      if (!this.isPageShown && pausedDeviceIds.has(actualId)) this.pausedIds.add(id);
      this.preview.keyboards.removeKeyboardDevice(id);
    }
    this.deviceIdMapping.delete(actualId);
    unregisterPreviewDevice(actualId);
    this.followModels();
  }

  private followModels(): void {
    // Whoever just looks at the stage keeps his music, and is asked nothing.
    for (const { actualDeviceId: id } of this.preview.keyboards.registry.values())
      if (id !== undefined) usePreviewDeviceStore.getState().registerPreviewDevice(id, this.isPlaying);
    this.followWatchers();
  }

  /** What neither the page nor a keyboard shows stands still, and nobody listens or films for it. */
  private followWatchers(): void {
    const models = [...this.preview.keyboards.registry.values()];
    const isWatched = this.isShown || models.some(({ actualDeviceId = null }) => isPreviewing(actualDeviceId));
    this.preview.setWatched(isWatched);
    if (isWatched && models.length) this.stopLightSync ??= this.preview.lightSync.startLightSyncLoop();
    else {
      this.stopLightSync?.();
      this.stopLightSync = undefined;
    }
  }
}
