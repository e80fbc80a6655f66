/* eslint-disable @typescript-eslint/no-unused-expressions */
// Runs inside the interpreter, before a preset that uses the preview's stage. What it does there is written down, and
// the page does it.
((ask, kinds, properties) => {
  // Taken before the preset's code runs, so a preset that replaces JSON.parse or JSON.stringify
  // doesn't change what is written or read here.
  const { parse, stringify } = JSON;
  let changes = [];
  let lastId = 0;
  // Holds the number and not the shape, which it would otherwise keep alive. Once a shape is
  // collected, "drop" lets the page forget it too.
  const gone = new FinalizationRegistry((id) => changes.push(['drop', id]));

  class Shape {
    #id = 0;
    #values = {};
    parent = null;
    children = [];
    /**
     * "make" goes before the first "set", as the page passes over values for a number it doesn't
     * know. Without a kind the number stays 0, the page's own tree, and nothing is written.
     */
    constructor(kind, values) {
      if (!kind) return;
      this.#id = ++lastId;
      gone.register(this, this.#id);
      changes.push(['make', this.#id, kind]);
      this.set(values);
    }
    static get(shape, name) {
      return shape.#values[name];
    }
    /**
     * An equal number or text is left out, but an object goes again, since it may have been
     * changed in place, as by points.push(5, 5). Its content is read only in take(), so it goes
     * out as it is by then.
     */
    static set(shape, name, value) {
      if (shape.#values[name] === value && typeof value !== 'object') return;
      shape.#values[name] = value;
      changes.push(['set', shape.#id, name, value]);
    }
    set(values) {
      for (const name in values) this[name] = values[name];
    }
    /**
     * A child leaves its former parent first, so the index counts without it: in [a, b, c], add(a,
     * 2) gives [b, c, a]. The members of a list go to the end one by one, whatever the index.
     */
    add(child, index) {
      if (Array.isArray(child)) return child.forEach((each) => this.add(each));
      child.parent?.children.splice(child.parent.children.indexOf(child), 1);
      child.parent = this;
      this.children.splice(index ?? this.children.length, 0, child);
      changes.push(['add', this.#id, child.#id, index ?? null]);
    }
    remove(child = this) {
      if (!child.parent) return;
      child.parent.children.splice(child.parent.children.indexOf(child), 1);
      child.parent = null;
      changes.push(['remove', child.#id]);
    }
    clear() {
      // Goes through a copy, because remove() shortens the list itself and the loop would skip
      // every second child.
      for (const child of [...this.children]) child.remove();
    }
    removeAll() {
      this.clear();
    }
    destroy() {
      this.remove();
    }
  }
  for (const name of properties) {
    Object.defineProperty(Shape.prototype, name, {
      get() {
        return Shape.get(this, name);
      },
      set(value) {
        Shape.set(this, name, value);
      },
    });
  }
  const constructors = Object.fromEntries(kinds.map((kind) => [
    kind,
    class extends Shape {
      constructor(values) {
        super(kind, values);
      }
    },
  ]));

  // Counted for both services together, so a number alone finds its promise in "waiting".
  let calls = 0;
  const waiting = new Map();
  const openCapture = (service) => {
    const listeners = new Set();
    const state = { isRunning: false, mirror: true, sampleWidth: 160, sampleHeight: 100 };
    let frame = null;
    // The promise is kept under the number just written: its executor runs at once, before another
    // call can raise the count. It stays open until tell() gets an answer with that number.
    const call = (method, argument = null) => {
      changes.push(['call', ++calls, service, method, argument]);
      return new Promise((resolve, reject) => waiting.set(calls, { resolve, reject }));
    };
    return {
      // News without an answer only updates the state: looking up undefined finds no promise to
      // settle.
      tell(news) {
        const { answer, ...rest } = parse(news);
        Object.assign(state, rest);
        if (!state.isRunning) frame = null;
        const asked = waiting.get(answer?.number);
        waiting.delete(answer?.number);
        if (answer?.error) asked?.reject(new Error(answer.error));
        else asked?.resolve();
      },
      show(data, width, height) {
        frame = { data: new Uint8ClampedArray(data), width, height };
        for (const listener of listeners) listener(frame);
      },
      service: {
        start: () => call('start'),
        stop: () => call('stop'),
        isRunning: () => state.isRunning,
        getLatestFrame: () => frame,
        getSampleSize: () => ({ width: state.sampleWidth, height: state.sampleHeight }),
        updateConfig(config) {
          call('updateConfig', config);
        },
        getMirror: () => state.mirror,
        // The preset sees its new value at once; later news from the page can overwrite it.
        setMirror(mirror) {
          state.mirror = !!mirror;
          call('setMirror', state.mirror);
        },
        onFrame: (listener) => void listeners.add(listener),
        offFrame: (listener) => void listeners.delete(listener),
      },
    };
  };
  const captures = { screen: openCapture('screen'), camera: openCapture('camera') };

  const screenRegionAnalyzer = {
    analyze: ({ data, width, height }, options = {}) =>
      parse(ask('analyze', null, 0, stringify([width, height, options]), data.buffer)),
    resetDominantHue: () => void ask('resetHue', null, 0, '[]'),
  };
  const ScreenRegionAnalyzer = {
    hslToString: (h, s, l) => `hsl(${h}, ${s}%, ${l}%)`,
    hslToHex: (h, s, l) => ask('hslToHex', null, 0, stringify([h, s, l])),
  };
  // Missing values turn into null in the JSON, which the page reads as no values. "void" keeps the
  // length of the list from the preset.
  const say = (kind, isReady) => (text, values, options) =>
    void changes.push(['toast', kind, '' + text, isReady, values, { description: options?.description }]);
  const toast = {
    success: say('success', false),
    error: say('error', false),
    info: say('info', false),
    warning: say('warning', false),
    raw: (kind, text, options) => say(kind, true)(text, {}, options),
  };
  globalThis.__LV_SCREEN_PRESET__ = {
    screenCapturerService: captures.screen.service,
    screenRegionAnalyzer,
    ScreenRegionAnalyzer,
  };
  globalThis.__LV_CAMERA_PRESET__ = {
    cameraCapturerService: captures.camera.service,
    screenRegionAnalyzer,
    ScreenRegionAnalyzer,
    toast,
  };

  const tree = new Shape();
  return {
    context: (width, height) => ({ app: { width, height, tree }, ...constructors }),
    take() {
      const told = changes.length ? stringify(changes) : '';
      changes = [];
      return told;
    },
    tell: (service, news) => captures[service].tell(news),
    show: (service, data, width, height) => captures[service].show(data, width, height),
  };
});
