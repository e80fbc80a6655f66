import { copyOf, readScene, serializeElement, type StoredScene } from '@/components/stage';
import type { MaterialData, MaterialTimeline, ShapeProperties, ShapeType } from '@/data/materials';
import { translate } from '@/locales';
import { appToast } from '@/locales/appToast';
import { generateId, numberOfId, randomColor } from '../catalogue';
import { shapeNames, texts } from '../texts';
import { Drawing, type DrawingName } from './Drawing';
import { fitWhenLoaded } from './fitWhenLoaded';
import { Keyboards } from './Keyboards';
import { changeProperty, resetProperties, shownProperties } from './properties';
import { saveScene, updateScene } from './saveAsMaterial';
import { Scene } from './Scene';
import { editable, shapeKinds } from './shapeKinds';
import { createEditorStore, type EditorShape, newTimeline } from './state';
import { Timeline } from './Timeline';
import { UndoRedo } from './UndoRedo';

interface EditorSnapshot extends StoredScene {
  name: DrawingName;
  /** What was changed there is changed there again. */
  currentTime: number;
  selectedId: string | null;
  /** By the shape's id. */
  initialProperties: ReadonlyMap<string, ShapeProperties>;
  /** How many moments had got their keyframes by then. */
  kept: number;
  timestamp: number;
}

interface Options {
  width?: number;
  height?: number;
  /** Changes that follow one another faster than this are one step, in ms. */
  quietInterval?: number;
}

/** How far a copy stands beside what it was copied from. */
const ASIDE = 20;
const aside = ({ x, y, ...others }: ShapeProperties) => ({
  ...copyOf(others),
  x: Number(x) + ASIDE,
  y: Number(y) + ASIDE,
});

/** The scene that one page edits. It knows nothing of the page; panels follow its store. */
export class EffectCreatorModel {
  readonly store = createEditorStore();
  readonly drawing = new Drawing();
  readonly scene: Scene;
  readonly timeline: Timeline;
  readonly keyboards: Keyboards;
  readonly history = new UndoRedo<EditorSnapshot>({
    maxHistorySize: 20,
    captureSnapshot: () => this.captureSnapshot(),
    onApplySnapshot: (snapshot) => this.applySnapshot(snapshot),
    onChange: (state) => this.store.setState(state),
  });
  /** The moments of shapes that got keyframes by being saved, oldest first. */
  private readonly kept: string[] = [];
  private readonly quietInterval: number;
  /** Runs while changes belong to one step. */
  private run: ReturnType<typeof setTimeout> | undefined;
  private isHeld = false;

  constructor({ width = 320, height = 200, quietInterval = 500 }: Options = {}) {
    this.quietInterval = quietInterval;
    this.scene = new Scene(this.store, { width, height }, () => this.debouncedSaveSnapshot());
    this.timeline = new Timeline(this.store, this.scene, (...kind) => this.recordSnapshot(...kind));
    this.keyboards = new Keyboards(this.scene);
  }

  initScene = (view: HTMLElement) => this.scene.open(view);

  /** The shapes stay, for the next canvas. */
  destroyScene = (): void => {
    this.timeline.pauseAnimation();
    this.scene.close();
  };

  addShape = (type: ShapeType, variantProperties: ShapeProperties = {}): EditorShape | null => {
    if (!this.scene.stage) return null;
    this.recordSnapshot();
    const { width, height } = this.scene.size;
    const id = generateId();
    const colour = randomColor();
    if (type === 'image' && !variantProperties.url) {
      console.error('图片 URL 不能为空');
      return null;
    }
    const data = {
      ...editable,
      ...shapeKinds[type]?.make(width / 2, height / 2, colour),
      ...copyOf(variantProperties),
    };
    const element = this.scene.make(type, data);
    if (!element) return null;
    const shape = this.scene.add({ id, type, element, name: `${shapeNames[type]} ${numberOfId(id)}` });
    if (type === 'image') {
      fitWhenLoaded(element, (size) => {
        Object.assign(shape.initialProperties, size);
        this.scene.refresh();
      });
    }
    this.scene.select(id);
    return shape;
  };

  duplicateObject = (id: string, copyKeyframes = false): EditorShape | null => {
    const source = this.scene.shape(id);
    if (!source || !this.scene.stage) return null;
    this.recordSnapshot();
    const { id: _id, ...data } = serializeElement(source.element);
    const element = this.scene.make(source.type, aside({ x: 0, y: 0, ...data }))!;
    const copyId = generateId();
    const { keyframes } = this.timeline.state;
    const list = copyKeyframes && keyframes.get(id);
    if (list) {
      const copied = list.map(({ time, properties }) => ({ time, properties: aside(properties) }));
      this.timeline.change({ keyframes: new Map(keyframes).set(copyId, copied) });
    }
    const copy = this.scene.add({
      id: copyId,
      type: source.type,
      element,
      name: `${source.name}${texts.layers.copySuffix}`,
      initialProperties: copyOf(source.initialProperties),
    });
    this.scene.select(copy.id);
    return copy;
  };

  deleteObject = (id: string): void => {
    if (!this.scene.shape(id)) return;
    this.recordSnapshot();
    this.scene.remove(id);
    const { selectedKeyframe } = this.timeline.state;
    const keyframes = new Map(this.timeline.state.keyframes);
    keyframes.delete(id);
    this.timeline.change({ keyframes, selectedKeyframe: selectedKeyframe?.objectId === id ? null : selectedKeyframe });
  };

  clearCanvas = (): void => {
    this.recordSnapshot();
    this.timeline.pauseAnimation();
    this.scene.clear();
    this.timeline.change(newTimeline());
    this.drawing.begin();
  };

