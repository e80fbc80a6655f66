import type { QuickJSHandle } from 'quickjs-emscripten-core';
import type { AudioInput, PresetParams, ScreenFrame } from '@/data/presets';
import { leftOut, PresetError, textOf } from '../presetError';
import type { RunningPreset } from '../runningPreset';
import { shapeKinds, shapeProperties, type CaptureName, type CaptureNews } from '../stage/stageMembers';
import stageGuest from '../stage/stageGuest.js?raw';
import { answers, measureText, type Answer } from './answers';
import { guestSource } from './guestSource';
import { checkMemory, Interpreter, loadInterpreter, using } from './interpreter';
import { limits } from './limits';
import type { Frame } from './operations';
import { replay } from './replay';
import { Surfaces } from './surfaces';

const SEPARATOR = '\u0001';

/**
 * Evaluates a stranger's code and lets it draw on `canvas`, and on request on the preview's stage too. Throws a
 * `PresetError` when it gives no preset.
 */
export async function openPreset(code: string, canvas: OffscreenCanvas, onStage = false): Promise<RunningPreset> {
  const preset = new SandboxedPreset(new Interpreter(await loadInterpreter()), canvas, onStage);
  preset.open(code);
  return preset;
}

/** The preset writes its drawing down; this side checks it and draws. */
class SandboxedPreset implements RunningPreset {
  isMoving = false;
  private readonly surfaces: Surfaces;
  private readonly guest: QuickJSHandle;
  private readonly members = new Map<string, QuickJSHandle>();
  private readonly frame: Frame;

  constructor(
    private readonly interpreter: Interpreter,
    private readonly canvas: OffscreenCanvas,
    readonly isOnStage: boolean,
  ) {
    this.surfaces = new Surfaces(canvas);
    this.frame = { surfaces: this.surfaces, paints: [], text: () => '', work: 0 };
    const { vm } = interpreter;
    this.guest = interpreter.withinSteps(limits.stepsToRead, () => {
      const ask = vm.newFunction(
        'ask',
        (what, waiting, id, args, bytes) => this.answer(what, waiting, id, args, bytes),
      );
      const measure = vm.newFunction(
        'measure',
        (id, text) =>
          vm.newString(measureText(this.surfaces.get(vm.getNumber(id)), interpreter.textOf(text, limits.texts))),
      );
      return interpreter.evaluate(guestSource, 'guest.js').consume((start) =>
        ask.consume(() => measure.consume(() => interpreter.call(start, ask, measure)))
      );
    });
    interpreter.describeWith(interpreter.vm.getProp(this.guest, 'describe'));
    if (!isOnStage) return;
    const members = [shapeKinds, shapeProperties].map((names) => vm.newString(JSON.stringify(names)));
    interpreter.withinSteps(
      limits.stepsToRead,
      () => this.call('joinStage', [interpreter.evaluate(stageGuest, 'stage.js'), ...members]).dispose(),
    );
  }

  open(code: string): void {
    const { vm } = this.interpreter;
    this.interpreter.within(limits.time.load, () => {
      // Behind the line break a comment at the end swallows no bracket.
      const preset = this.interpreter.evaluate(`(${code}\n)`, 'preset.js');
      this.draw('open', preset, vm.newNumber(this.canvas.width), vm.newNumber(this.canvas.height));
    });
  }

  setup(params: PresetParams): void {
    this.setParams(params);
    this.interpreter.within(limits.time.setup, () => {
      this.draw('setup');
      this.isMoving = using(this.call('isMoving'), (answer) => this.interpreter.vm.dump(answer) === true);
    });
  }

  setParams(params: PresetParams): void {
    this.tell('setParams', this.interpreter.vm.newString(JSON.stringify(params)));
  }

  setAudio(audio: AudioInput | undefined): void {
    const { vm } = this.interpreter;
    if (!audio) return this.tell('setAudio');
    checkMemory();
    const { frequencyData, bass, mid, treble, average, binCount } = audio;
    const levels = [bass, mid, treble, average, binCount].map((value) => vm.newNumber(value));
    this.tell('setAudio', vm.newArrayBuffer(frequencyData.slice().buffer), ...levels);
  }

  setScreen(frame: ScreenFrame | undefined): void {
    const { vm } = this.interpreter;
    if (!frame) return this.tell('setScreen');
    checkMemory();
    this.tell('setScreen', vm.newArrayBuffer(frame.data.buffer), vm.newNumber(frame.width), vm.newNumber(frame.height));
  }

  render(deltaTime: number, elapsedTime: number): void {
    const { vm } = this.interpreter;
    this.interpreter.within(limits.time.render, () => {
      this.draw('render', vm.newNumber(deltaTime), vm.newNumber(elapsedTime));
      this.interpreter.runJobs();
    });
    const { missing } = this.frame;
    this.frame.missing = undefined;
    if (missing) throw new PresetError(leftOut(missing));
  }

