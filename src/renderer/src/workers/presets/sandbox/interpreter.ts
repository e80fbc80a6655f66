import variant from '@jitl/quickjs-wasmfile-release-sync';
import {
  newQuickJSWASMModuleFromVariant,
  newVariant,
  type QuickJSContext,
  type QuickJSHandle,
  type QuickJSWASMModule,
} from 'quickjs-emscripten-core';
import { LimitError, PresetError } from '../presetError';
import { limits } from './limits';

const PAGE = 2 ** 16;

let loaded: Promise<QuickJSWASMModule> | null = null;
let memory: WebAssembly.Memory;

/** Loaded once for each worker, and again after trouble inside it. */
export function loadInterpreter(): Promise<QuickJSWASMModule> {
  if (loaded) return loaded;
  memory = new WebAssembly.Memory({ initial: 2 ** 24 / PAGE, maximum: limits.memory.most / PAGE });
  return loaded = newQuickJSWASMModuleFromVariant(newVariant(variant, { wasmMemory: memory }));
}

/** Gives the handle back also when the work throws: an interpreter that ends while one is out takes its module along. */
export function using<T>(handle: QuickJSHandle, work: (handle: QuickJSHandle) => T): T {
  try {
    return work(handle);
  } finally {
    handle.dispose();
  }
}

/** One context that knows the language and nothing else, with limits for time, memory and stack. */
export class Interpreter {
  readonly vm: QuickJSContext;
  private end = Infinity;
  private stepsLeft = Infinity;
  private readonly lengthKey: QuickJSHandle;
  private describe: QuickJSHandle | null = null;
  /** Nothing may run in it any more, or be cleared away. */
  private isOver = false;

  constructor(module: QuickJSWASMModule) {
    const runtime = module.newRuntime({ memoryLimitBytes: limits.allocation, maxStackSizeBytes: limits.stack });
    runtime.setInterruptHandler(() => --this.stepsLeft < 0 || performance.now() > this.end);
    this.vm = runtime.newContext();
    this.lengthKey = this.vm.newString('length');
  }

  get deadline(): number {
    return this.end;
  }

  /** The interpreter itself looks at the clock after thousands of steps only. */
  checkTime(): void {
    if (performance.now() > this.end) throw new LimitError('the frame took too long');
  }

  /** Runs for at most so many milliseconds; built-in functions can take longer, and only the page can end those. */
  within<T>(time: number, work: () => T): T {
    this.stepsLeft = Infinity;
    return this.run(performance.now() + time, work);
  }

  /** The same by the work itself, each step ten thousand calls and turns of loops: a busy computer may take its time. */
  withinSteps<T>(steps: number, work: () => T): T {
    this.stepsLeft = steps;
    return this.run(Infinity, work);
  }

  private run<T>(end: number, work: () => T): T {
    if (this.isOver) throw new PresetError('InternalError: the interpreter has stopped');
    this.end = end;
    try {
      return work();
    } catch (error) {
      if (error instanceof PresetError) throw error;
      this.abandon();
      throw new PresetError(String(error).slice(0, limits.error));
    }
  }

  /** The script's own function that turns a thrown value into text; it goes with this interpreter. */
  describeWith(describe: QuickJSHandle): void {
    this.describe = describe;
  }

  evaluate(code: string, name: string): QuickJSHandle {
    if (code.length > limits.code) throw new PresetError('RangeError: the code is too long');
    return this.unwrap(this.vm.evalCode(code, name, { type: 'global' }));
  }

  call(work: QuickJSHandle, ...args: QuickJSHandle[]): QuickJSHandle {
    return this.unwrap(this.vm.callFunction(work, this.vm.undefined, args));
  }

  /** Texts from inside are measured before they are copied. Anything else could lie about its length. */
  textOf(handle: QuickJSHandle, most: number): string {
    if (this.vm.typeof(handle) !== 'string') throw new PresetError('TypeError: not a text');
    const length = using(this.vm.getProp(handle, this.lengthKey), (value) => this.vm.getNumber(value));
    if (!(length <= most)) throw new PresetError('InternalError: a text is too long');
    return this.vm.getString(handle);
  }

  runJobs(): void {
    const { error } = this.vm.runtime.executePendingJobs(limits.jobs);
    error?.dispose();
  }

  dispose(): void {
    if (this.isOver) return;
    this.isOver = true;
    try {
      this.describe?.dispose();
      this.lengthKey.dispose();
      this.vm.dispose();
      this.vm.runtime.dispose();
    } catch {
      this.abandon();
    }
  }

  /** Trouble inside the interpreter itself: whoever comes next gets a new one. */
  private abandon(): void {
    this.isOver = true;
    loaded = null;
  }

  private unwrap(result: ReturnType<QuickJSContext['callFunction']>): QuickJSHandle {
    if (!result.error) return result.value;
    throw new PresetError(using(result.error, (thrown) => this.explain(thrown)));
  }

  /** A getter of the thrown value runs here too, so the clock goes on. */
  private explain(thrown: QuickJSHandle): string {
    this.stepsLeft = Infinity;
    this.end = performance.now() + limits.time.afterwards;
    if (!this.describe) return using(this.vm.getProp(thrown, 'message'), (message) => this.vm.getString(message));
    const text = this.vm.callFunction(this.describe, this.vm.undefined, thrown);
    if (text.error) return using(text.error, () => 'Error');
    return using(text.value, (value) => this.textOf(value, limits.code)).slice(0, limits.error);
  }
}

/** Before something large goes into the interpreter: a full one would be overwritten. */
export function checkMemory(): void {
  if (memory.buffer.byteLength > limits.memory.busy) throw new LimitError('out of memory');
}
