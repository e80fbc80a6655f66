import type { DeviceInfo } from '@/apis/hid';
import {
  DragEvent,
  gridOfKeys,
  type KeyboardModel,
  type KeyPlace,
  makeKeyboard,
  placesOfKeys,
  placesOnBoard,
  PointerEvent,
  PropertyEvent,
  STAGE_SIZE,
  Text,
} from '@/components/stage';
import { keyboardLayoutMap } from '@/data/ledLayouts';
import { resolveConfigProductId } from '@/store/activeDevice';
import { readLights } from '@/store/device';
import { type DevicePosition, devicePositionService } from '@/store/preview';
import { isMultiLight, lightFrameDataLength } from '@shared/keyboard';
import type { KeySamplePoint } from '@shared/lightScene';
import type { PreviewStage } from './PreviewStage';

export interface PreviewKeyboard extends KeyboardModel {
  /** The text of its first place in the list of devices. */
  id: string;
  deviceInfo: DeviceInfo;
  /** The id of its open connection; its light stays on the stage without one. */
  actualDeviceId?: string;
}

/** Keyboards are drawn twice as large as their layouts. */
const scale = 2;
const LABEL_HEIGHT = 10;
const SAVE_AFTER = 500;
/** A smaller one could not be taken hold of any more. */
const SMALLEST = 0.3;
/** Each further keyboard lies this far beside the one before. */
const STEP = { x: 28, y: 22 };
const MOST_STEPS = 10;

const nameOf = ({ productName, productId }: DeviceInfo) => productName || `设备 ${productId}`;
const keyOf = ({ path, vendorId, productId }: DeviceInfo) => path || `${vendorId}-${productId}`;
/** White on whatever plays. */
const labelled = {
  name: 'device-name-label',
  fill: '#ffffff',
  shadow: { x: 0, y: 0, blur: 2, color: '#000000' },
  textWrap: 'none',
  textOverflow: '...',
  hittable: false,
  fontFamily: getComputedStyle(document.body).fontFamily,
} as const;

const positionOf = (
  { container: { x = 100, y = 100, scaleX = scale, scaleY = scale } }: KeyboardModel,
): DevicePosition => ({ x, y, scaleX, scaleY });

const centred = ({ box: { width, height } }: KeyboardModel, size = scale): DevicePosition => ({
  x: (STAGE_SIZE.width - width * size) / 2,
  y: (STAGE_SIZE.height - height * size) / 2,
  scaleX: size,
  scaleY: size,
});

/** Keyboards that lie in one place would hide each other. */
function aside(id: string, place: DevicePosition): DevicePosition {
  const steps = Math.min(MOST_STEPS, Number(id) || 0);
  return { ...place, x: place.x + steps * STEP.x, y: place.y + steps * STEP.y };
}

/** What was dragged off the stage could not be taken hold of any more: this much of it stays, in pixels. */
const IN_REACH = 80;

function keepInReach({ container }: KeyboardModel): void {
  const { x, y, width, height } = container.worldBoxBounds;
  const back = (start: number, size: number, end: number) =>
    Math.max(0, IN_REACH - start - size) - Math.max(0, start - end + IN_REACH);
  container.set({
    x: (container.x ?? 0) + back(x, width, STAGE_SIZE.width),
    y: (container.y ?? 0) + back(y, height, STAGE_SIZE.height),
  });
}

const extractKeyPositions = ({ keys }: KeyboardModel): KeySamplePoint[] => [...keys].map(([name, key]) => {
  const { x, y, width, height } = key.worldBoxBounds;
  return { rgbIndex: Number.parseInt(name, 10) || 0, centerX: x + width / 2, centerY: y + height / 2 };
});

async function savedPosition(info: DeviceInfo): Promise<DevicePosition | null> {
  try {
    return await devicePositionService.getDevicePosition(keyOf(info));
  } catch (error) {
    console.warn('[Preview] 获取设备位置失败，使用默认值:', error);
    return null;
  }
}

/** The keyboards that lie on the stage. */
export class KeyboardModels {
  readonly registry = new Map<string, PreviewKeyboard>();
  private readonly saving = new Map<string, ReturnType<typeof setTimeout>>();
  /** Of each keyboard that lay here, as it was plugged in last. */
  private readonly infos = new Map<string, DeviceInfo>();

  constructor(private readonly stage: () => PreviewStage['kit']) {}

  /** Reads from the keyboard where its lights are. One that does not tell is drawn as a plain grid. */
  createKeyboardDevice = async (
    id: string,
    deviceInfo: DeviceInfo,
    actualDeviceId: string,
  ): Promise<PreviewKeyboard> => {
    try {
      const read = () => readLights(actualDeviceId);
      // An answer can get lost.
      const { info: { _productId, deviceType }, table } = await read().catch(read);
      const productId = resolveConfigProductId(_productId, deviceInfo.productId, 0);
      const layout = keyboardLayoutMap[productId];
      // Several lights under a key have numbers of their own, and only a layout tells where each one is.
      const onBoard = isMultiLight(deviceType) ? [] : placesOnBoard(productId, table);
      const places = layout ? placesOfKeys(layout, deviceType, table) : onBoard;
      if (!places.length) throw new Error(`未找到设备 ${productId} 的键盘布局`);
      // In another port it has another path, and lies where it lay.
      const last = this.infos.get(id) ?? deviceInfo;
      this.infos.set(id, deviceInfo);
      const saved = await savedPosition(last);
      const model = this.place(id, deviceInfo, places, saved);
      if (saved && last.path !== deviceInfo.path) this.saveSoon(model);
      return this.registerDeviceToMainProcess({ ...model, actualDeviceId }, lightFrameDataLength(deviceType));
    } catch (error) {
      const { path, vendorId, productId } = deviceInfo;
      console.error('[Preview] 读取设备数据失败，使用简化布局:', error, {
        id,
        actualDeviceId,
        path,
        vendorId,
        productId,
      });
      return this.createSimpleKeyboardDevice(id, deviceInfo);
    }
  };

