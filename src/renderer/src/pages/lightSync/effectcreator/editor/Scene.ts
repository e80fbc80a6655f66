import {
  BEFORE_HANDLE_EVENTS,
  EditorEvent,
  HANDLE_EVENTS,
  type Keyframes,
  makeElement,
  onPictureLoaded,
  openStage,
  playAt,
  serializeElement,
  type Stage,
} from '@/components/stage';
import type { SerializedShape, ShapeProperties, ShapeType } from '@/data/materials';
import { numberOfId, resetIdCounter } from '../catalogue';
import { angleNextTo, initialPropertiesOf } from './properties';
import { editable } from './shapeKinds';
import type { EditorShape, EditorStore } from './state';

const BACKGROUND = '#0a0a15';

/** The shapes, and the canvas that shows them while there is one. */
export class Scene {
  stage: Stage | null = null;
  private refreshing = 0;

  constructor(
    private readonly store: EditorStore,
    readonly size: { width: number; height: number },
    /** Told before the user's handles change a shape. */
    private readonly beforeChange: () => void,
  ) {}

  /** Shows the shapes that are there, as after the page was hidden. */
  open(view: HTMLElement): void {
    this.close();
    const stage = openStage(view, BACKGROUND, this.size);
    // Keyframes know one scale for both directions: a shape turned over in one of them would jump.
    stage.editor.config.flipable = false;
    const { objects, selectedId } = this.store.getState();
    for (const { element } of objects.values()) stage.app.tree.add(element);
    stage.editor.on(EditorEvent.SELECT, () => this.followTarget());
    let angle = 0;
    stage.editor.on(BEFORE_HANDLE_EVENTS, () => {
      this.beforeChange();
      angle = this.selected()?.element.rotation ?? 0;
    });
    stage.editor.on(HANDLE_EVENTS, () => {
      this.keepAngle(angle);
      this.refreshSoon();
    });
    this.stage = stage;
    this.select(selectedId);
  }

  close(): void {
    cancelAnimationFrame(this.refreshing);
    const { stage } = this;
    // First, so that the selection stays.
    this.stage = null;
    stage?.editor.cancel();
    for (const { element } of this.store.getState().objects.values()) element.remove();
    stage?.close();
  }

  select(id: string | null): void {
    if (!this.stage) return;
    const shape = this.shape(id);
    if (shape) this.stage.editor.select(shape.element);
    else this.stage.editor.cancel();
    this.store.setState({ selectedId: shape?.id ?? null });
  }

  shape = (id: string | null): EditorShape | undefined =>
    id === null ? undefined : this.store.getState().objects.get(id);
  selected = () => this.shape(this.store.getState().selectedId);

  /** The panel of the selected shape reads it anew. */
  refresh = () => this.store.setState(({ refreshes }) => ({ refreshes: refreshes + 1 }));

  /** On top of all others. */
  add(shape: Omit<EditorShape, 'zIndex' | 'initialProperties'> & Partial<EditorShape>): EditorShape {
    const { objects } = this.store.getState();
    const zIndex = Math.max(0, ...[...objects.values()].map((other) => other.zIndex)) + 1;
    const added = { initialProperties: initialPropertiesOf(shape), ...shape, zIndex };
    added.element.zIndex = zIndex;
    this.stage?.app.tree.add(added.element);
    this.store.setState({ objects: new Map(objects).set(added.id, added) });
    return added;
  }

  remove(id: string): void {
    const objects = new Map(this.store.getState().objects);
    if (this.store.getState().selectedId === id) this.select(null);
    objects.get(id)?.element.remove();
    objects.delete(id);
    this.store.setState({ objects });
  }

  clear(): void {
    this.select(null);
    for (const { element } of this.store.getState().objects.values()) element.remove();
    this.store.setState({ objects: new Map(), selectedId: null });
  }

  /** Topmost first. */
  reorder(ids: readonly string[]): void {
    const objects = new Map(this.store.getState().objects);
    ids.forEach((id, at) => {
      const shape = objects.get(id);
      if (!shape) return;
      const zIndex = ids.length - at;
      shape.element.zIndex = zIndex;
      objects.set(id, { ...shape, zIndex });
    });
    this.store.setState({ objects });
  }

  serialize = (): SerializedShape[] =>
    [...this.store.getState().objects.values()].map(({ id, type, name, element, zIndex }) => ({
      id,
      type,
      name,
      data: { ...serializeElement(element), zIndex },
    }));

  /** In place of all shapes. Whatever cannot be drawn is left out. The next new shape takes the next number. */
  restore(shapes: readonly SerializedShape[]): void {
    this.clear();
    const objects = new Map<string, EditorShape>();
    for (const { id, type, name, data } of shapes) {
      const element = objects.has(id) ? null : this.make(type, data);
      if (!element) continue;
      const zIndex = element.zIndex ?? 0;
      objects.set(id, { id, type, name, element, zIndex, initialProperties: initialPropertiesOf({ type, element }) });
      this.stage?.app.tree.add(element);
      if (type === 'image') onPictureLoaded(element, () => console.log(`The picture of ${name} has loaded`));
    }
    this.store.setState({ objects });
    // Keyframes of a shape that is gone stay: nobody else may take its number.
    const ids = [...objects.keys(), ...this.store.getState().timeline.keyframes.keys()];
    resetIdCounter(Math.max(0, ...ids.map(numberOfId)));
  }

  make = (type: ShapeType, data: ShapeProperties) =>
    makeElement(type, { ...data, draggable: editable.draggable, editable: editable.editable });

  /**
   * Shows what the keyframes say about a moment. Shapes whose keyframes are as before stay as they are: they may have been
   * placed anew, for a keyframe that is still to come.
   */
  applyKeyframeInterpolation(before?: Keyframes): void {
    const { objects, timeline: { keyframes, currentTime } } = this.store.getState();
    for (const [id, list] of keyframes) {
      const element = list === before?.get(id) ? undefined : objects.get(id)?.element;
      if (element) playAt(element, list, currentTime);
    }
  }

  /** The library brings the angle of what it changes between -180 and 180, but each degree can be played. */
  keepAngle(before: number): void {
    const { element } = this.selected() ?? {};
    const rotation = element?.rotation ?? before;
    const angle = angleNextTo(before, rotation);
    if (angle !== rotation) element!.rotation = angle;
  }

  private followTarget(): void {
    if (!this.stage) return;
    const { target } = this.stage.editor;
    const { objects, selectedId } = this.store.getState();
    const shape = [...objects.values()].find(({ element }) => element === target);
    // Whatever else stands on the stage may be dragged while a shape is selected.
    const next = shape ? shape.id : target ? selectedId : null;
    if (next !== selectedId) this.store.setState({ selectedId: next });
  }

  private refreshSoon(): void {
    cancelAnimationFrame(this.refreshing);
    this.refreshing = requestAnimationFrame(this.refresh);
  }
}
