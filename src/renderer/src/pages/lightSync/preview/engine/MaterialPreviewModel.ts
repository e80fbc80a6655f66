import type { Material } from '@/apis/service';
import type { PresetParams } from '@/data/presets';
import { Captures } from './Captures';
import { KeyboardModels } from './KeyboardModels';
import { LightSync } from './LightSync';
import { MaterialPlayer } from './MaterialPlayer';
import { PresetPlayer } from './PresetPlayer';
import { PreviewStage } from './PreviewStage';
import { createPreviewStore, type PlayablePreset, type Scope } from './state';

/** Plays one material or preset at a time, on the stage and on the keyboards that lie there. Knows nothing of the page. */
export class MaterialPreviewModel {
  readonly store = createPreviewStore();
  readonly keyboards: KeyboardModels = new KeyboardModels(() => this.stage.kit);
  readonly stage = new PreviewStage(this.store, this.keyboards.registry);
  readonly materials = new MaterialPlayer(this.store, this.stage);
  readonly presets = new PresetPlayer(this.store, this.stage);
  readonly captures = new Captures(this.store);
  readonly lightSync = new LightSync(this.store, this.stage, this.keyboards, this.presets);

  constructor() {
    this.store.subscribe(({ isAudioActive, currentMaterial, hasMusicElements }, before) => {
      if (isAudioActive === before.isAudioActive) return;
      if (isAudioActive && currentMaterial && hasMusicElements) this.materials.startAudioResponseLoop();
      else this.materials.stopAudioResponseLoop();
    });
  }

  playMaterial = (material: Material): void => {
    this.presets.unloadImperativePreset();
    this.materials.loadMaterialForPreview(material);
    this.materials.playAnimation();
  };

  /** Whether it plays now; nothing plays otherwise. */
  playPreset = (preset: PlayablePreset, params: PresetParams, scope: Scope): boolean => {
    this.materials.pauseAnimation();
    this.materials.stopAudioResponseLoop();
    this.materials.clearObjects();
    return this.presets.loadHybridPreset(preset, params, scope);
  };

  /** Nobody listens any more either. */
  clear = (): void => {
    this.presets.unloadImperativePreset();
    this.materials.clearPreview();
    if (this.store.getState().isAudioActive) void this.captures.stopAudioCapture();
  };

  /** Ends everything that goes on by itself; keyboards end with whoever put them here. */
  close = (): void => {
    this.materials.pauseAnimation();
    this.materials.stopAudioResponseLoop();
    this.presets.unloadImperativePreset();
    void this.captures.stopAudioCapture();
  };
}
