/* eslint-disable @typescript-eslint/no-unused-expressions */
// Runs inside the interpreter, before a preset. `OP` and a name stand for the code of an operation, and the members of the
// contexts are written from the same table. This side makes presets comfortable; it protects nothing.
((ask, measure) => {
  const SEPARATOR = '\u0001';
  const { parse, stringify } = JSON;
  const b = new Float64Array(8192);
  // choose flushes once n has passed this mark. At 8150 there are still 42 places left, enough for
  // its own two numbers and the operation after them. A write past the end of a typed array
  // vanishes without an error.
  const LAST = 8150;
  let n = 1;
  // Id of the surface the batch chose last. pack sets it back to -1, so the next batch has to name
  // its surface again.
  let at = -1;
  // Texts travel beside the numbers without an index, so an operation that takes one must push
  // exactly one, in the order of the operations.
  let texts = [];
  let frame = 0;
  let slots = 0;
  let openSaves = 0;
  /** A font or state that texts are measured by is still waiting. */
  let isFontWaiting = false;
  // From a surface's id to the function that clears what its context remembers, for changes of
  // size and frames that end with uneven saves.
  const forgets = new Map();

  // Closes the batch. b[0] gets the count with itself included, so 4 means that places 1 to 3 are
  // filled. The numbers stay in b and have to be read before the next operation writes over them.
  const pack = () => {
    b[0] = n;
    n = 1;
    at = -1;
    isFontWaiting = false;
    const joined = texts.join(SEPARATOR);
    texts = [];
    return joined;
  };
  const choose = (id) => {
    // The flush comes before the comparison: it sets at to -1, so the new batch names the surface
    // even when that has not changed.
    if (n > LAST) ask('draw', pack());
    if (at === id) return;
    b[n++] = OP.choose;
    b[n++] = at = id;
  };
  /** The answer depends on what was drawn before. */
  const askAt = (id, what, args, buffer) => {
    const waiting = pack();
    return ask(what, waiting, id, stringify(args), buffer);
  };

  /** Told as one text, the width first: it is what most presets ask for. */
  class TextMetrics {
    #told;
    constructor(told) {
      this.#told = told;
    }
    /**
     * The getters below are defined outside the class body, where #told cannot be reached. Place 0
     * is the width, so of '12,0,11,9,3,10,4' actualBoundingBoxAscent reads place 3, which is 9.
     */
    static part(metrics, index) {
      return +metrics.#told.split(',')[index];
    }
    get width() {
      return parseFloat(this.#told);
    }
  }
  [
    'actualBoundingBoxLeft',
    'actualBoundingBoxRight',
    'actualBoundingBoxAscent',
    'actualBoundingBoxDescent',
    'fontBoundingBoxAscent',
    'fontBoundingBoxDescent',
  ].forEach((name, i) => {
    Object.defineProperty(TextMetrics.prototype, name, {
      get() {
        return TextMetrics.part(this, i + 1);
      },
    });
  });

  const error = (name, message) => {
    const made = new RangeError(message);
    made.name = name;
    return made;
  };
  const negative = (radius) => error('IndexSizeError', `The radius provided (${radius}) is negative.`);
  const finite = (...values) => {
    if (!values.every((value) => Number.isFinite(+value)))
      throw new TypeError('The provided double value is non-finite.');
  };

  /** A gradient or pattern is told again at its first use in a frame. */
  class Paint {
    #tell;
    #frame = -1;
    #slot = 0;
    constructor(tell) {
      this.#tell = tell;
    }
    /**
     * Slots count from 0 again in each frame, so a number means something only together with
     * #frame. That starts at -1, which no frame has, so the first use tells the paint.
     */
    static use(paint, id) {
      if (paint.#frame !== frame) {
        paint.#frame = frame;
        paint.#slot = slots++;
        paint.#tell(paint.#slot, id);
      }
      return paint.#slot;
    }
    /** Where this frame has it, if it has been used in it. */
    static slotOf(paint) {
      return paint.#frame === frame ? paint.#slot : null;
    }
  }
  const tellStop = (slot, offset, color) => {
    // at is read before choose can flush, so a new batch goes on with the same surface.
    choose(at);
    b[n++] = OP.colorStop;
    b[n++] = slot;
    b[n++] = offset;
    texts.push(color);
  };
  const goodColors = new Set();
  class CanvasGradient extends Paint {
    #stops;
    constructor(code, values) {
      finite(...values);
      // this cannot be used before super, so the teller closes over a local array that #stops then
      // shares, and stops added later are told too. It holds pairs: an offset, then its colour.
      const stops = [];
      super((slot, id) => {
        choose(id);
        b[n++] = code;
        b[n++] = slot;
        for (let i = 0; i < values.length; i++) b[n++] = values[i];
        for (let i = 0; i < stops.length; i += 2) tellStop(slot, stops[i], stops[i + 1]);
      });
      this.#stops = stops;
    }
    addColorStop(offset, color) {
      finite(offset);
      if (offset < 0 || offset > 1)
        throw error('IndexSizeError', `The provided value (${offset}) is outside the range (0.0, 1.0).`);
      const text = '' + color;
      // A new colour costs a question to the other side and is remembered only if ask does not
      // throw. Once the set has passed 2000 entries, the next new colour empties it first.
      if (!goodColors.has(text)) {
        ask('color', null, 0, stringify([text]));
        if (goodColors.size > 2000) goodColors.clear();
        goodColors.add(text);
      }
      this.#stops.push(+offset, text);
      // A gradient already told in this frame gets the stop sent at once; otherwise its next use
      // tells the whole list.
      const slot = Paint.slotOf(this);
      if (slot !== null) tellStop(slot, +offset, text);
    }
  }
  class CanvasPattern extends Paint {}

  const surfaceIds = new WeakMap();
  // Weak references by id, which dropUnused goes through. The picture with id 0 is not entered and
  // so is never dropped.
  const canvases = new Map();
  let lastId = 0;

  const dropUnused = () => {
    for (const [id, canvas] of canvases) {
      if (canvas.deref()) continue;
      canvases.delete(id);
      forgets.delete(id);
      // With surface 0 chosen, at cannot go on naming the surface that is dropped.
      choose(0);
      b[n++] = OP.drop;
      b[n++] = id;
    }
  };

  const idOf = (source) => {
    const id = surfaceIds.get(source);
    if (id === undefined) throw new TypeError('Only a canvas can be drawn.');
    if (!source.width || !source.height) throw error('InvalidStateError', 'The canvas has a width or height of 0.');
    return id;
  };

  const image = (width, height, buffer) => ({
    width,
    height,
    colorSpace: 'srgb',
    data: buffer ? new Uint8ClampedArray(buffer) : new Uint8ClampedArray(width * height * 4),
  });

  const corners = (radii) => {
    const list = (Array.isArray(radii) ? radii : [radii ?? 0]).map((radius) =>
      typeof radius === 'object' ? radius.x : +radius
    );
    for (const radius of list) if (radius < 0) throw negative(radius);
    // Missing corners copy others, as in CSS: [4] gives 4, 4, 4, 4, [4, 8] gives 4, 8, 4, 8 and
    // [4, 8, 2] gives 4, 8, 2, 8.
    const [a = 0, second = a, third = a, fourth = second] = list;
    return [a, second, third, fourth];
  };
  const evenOdd = (rule) => (rule === 'evenodd' ? 1 : 0);

  const openContext = (id, canvas) => {
    /* last values */
    let paints = [];
    // Sets the remembered values to undefined, so that a setter sends its value even if it equals
    // the last one. This is needed wherever the surface's state changes without the setters, as in
    // restore.
    const forget = () => {
      /* forget */
    };
    forgets.set(id, () => {
      // paints[0] belongs to the outermost open save, so giving up the open saves brings back the
      // paints from before the first of them.
      if (paints.length) [fillPaint, strokePaint] = paints[0];
      paints = [];
      forget();
    });
    const gradient = (code, values) => new CanvasGradient(code, values);
    return {
      canvas,
      /* members */
      restore() {
        choose(id);
        b[n++] = OP.restore;
        // Set after choose, because a flush in there clears the flag. The font that comes back may
        // differ from the one sent last.
        isFontWaiting = true;
        openSaves--;
        if (paints.length) [fillPaint, strokePaint] = paints.pop();
        forget();
      },
      reset() {
        choose(id);
        b[n++] = OP.reset;
        isFontWaiting = true;
        forget();
      },
      fill(rule) {
        choose(id);
        b[n++] = OP.fill;
        b[n++] = evenOdd(rule);
      },
      clip(rule) {
        choose(id);
        b[n++] = OP.clip;
        b[n++] = evenOdd(rule);
      },
      roundRect(x, y, width, height, radii) {
        const [a, second, third, fourth] = corners(radii);
        choose(id);
        b[n++] = OP.roundRect;
        b[n++] = x;
        b[n++] = y;
        b[n++] = width;
        b[n++] = height;
        b[n++] = a;
        b[n++] = second;
        b[n++] = third;
        b[n++] = fourth;
      },
      setTransform(a, second, c, d, e, f) {
        // No argument means the identity, and an object is read by its members a to f. A parameter
        // named b would hide the buffer, hence second.
        const m = a === undefined ? { a: 1, b: 0, c: 0, d: 1, e: 0, f: 0 } : a;
        const values = typeof m === 'object' ? [m.a, m.b, m.c, m.d, m.e, m.f] : [a, second, c, d, e, f];
        choose(id);
        b[n++] = OP.setTransform;
        for (let i = 0; i < 6; i++) b[n++] = values[i];
      },
      getTransform: () => parse(askAt(id, 'transform', [])),
      setLineDash(list) {
        const lengths = Array.from(list, Number);
        // A negative, infinite or NaN length makes the call do nothing, and the old dashes stay.
        if (!lengths.every((length) => length >= 0 && length < Infinity)) return;
        choose(id);
        b[n++] = OP.setLineDash;
        texts.push(lengths.join());
      },
      getLineDash: () => parse(askAt(id, 'dash', [])),
      fillText(text, x, y, width) {
        choose(id);
        b[n++] = OP.fillText;
        b[n++] = x;
        b[n++] = y;
        // A width left out is stored as NaN, which is what a Float64Array makes of undefined.
        b[n++] = width;
        texts.push('' + text);
      },
      strokeText(text, x, y, width) {
        choose(id);
        b[n++] = OP.strokeText;
        b[n++] = x;
        b[n++] = y;
        b[n++] = width;
        texts.push('' + text);
      },
      measureText(text) {
        // measure does not take the batch along, so a waiting font is sent first. pack clears the
        // flag, and more texts in the same font need no flush.
        if (isFontWaiting) ask('draw', pack());
        return new TextMetrics(measure(id, '' + text));
      },
      drawImage(source, ...place) {
        const from = idOf(source);
        // Keyed by how many numbers follow the source: drawImage(c, 0, 0, 50, 50) has four and
        // becomes drawScaled.
        const codes = { 2: OP.drawAt, 4: OP.drawScaled, 8: OP.drawPart };
        const code = codes[place.length];
        if (!code) throw new TypeError('drawImage takes 3, 5 or 9 arguments.');
        choose(id);
        b[n++] = code;
        b[n++] = from;
        for (let i = 0; i < place.length; i++) b[n++] = place[i];
      },
      createLinearGradient: (ax, ay, bx, by) => gradient(OP.linearGradient, [ax, ay, bx, by]),
      createRadialGradient(ax, ay, ar, bx, by, br) {
        for (const radius of [ar, br]) if (radius < 0) throw negative(radius);
        return gradient(OP.radialGradient, [ax, ay, ar, bx, by, br]);
      },
      createConicGradient: (angle, x, y) => gradient(OP.conicGradient, [angle, x, y]),
      createPattern(source, repetition) {
        idOf(source);
        // The pattern keeps the picture of this moment.
        const copy = createCanvas(source.width, source.height);
        copy.getContext('2d').drawImage(source, 0, 0);
        // This closure holds copy, which canvases refers to only weakly, so the surface stays as
        // long as the pattern does.
        return new CanvasPattern((slot, user) => {
          choose(user);
          b[n++] = OP.pattern;
          b[n++] = slot;
          b[n++] = idOf(copy);
          texts.push(repetition ? '' + repetition : 'repeat');
        });
      },
      isPointInPath: (x, y, rule) => askAt(id, 'inPath', [+x, +y, evenOdd(rule)]),
      isPointInStroke: (x, y) => askAt(id, 'inStroke', [+x, +y]),
      createImageData: (width, height) => (typeof width === 'object'
        ? image(width.width, width.height)
        : image(Math.abs(width), Math.abs(height))),
      getImageData(x, y, width, height) {
        // stringify would turn NaN and Infinity into null, so they are refused before the question
        // is asked.
        finite(x, y, width, height);
        return image(
          Math.abs(Math.trunc(width)),
          Math.abs(Math.trunc(height)),
          askAt(id, 'read', [x, y, width, height]),
        );
      },
      putImageData(picture, x, y, ...part) {
        const { data: { buffer }, width, height } = picture;
        askAt(id, 'write', [width, height, x, y, ...part], buffer);
      },
      getContextAttributes: () => ({
        alpha: true,
        colorSpace: 'srgb',
        desynchronized: false,
        willReadFrequently: true,
      }),
      isContextLost: () => false,
    };
  };

  // Nothing here may hold itself in a circle: a surface goes as soon as its last user does.
  const openCanvas = (id, width, height) => {
    let context;
    const resize = () => {
      // The operation carries the id of its target itself. For a new canvas it is the first one to
      // name that id.
      choose(0);
      b[n++] = OP.size;
      isFontWaiting = true;
      b[n++] = id;
      b[n++] = width;
      b[n++] = height;
      forgets.get(id)?.();
    };
    // The picture of the keyboards keeps its size: setting one only empties it.
    const side = (value) => Math.max(0, Math.trunc(+value) || 0);
    const canvas = {
      get width() {
        return width;
      },
      set width(value) {
        // side turns -3 and 'wide' into 0 and '12.9' into 12.
        if (id) width = side(value);
        resize();
      },
      get height() {
        return height;
      },
      set height(value) {
        if (id) height = side(value);
        resize();
      },
      getContext(kind) {
        if (kind !== '2d') return null;
        // The context holds its canvas, so the canvas refers back only weakly. Once a preset has
        // let go of the context, a new one opens with nothing remembered and replaces the entry in
        // forgets.
        const known = context?.deref() ?? openContext(id, this);
        if (context?.deref() !== known) context = new WeakRef(known);
        return known;
      },
    };
    surfaceIds.set(canvas, id);
    if (id) {
      dropUnused();
      canvases.set(id, new WeakRef(canvas));
      resize();
    }
    return canvas;
  };
  // Ids start at 1 and are not used twice; 0 is the picture that open makes.
  const createCanvas = (width, height) => openCanvas(++lastId, width, height);

  globalThis.document = {
    createElement(tag) {
      if (/^canvas$/i.test(tag)) return createCanvas(1, 1);
      throw new Error(`无法在 Worker 中创建 <${tag}> 元素`);
    },
  };
  const silent = () => {};
  globalThis.console = { log: silent, info: silent, warn: silent, error: silent, debug: silent };

  let preset, picture, state, audio, screen, stage;
  let params = {};
  // Built anew for each call, so the size is current. canvas2d follows the spread and wins over a
  // stage member of that name.
  const context = () => ({
    app: undefined,
    width: picture.width,
    height: picture.height,
    Rect: undefined,
    Ellipse: undefined,
    Polygon: undefined,
    Star: undefined,
    Line: undefined,
    Group: undefined,
    Path: undefined,
    ...stage?.context(picture.width, picture.height),
    canvas2d: picture.getContext('2d'),
  });
  const finish = () => {
    // A new frame makes the slots of earlier paints stale, so their numbers can start again.
    frame++;
    slots = 0;
    if (openSaves !== 0) { for (const forget of forgets.values()) forget(); }
    openSaves = 0;
    return pack();
  };

  return {
    numbers: b.buffer,
    pack: finish,
    describe(thrown) {
      const line = /preset\.js:(\d+)/.exec(thrown?.stack)?.[1];
      // 450 characters leave room for the line number within the 500 of limits.error.
      return ('' + thrown).slice(0, 450) + (line ? `（第 ${line} 行）` : '');
    },
    joinStage(start, kinds, properties) {
      // Has to run before the three members below, which use stage without a check.
      stage = start(ask, parse(kinds), parse(properties));
    },
    takeChanges: () => stage.take(),
    tellCapture: (service, news) => stage.tell(service, news),
    showCapture: (service, data, width, height) => stage.show(service, data, width, height),
    open(value, width, height) {
      if (value === null || typeof value !== 'object' || typeof value.setup !== 'function')
        throw new Error('预设缺少 setup 函数');
      preset = value;
      picture = openCanvas(0, width, height);
      return finish();
    },
    setParams(text) {
      params = parse(text);
    },
    setAudio(frequencyData, bass, mid, treble, average, binCount) {
      audio = frequencyData && { frequencyData: new Uint8Array(frequencyData), bass, mid, treble, average, binCount };
    },
    setScreen(data, width, height) {
      screen = data && {
        regions: [],
        dominantColor: '',
        brightness: 0,
        frameData: { width, height, colorSpace: 'srgb', data: new Uint8ClampedArray(data) },
      };
    },
    setup() {
      // Without a returned state isMoving stays false, and the preset's own cleanup is not called.
      state = preset.setup(context(), params);
      return finish();
    },
    isMoving: () => !!state && typeof preset.render === 'function',
    render(deltaTime, elapsedTime) {
      preset.render(context(), state, { audio, screen, deltaTime, elapsedTime }, params);
      return finish();
    },
    cleanup() {
      if (state) preset.cleanup?.(context(), state);
    },
  };
});