  removeKeyboardDevice = (id: string): void => {
    const model = this.registry.get(id);
    if (!model) return;
    const kit = this.stage();
    if (kit?.editor.target === model.container) kit.editor.cancel();
    model.container.remove();
    this.registry.delete(id);
    void window.lightEngine?.removeDevice(id);
  };

  /** As the mouse drags it. Tells what it covers of the stage then. */
  move = (id: string, x: number, y: number) => {
    const model = this.registry.get(id);
    if (!model) return undefined;
    const editor = this.stage()?.editor;
    if ((x || y) && editor?.target === model.container) editor.cancel();
    model.container.move(x, y);
    keepInReach(model);
    return { ...model.container.worldBoxBounds };
  };

  /** Back to the middle, in its first size. */
  resetDevice = (id: string): void => {
    const model = this.registry.get(id);
    if (!model) return;
    const position = aside(id, centred(model));
    model.container.set({ ...position, rotation: 0 });
    const editor = this.stage()?.editor;
    editor?.cancel();
    requestAnimationFrame(() => {
      if (this.registry.has(id)) editor?.select(model.container);
    });
    devicePositionService.saveDevicePosition(keyOf(model.deviceInfo), position)
      .catch((error) => console.error('[Preview] 保存重置后的设备状态失败:', error));
  };

  private place(
    id: string,
    deviceInfo: DeviceInfo,
    places: readonly KeyPlace[],
    saved: DevicePosition | null,
  ): PreviewKeyboard {
    const model = makeKeyboard(
      id,
      places,
      { cornerRadius: 1, margin: 3 },
      { editConfig: { hideOnMove: true, editSize: 'scale', rotateable: false, skewable: false } },
    );
    const { x, y, width, height } = model.box;
    // It stands above its own box, so that the frame of the handles goes round the keyboard alone.
    const above = { height: 0.01, padding: [-LABEL_HEIGHT, 0, 0, 0] };
    model.container.add(new Text({ ...labelled, ...above, text: nameOf(deviceInfo), fontSize: 7, x, y, width }));
    const keyboard = { ...model, id, deviceInfo };
    const [widthRange, heightRange] = [width, height].map((size) => ({ min: SMALLEST * size }));
    model.container.set({ ...saved ?? aside(id, centred(keyboard)), widthRange, heightRange });
    this.addToStage(model);
    model.container.on(PointerEvent.DOUBLE_TAP, () => this.resetDevice(id));
    // By its handles too.
    model.container.on(PropertyEvent.CHANGE, () => this.saveSoon(keyboard));
    console.log(`[Preview] 设备 ${deviceInfo.productId} 按键位置数量: ${places.length}`);
    return keyboard;
  }

  /** Its colours stay on the stage. */
  private createSimpleKeyboardDevice(id: string, deviceInfo: DeviceInfo): PreviewKeyboard {
    const model = makeKeyboard(id, gridOfKeys, { cornerRadius: 3, margin: 2 }, { editable: false });
    model.container.set(centred(model, 1));
    const label = new Text({ ...labelled, text: nameOf(deviceInfo), fontSize: 10, fontWeight: 'bold', y: -20 });
    const { width } = model.box;
    label.set({ width, fontSize: Math.min(10, Math.floor((10 * width) / label.boxBounds.width)) });
    model.container.add(label);
    this.addToStage(model);
    return { ...model, id, deviceInfo };
  }

  private addToStage(model: KeyboardModel): void {
    const kit = this.stage();
    if (!kit) throw new Error('The stage is not initialised');
    kit.app.sky.add(model.container);
    model.container.on(DragEvent.END, () => keepInReach(model));
  }

  /** Its frames reach the keyboard from the next picture on. */
  private registerDeviceToMainProcess(model: PreviewKeyboard, dataLength: number): PreviewKeyboard {
    const { id, maxIndex, actualDeviceId, deviceInfo: { path = '' } } = model;
    requestAnimationFrame(() => {
      if (model.container.parent) {
        void window.lightEngine?.addDevice({
          deviceId: id,
          path,
          dataLength,
          maxIndex,
          keyPositions: extractKeyPositions(model),
          actualDeviceId,
        });
      }
    });
    return model;
  }

  private saveSoon(model: PreviewKeyboard): void {
    clearTimeout(this.saving.get(model.id));
    this.saving.set(
      model.id,
      setTimeout(() => {
        this.saving.delete(model.id);
        devicePositionService.saveDevicePosition(keyOf(model.deviceInfo), positionOf(model))
          .catch((error) => console.error('[Preview] 保存设备位置失败:', error));
      }, SAVE_AFTER),
    );
  }
}
