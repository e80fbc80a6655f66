/*
 * Builds keyboard models on the scene's stage and sends the colours beneath their keys to
 * connected devices. A model is made from the device's layout and light matrix, or as a plain grid
 * when either cannot be had. Creating one only places it on the stage: updates go through the
 * registry, so a model gets light once its creator has put it there. The loop repeats these
 * updates until the function it returned is called.
 */
import { syncLight } from '@/apis/areas';
import { deviceManager } from '@/apis/hid';
import {
  gridOfKeys,
  type KeyboardModel,
  type KeyPlace,
  makeKeyboard,
  paintKeys,
  placesOfKeys,
  readPixels,
} from '@/components/stage';
import { keyboardLayoutMap } from '@/data/ledLayouts';
import { readLights } from '@/store/device';
import type { Scene } from './Scene';

interface DeviceInfo {
  productId: number;
}

interface KeyboardDevice extends KeyboardModel {
  id: string;
  deviceInfo: DeviceInfo;
  /** The id of its open connection; without one its light stays on the canvas. */
  actualDeviceId?: string;
  cleanup?: () => void;
}

const START = { x: 100, y: 100 };
const FRAME_TIME = 1000 / 60;

/** Models of keyboards that stand over the shapes, and show and stream what lies under their keys. No page shows one yet. */
export class Keyboards {
  /** Whoever creates a model registers it here. */
  readonly registry = new Map<string, KeyboardDevice>();

  constructor(private readonly scene: Scene) {}

  createKeyboardDevice = async (
    id: string,
    deviceInfo: DeviceInfo,
    actualDeviceId?: string,
  ): Promise<KeyboardDevice> => {
    // Fails before the device is asked. The stage may also close during the read; then both
    // placing and the fallback throw, and the caller gets the error.
    this.stage();
    const layout = keyboardLayoutMap[deviceInfo.productId];
    if (!layout) {
      console.warn(`No layout of lights for ${deviceInfo.productId}`);
      return this.createSimpleKeyboardDevice(id, deviceInfo);
    }
    try {
      const { info: { deviceType }, table: matrix } = await readLights(actualDeviceId ?? '');
      console.log(`The light matrix has ${matrix.length} bytes, device type ${deviceType}`);
      const model = this.place(id, placesOfKeys(layout, deviceType, matrix), 5, { editConfig: { hideOnMove: true } });
      console.log(`Keyboard ${id} stands on the canvas: ${model.keys.size} keys, frames of ${model.maxIndex} bytes`);
      return { ...model, id, deviceInfo, actualDeviceId };
    } catch (error) {
      console.error('The lights of the keyboard could not be read:', error);
      return this.createSimpleKeyboardDevice(id, deviceInfo);
    }
  };

  /**
   * The element leaves the stage before its cleanup runs. An unknown id changes nothing.
   */
  removeKeyboardDevice = (id: string): void => {
    const model = this.registry.get(id);
    model?.container.remove();
    model?.cleanup?.();
    this.registry.delete(id);
  };

  updateKeyboardLights = async (): Promise<void> => {
    const { stage } = this.scene;
    if (!stage) return;
    // Read once, so that all keyboards show the same moment.
    const pixels = readPixels(stage.app);
    // Keyboards are served one after another, and one whose sending fails is logged so that the
    // rest still get their frame.
    for (const { id, keys, maxIndex, actualDeviceId } of this.registry.values()) {
      const frame = paintKeys(keys, pixels, maxIndex);
      const device = actualDeviceId === undefined ? undefined : deviceManager.getDevice(actualDeviceId);
      if (!device) console.warn(`Keyboard ${id} is not open: its light stays on the canvas`);
      else
        await syncLight(frame, device, 'normal').catch((error) =>
          console.error(`Keyboard ${id} took no light:`, error)
        );
    }
  };

  /** At most 60 times a second, and never faster than the keyboards take it. Gives what ends it. */
  startLightSyncLoop = (): () => void => {
    let isActive = true;
    let last = -Infinity;
    const step = async (now: number) => {
      // At 144 Hz frames come about 6.9 ms apart, so the third, after 20.8 ms, is the first to
      // pass: 48 updates a second.
      if (now - last >= FRAME_TIME) {
        last = now;
        await this.updateKeyboardLights();
      }
      // Asked after the wait, because an end that comes during the sending finds no frame left to
      // cancel.
      if (isActive) frame = requestAnimationFrame(step);
    };
    let frame = requestAnimationFrame(step);
    return () => {
      isActive = false;
      cancelAnimationFrame(frame);
    };
  };

  private stage() {
    if (!this.scene.stage) throw new Error('The scene is not initialised');
    return this.scene.stage;
  }

  private place(id: string, places: readonly KeyPlace[], margin: number, options = {}): KeyboardModel {
    const model = makeKeyboard(id, places, { cornerRadius: 3, margin }, { ...START, ...options });
    this.stage().app.sky.add(model.container);
    return model;
  }

  /**
   * Carries no actualDeviceId even if the caller gave one, so no frame is sent for it.
   */
  private createSimpleKeyboardDevice = (id: string, deviceInfo: DeviceInfo): KeyboardDevice => ({
    ...this.place(id, gridOfKeys, 2),
    id,
    deviceInfo,
  });
}
