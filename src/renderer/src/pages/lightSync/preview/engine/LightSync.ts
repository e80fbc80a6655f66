/*
 * On a timer, takes one picture of the stage and paints the keys of each keyboard that is not
 * paused from it. While something plays, the resulting frames also go to the light engine. A frame
 * from the preset's worker is preferred to reading the stage, and an empty stage counts as all
 * zeros.
 */
import { paintKeys, readPixels, STAGE_SIZE } from '@/components/stage';
import { usePreviewDeviceStore } from '@/store/activeDevice';
import { runTimer, unlessBehind } from '@/workers/timers';
import type { KeyboardModels } from './KeyboardModels';
import type { PresetPlayer } from './PresetPlayer';
import type { PreviewStage } from './PreviewStage';
import type { PreviewStore } from './state';

const TICK = 16;
/** The picture of an empty stage. */
const dark = new Uint8Array(4 * STAGE_SIZE.width * STAGE_SIZE.height);

/** Shows on the keyboards what lies under their keys on the stage. While nothing plays they have their own light. */
export class LightSync {
  constructor(
    private readonly store: PreviewStore,
    private readonly stage: PreviewStage,
    private readonly models: KeyboardModels,
    private readonly presets: PresetPlayer,
  ) {}

  startLightSyncLoop = (): () => void => runTimer('light-sync', TICK, unlessBehind(this.updateKeyboardLights));

  updateKeyboardLights = (): void => {
    const { kit, overlay } = this.stage;
    const { pausedDeviceIds, isBatchOpen } = usePreviewDeviceStore.getState();
    const models = [...this.models.registry.values()].filter(({ actualDeviceId = '' }) =>
      !pausedDeviceIds.has(actualDeviceId)
    );
    // Leaves before the picture is taken, so no pixels are read when no keyboard would use them.
    if (!kit || isBatchOpen || !models.length) return;
    const { currentMaterial, currentPreset } = this.store.getState();
    const isEmpty = !currentMaterial && !currentPreset;
    const pixels = isEmpty ? dark : this.presets.workerFrame?.data ?? readPixels(kit.app, overlay?.canvas);
    for (const { id, keys, maxIndex, actualDeviceId } of models) {
      // Done on an empty stage and for keyboards without a connection too; only the sending below
      // is held back for them.
      const frame = paintKeys(keys, pixels, maxIndex);
      if (!isEmpty && actualDeviceId !== undefined) window.lightEngine?.syncLightData(frame, id);
    }
  };
}
