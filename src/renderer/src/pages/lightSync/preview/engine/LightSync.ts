import { paintKeys, readPixels } from '@/components/stage';
import { usePreviewDeviceStore } from '@/store/activeDevice';
import { runTimer } from '@/workers/timers';
import type { KeyboardModels } from './KeyboardModels';
import type { PresetPlayer } from './PresetPlayer';
import type { PreviewStage } from './PreviewStage';

const TICK = 16;

/** Whoever is late leaves out the calls that came meanwhile. */
function unlessBehind(act: () => void): () => void {
  const { port1, port2 } = new MessageChannel();
  let isBehind = false;
  port1.onmessage = () => { isBehind = false; };
  return () => {
    if (isBehind) return;
    isBehind = true;
    // Comes behind all ticks that wait already, and at full pace while the window is hidden.
    port2.postMessage(null);
    act();
  };
}

/** Shows on the keyboards what lies under their keys on the stage. */
export class LightSync {
  constructor(
    private readonly stage: PreviewStage, private readonly models: KeyboardModels, private readonly presets: PresetPlayer,
  ) {}

  startLightSyncLoop = (): (() => void) => runTimer('light-sync', TICK, unlessBehind(this.updateKeyboardLights));

  updateKeyboardLights = (): void => {
    const { kit, overlay } = this.stage;
    if (!kit || usePreviewDeviceStore.getState().pausePreviewSync) return;
    const pixels = this.presets.workerFrame?.data ?? readPixels(kit.app, overlay?.canvas);
    for (const { id, keys, maxIndex } of this.models.registry.values()) {
      window.lightEngine?.syncLightData(paintKeys(keys, pixels, maxIndex), id);
    }
  };
}
