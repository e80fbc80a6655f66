import { isHostCapture } from '@/apis/capture';
import type { Material } from '@/apis/service';
import type { PresetParams } from '@/data/presets';
import { Captures } from './Captures';
import { KeyboardModels } from './KeyboardModels';
import { LightSync } from './LightSync';
import { MaterialPlayer } from './MaterialPlayer';
import { needsAudio } from './needsAudio';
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

  private isWatched = true;
  /** It listened before it came to rest. */
  private hasListened = false;

  constructor() {
    this.store.subscribe(({ isAudioActive }, before) => {
      if (isAudioActive === before.isAudioActive) return;
      // Something else was chosen before its sound was there.
      if (isAudioActive && !this.listens()) return void this.captures.stopAudioCapture();
      if (this.isWatched) this.followSound();
      else this.rest();
    });
  }

  plays(): boolean {
    const { currentMaterial, currentPreset } = this.store.getState();
    return currentMaterial !== null || currentPreset !== null;
  }

  /** Who would be asked again with the next preset is heard through those that have no use for it. */
  private listens(): boolean {
    const state = this.store.getState();
    return needsAudio(state) || (state.currentPreset !== null && !isHostCapture());
  }

  private endUnusedSound(): void {
    if (this.store.getState().isAudioActive && !this.listens()) void this.captures.stopAudioCapture();
  }

  /** What nobody sees, on no screen and no keyboard, stands still until somebody does. */
  setWatched = (isWatched: boolean): void => {
    if (isWatched === this.isWatched) return;
    this.isWatched = isWatched;
    if (!isWatched) return this.rest();
    if (this.hasListened && this.listens()) void this.captures.startAudioCapture();
    this.hasListened = false;
    if (isHostCapture()) this.presets.captures?.setResting(false);
    this.followSound();
    this.materials.wake();
    this.presets.startImperativePresetLoop();
  };

  playMaterial = (material: Material): void => {
    this.presets.unloadImperativePreset();
    this.materials.loadMaterialForPreview(material);
    this.materials.playAnimation();
    this.endUnusedSound();
    if (!this.isWatched) this.rest();
  };

  /** Whether it plays now; nothing plays otherwise. */
  playPreset = (preset: PlayablePreset, params: PresetParams, scope: Scope): boolean => {
    this.materials.pauseAnimation();
    this.materials.stopAudioResponseLoop();
    this.materials.clearObjects();
    const isPlaying = this.presets.loadHybridPreset(preset, params, scope);
    this.endUnusedSound();
    if (!this.isWatched) this.rest();
    return isPlaying;
  };

  private rest(): void {
    this.followSound();
    this.materials.rest();
    this.presets.stopImperativePresetLoop();
    // The user would be asked again.
    if (!isHostCapture()) return;
    this.presets.captures?.setResting(true);
    if (this.store.getState().currentPreset?.requires?.screen) void this.captures.stopScreenCapture();
    if (!this.store.getState().isAudioActive) return;
    this.hasListened = true;
    void this.captures.stopAudioCapture();
  }

  private followSound(): void {
    const { isAudioActive, currentMaterial, hasMusicElements } = this.store.getState();
    if (this.isWatched && isAudioActive && currentMaterial && hasMusicElements) this.materials.startAudioResponseLoop();
    else this.materials.stopAudioResponseLoop();
  }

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
