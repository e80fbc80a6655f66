/*
 * Turns what plays on the page into a scene and hands it to the engine at `window.lightEngine`.
 * Keyframe and imperative scenes both pass through `load`, which does nothing where that engine is
 * missing. A failed load or start is logged there and does not reject, so callers need not wait
 * for the promise or catch it.
 */
import type { Material } from '@/apis/service';
import { isAt, userApiAddress } from '@/apis/service/addresses';
import { readScene, STAGE_SIZE } from '@/components/stage';
import type { PresetParams } from '@/data/presets';
import type { LightScene, SceneShape, ShapeProperties } from '@shared/lightScene';

/**
 * Each shape carries these properties to the host: a value that is missing or null in the shape's
 * data is replaced by the one here.
 */
const defaults: ShapeProperties = {
  x: 0,
  y: 0,
  width: 100,
  height: 100,
  rotation: 0,
  scaleX: 1,
  scaleY: 1,
  opacity: 1,
};
/**
 * Sent only where the shape has a value for them. A property named neither here nor in `defaults`
 * is dropped, apart from `zIndex`, which travels beside the properties.
 */
const others = [
  'fill',
  'stroke',
  'strokeWidth',
  'cornerRadius',
  'sides',
  'corners',
  'innerRadius',
  'dashPattern',
  'strokeCap',
  'startAngle',
  'endAngle',
  'curve',
  'points',
  'path',
  'url',
  'naturalWidth',
  'naturalHeight',
] as const satisfies (keyof ShapeProperties)[];

const canvas = { canvasWidth: STAGE_SIZE.width, canvasHeight: STAGE_SIZE.height };

/** The page shows no picture from elsewhere, and the host, which would fetch it from within the user's network, neither. */
const isOurs = (picture: unknown) => /^data:/i.test(String(picture)) || isAt(userApiAddress(), String(picture));

export const materialToSceneShapes = (material: Pick<Material, 'objects' | 'timeline'>): SceneShape[] =>
  readScene(material).shapes.map(({ id, type, name, data, audioResponse }) => {
    // Data of `{ x: 5, fill: null }` yields x 5, width 100 and the other defaults, but no `fill`:
    // null falls through to a default that does not exist, and the undefined result is filtered
    // out.
    const properties = Object.fromEntries(
      [...Object.keys(defaults), ...others]
        .map((key) => [key, data[key] ?? defaults[key as keyof ShapeProperties]])
        .filter(([key, value]) => value !== undefined && (key !== 'url' || isOurs(value))),
    );
    return { id, type, name, properties, zIndex: data.zIndex ?? 0, ...(audioResponse ? { audioResponse } : {}) };
  });

async function load(scene: LightScene, starts: boolean): Promise<void> {
  const { lightEngine } = window;
  if (!lightEngine) return;
  try {
    // The canvas size is spread last, so it holds for both kinds of scene and wins over a size in
    // the scene itself.
    await lightEngine.loadScene({ ...scene, ...canvas });
    if (starts) await lightEngine.start();
    console.log(
      `[Preview] ${
        starts ? '主进程灯光引擎已启动（命令式模式）' : '主进程灯光引擎已加载关键帧场景（渲染进程驱动同步）'
      }`,
    );
  } catch (error) {
    console.error(`[Preview] 主进程灯光引擎${starts ? '启动' : '加载'}失败:`, error);
  }
}

/** The host is told what plays; its frames come from here all the same. */
export function syncSceneToMainProcess(material: Material): Promise<void> {
  const { duration, keyframes } = readScene(material);
  const timeline = { duration, isLooping: true, keyframes: Object.fromEntries(keyframes) as never };
  return load({ mode: 'keyframe', shapes: materialToSceneShapes(material), timeline }, false);
}

export const syncImperativeSceneToMainProcess = (imperativePresetId: string, imperativeParams: PresetParams) =>
  load({ mode: 'imperative', imperativePresetId, imperativeParams }, true);

/** Harmless when nothing is loaded. */
export async function stopMainProcessEngine(): Promise<void> {
  try {
    await window.lightEngine?.stop();
    await window.lightEngine?.unloadScene();
  } catch {
    // The next scene takes its place.
  }
}