  takeChanges(): string {
    if (!this.isOnStage) return '';
    return this.interpreter.within(
      limits.time.afterwards,
      () => using(this.call('takeChanges'), (changes) => this.interpreter.textOf(changes, limits.texts)),
    );
  }

  setCapture(service: CaptureName, news: CaptureNews, frame?: ScreenFrame): void {
    if (!this.isOnStage) return;
    const { vm } = this.interpreter;
    this.tell('tellCapture', vm.newString(service), vm.newString(JSON.stringify(news)));
    if (!frame) return;
    checkMemory();
    const size = [frame.width, frame.height].map((side) => vm.newNumber(side));
    this.tell('showCapture', vm.newString(service), vm.newArrayBuffer(frame.data.buffer), ...size);
  }

  cleanup(): string {
    try {
      this.interpreter.within(limits.time.afterwards, () => this.call('cleanup').dispose());
    } catch {
      // It goes either way.
    }
    try {
      return this.takeChanges();
    } finally {
      for (const member of [...this.members.values(), this.guest]) member.dispose();
      this.interpreter.dispose();
    }
  }

  /** Also what was drawn before an exception stays. */
  private draw(name: string, ...args: QuickJSHandle[]): void {
    this.frame.paints = [];
    try {
      this.show(this.call(name, args));
    } catch (error) {
      if (error instanceof PresetError) this.showRest();
      throw error;
    } finally {
      this.surfaces.unwind();
    }
  }

  private showRest(): void {
    try {
      this.interpreter.within(limits.time.afterwards, () => this.show(this.call('pack')));
    } catch {
      // The first error tells more.
    }
  }

  private show(packed: QuickJSHandle): void {
    try {
      this.replay(packed);
    } catch (error) {
      throw new PresetError(textOf(error));
    } finally {
      packed.dispose();
    }
  }

  private replay(packed: QuickJSHandle): void {
    const texts = this.interpreter.textOf(packed, limits.texts).split(SEPARATOR);
    let next = 0;
    this.frame.text = () => (texts[next++] ?? '').slice(0, limits.text);
    const numbers = this.interpreter.vm.getArrayBuffer(this.member('numbers'));
    try {
      const { buffer, byteOffset, byteLength } = numbers.value;
      const list = new Float64Array(buffer, byteOffset, byteLength / 8);
      replay(list, this.frame, this.interpreter.deadline);
    } finally {
      numbers.dispose();
    }
  }

  /** A question of the preset: what it drew before comes first. An error thrown here is thrown inside. */
  private answer(
    what: QuickJSHandle,
    waiting: QuickJSHandle,
    id?: QuickJSHandle,
    args?: QuickJSHandle,
    bytes?: QuickJSHandle,
  ) {
    const { vm } = this.interpreter;
    const question = this.interpreter.textOf(what, limits.text);
    this.interpreter.checkTime();
    if (vm.typeof(waiting) === 'string') this.replay(waiting);
    if (!id || !args) return vm.undefined;
    const ask = Object.hasOwn(answers, question) ? answers[question] : undefined;
    if (!ask) throw new RangeError('no such question');
    // Writing pixels into a picture that somebody drew, but nobody has read, makes the browser copy it.
    if (question === 'write') this.surfaces.read();
    const values: unknown = JSON.parse(this.interpreter.textOf(args, limits.texts));
    const answer = ask(this.surfaces.get(vm.getNumber(id)), Array.isArray(values) ? values : [], () => {
      checkMemory();
      return vm.getArrayBuffer(bytes!).consume(({ value }) => value.slice());
    });
    return this.handleOf(answer);
  }

  private handleOf(answer: Answer): QuickJSHandle {
    const { vm } = this.interpreter;
    if (typeof answer === 'string') return vm.newString(answer);
    if (typeof answer === 'number') return vm.newNumber(answer);
    if (typeof answer === 'boolean') return answer ? vm.true : vm.false;
    if (answer === null) return vm.null;
    checkMemory();
    return vm.newArrayBuffer(answer);
  }

  private member(name: string): QuickJSHandle {
    const known = this.members.get(name) ?? this.interpreter.vm.getProp(this.guest, name);
    this.members.set(name, known);
    return known;
  }

  private tell(name: string, ...args: QuickJSHandle[]): void {
    this.interpreter.within(limits.time.render, () => {
      this.call(name, args).dispose();
      this.interpreter.runJobs();
    });
  }

  private call(name: string, args: QuickJSHandle[] = []): QuickJSHandle {
    try {
      return this.interpreter.call(this.member(name), ...args);
    } finally {
      for (const arg of args) arg.dispose();
    }
  }
}