  reorderObjects = (ids: readonly string[]): void => {
    this.recordSnapshot();
    this.scene.reorder(ids);
  };

  selectObject = (id: string | null) => this.scene.select(id);

  getSelectedProperties = (): ShapeProperties | null => {
    const shape = this.scene.selected();
    return shape ? shownProperties(shape) : null;
  };

  /** Gives the shape's place after it: a shape that turns or grows about its centre has its corner elsewhere. */
  updateSelectedProperty = (key: string, value: unknown): ShapeProperties => {
    const shape = this.scene.selected();
    if (!shape) return {};
    this.debouncedSaveSnapshot();
    const { rotation = 0 } = shape.element;
    changeProperty(shape, key, value, this.timeline.angleBefore(shape.id));
    if (key !== 'rotation') this.scene.keepAngle(rotation);
    const { x = 0, y = 0 } = shape.element;
    return { x, y };
  };

  private readonly letGo = () => {
    this.isHeld = false;
  };

  /** All that the pointer changes until it is let go is one step of its own, however long it rests. */
  holdStep = (): void => {
    this.endRun();
    this.isHeld = true;
    addEventListener('pointerup', this.letGo, { once: true });
    addEventListener('pointercancel', this.letGo, { once: true });
  };

  resetSelectedProperties = (): void => {
    const shape = this.scene.selected();
    if (!shape) return;
    this.recordSnapshot();
    this.restAnimated();
    resetProperties(shape);
    this.scene.refresh();
  };

  undo = (): void => {
    this.endRun();
    appToast.dismiss('lightSync.editor.changeMoved');
    if (this.history.undo()) appToast.dismiss(translate('lightSync.editor.changeDropped'));
  };

  redo = (): void => {
    this.endRun();
    if (this.history.redo()) appToast.info('lightSync.editor.changeDropped');
  };

  /** What is on the canvas now, in the form in which materials hold it. */
  serialize = (keyframes = this.timeline.state.keyframes): StoredScene => {
    const { duration } = this.timeline.state;
    return {
      objects: this.scene.serialize(),
      timeline: { duration, keyframes: copyOf(Object.fromEntries(keyframes)) as MaterialTimeline['keyframes'] },
    };
  };

  /** With what no keyframe holds yet: a work that plays would take it back. */
  private serializeWhole(): StoredScene {
    this.kept.push(...this.timeline.keepWaiting().map(this.momentOf));
    return this.serialize(this.timeline.withChanges());
  }

  private momentOf = (id: string) => `${this.drawing.name.canvas} ${id} ${this.timeline.state.currentTime}`;

  /** Whether shapes are there that would be lost. */
  isUnsaved = () => this.store.getState().objects.size > 0 && !this.drawing.isSaved();

  /** Nothing when there are no shapes. Fails with the service's error. */
  saveAsMaterial = async (name: string, userId: string): Promise<MaterialData | null> => {
    if (!this.store.getState().objects.size) return null;
    try {
      return await saveScene(this.drawing, this.serializeWhole(), name, userId);
    } catch (error) {
      console.error('保存素材失败', error);
      throw error;
    }
  };

  updateMaterial = (id: string) => updateScene(this.drawing, this.serializeWhole(), id);

  loadMaterial = (material: MaterialData, isSaved = true): void => {
    this.recordSnapshot();
    this.show(material);
    this.scene.applyKeyframeInterpolation();
    this.drawing.open(material.id, isSaved);
  };

  private captureSnapshot = (): EditorSnapshot => {
    const { objects, selectedId, timeline: { currentTime } } = this.store.getState();
    return {
      ...this.serialize(),
      name: this.drawing.name,
      currentTime,
      selectedId,
      initialProperties: new Map([...objects].map(([id, shape]) => [id, shape.initialProperties])),
      kept: this.kept.length,
      timestamp: Date.now(),
    };
  };

  private applySnapshot(snapshot: EditorSnapshot): void {
    this.show(snapshot, snapshot.currentTime);
    for (const shape of this.store.getState().objects.values())
      shape.initialProperties = snapshot.initialProperties.get(shape.id)!;
    this.scene.select(snapshot.selectedId);
    this.drawing.rename(snapshot.name);
    // What waited then and has been saved since stays saved.
    this.timeline.keepWaiting((id) => this.kept.includes(this.momentOf(id), snapshot.kept));
  }

  private show(stored: StoredScene, currentTime = 0): void {
    const { shapes, duration, keyframes } = readScene(stored);
    this.timeline.pauseAnimation();
    this.scene.clear();
    this.timeline.change({ ...newTimeline(), duration, keyframes, currentTime });
    this.scene.restore(shapes);
  }

  /** A change of a shape that plays would be taken back by the next moment. */
  private restAnimated(): void {
    if (this.timeline.hasObjectKeyframes(this.store.getState().selectedId ?? '')) this.timeline.pauseAnimation();
  }

  /** Comes before each change by hand. */
  private recordSnapshot(drops?: boolean, keepsRedo?: boolean): void {
    this.endRun();
    this.history.saveSnapshot(this.captureSnapshot(), drops, keepsRedo);
    this.drawing.change();
  }

  /** A row of changes is one step: that before its first change. It may be saved in the middle. */
  private debouncedSaveSnapshot(): void {
    if (this.run === undefined) this.recordSnapshot();
    else this.drawing.change();
    this.timeline.keepOnWay();
    this.restAnimated();
    clearTimeout(this.run);
    this.endRunWhenQuiet();
  }

  private endRunWhenQuiet(): void {
    this.run = setTimeout(() => (this.isHeld ? this.endRunWhenQuiet() : this.endRun()), this.quietInterval);
  }

  private endRun(): void {
    clearTimeout(this.run);
    this.run = undefined;
  }
}
