/*
 * Holds the stage and the 2D canvas beneath it, each null until the page hands over its element.
 * The lock ratio lives in the store: a new stage copies it from there, and a toggle writes it to
 * both. Events of the editor come back as the place beside the selected keyboard.
 */
import { EditorEvent, HANDLE_EVENTS, openStage, type Stage, STAGE_SIZE } from '@/components/stage';
import type { KeyboardModels } from './KeyboardModels';
import type { PreviewStore } from './state';

const MODEL = 'keyboard-device-';

/** The pictures of presets, shapes over them, and keyboards over both. Only the keyboards have handles. */
export class PreviewStage {
  kit: Stage | null = null;
  overlay: CanvasRenderingContext2D | null = null;

  constructor(private readonly store: PreviewStore, private readonly models: KeyboardModels['registry']) {}

  initStage = (container: HTMLElement): void => {
    this.destroyStage();
    this.kit = openStage(container);
    this.kit.editor.config.lockRatio = this.store.getState().lockRatioState;
    this.kit.editor.on([EditorEvent.SELECT, ...HANDLE_EVENTS], () => this.followTarget());
  };

  /** The surface under the stage, on which presets draw. */
  initOverlayCanvas = (canvas: HTMLCanvasElement | null): void => {
    if (canvas) Object.assign(canvas, STAGE_SIZE);
    this.overlay = canvas && canvas.getContext('2d', { willReadFrequently: true });
  };

  destroyStage = (): void => {
    // The field is emptied first, so an editor event raised during close finds no target and only
    // clears activeDeviceOverlay.
    const { kit } = this;
    this.kit = null;
    kit?.close();
  };

  clearOverlay = () => this.overlay?.clearRect(0, 0, STAGE_SIZE.width, STAGE_SIZE.height);

  toggleLockRatio = (): void => {
    const lockRatioState = !this.store.getState().lockRatioState;
    if (this.kit) this.kit.editor.config.lockRatio = lockRatioState;
    this.store.setState({ lockRatioState });
  };

  private followTarget(): void {
    const name = this.kit?.editor.target && (this.kit.editor.target as { name?: string }).name;
    // A target named "keyboard-device-7" gives "7"; no target, another name or an unregistered id
    // ends in a null overlay.
    const deviceId = name?.startsWith(MODEL) ? name.slice(MODEL.length) : null;
    const model = deviceId === null ? undefined : this.models.get(deviceId);
    if (!model) return this.store.setState({ activeDeviceOverlay: null });
    const { x = 0, y = 0, scaleX = 1 } = model.container;
    // With x 100, a box 400 wide and scaleX 0.5, right is 300.
    this.store.setState({
      activeDeviceOverlay: { deviceId: model.id, right: x + model.box.width * scaleX, top: y },
    });
  }
}
