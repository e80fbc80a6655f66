/**
 * Builds three animated sample materials, each a name with its objects and timeline as JSON texts.
 * A scene is written briefly as shapes, each with starting properties and a table of changes by
 * time; `scene` expands these into full objects and full keyframes. Objects and keyframes are
 * joined only by ids made from a shape's position in the list.
 */
type Properties = Record<string, number | string>;
type Shape = [type: 'rect' | 'ellipse', name: string, properties: Properties, changes: Record<number, Properties>];

const tags = { rect: 'Rect', ellipse: 'Ellipse' };
/**
 * Spread after a shape's own properties, so these values win, in the object as well as in the
 * state before its first keyframe.
 */
const own = { rect: { cornerRadius: 0 }, ellipse: { startAngle: 0, endAngle: 0, innerRadius: 0 } };

/** A drawn material in the form in which the effect creator saves it. Each keyframe changes the one before it. */
function scene(name: string, duration: number, shapes: Shape[]) {
  const idOf = (at: number) => `obj_${at + 1}`;
  // List order is stacking order: in the sunrise the sky gets 1, the sun 2 and the sea 3, so the
  // sun sets behind the sea.
  const objects = shapes.map(([type, shape, properties], at) => ({
    id: idOf(at),
    type,
    name: shape,
    data: { tag: tags[type], ...properties, ...own[type], draggable: true, editable: true, zIndex: at + 1 },
  }));
  const keyframes = shapes.map(([type, , { fill, ...place }, changes], at) => {
    // Carries the state from one keyframe to the next, so a change names only what differs. A slat
    // recoloured at 1500 still has that colour at 2600, where only `x` and `width` are given. This
    // relies on `Object.entries` listing whole-number keys in ascending order.
    let properties: Properties = { rotation: 0, scale: 1, opacity: 1, ...place, ...own[type], fill };
    return [
      idOf(at),
      Object.entries(changes).map(([time, change]) => ({
        time: Number(time),
        properties: properties = { ...properties, ...change },
      })),
    ];
  });
  return {
    name,
    objects: JSON.stringify(objects),
    timeline: JSON.stringify({ timeline: { duration, keyframes: Object.fromEntries(keyframes) } }),
  };
}

const whole = { x: 0, y: 0, width: 800, height: 500 };
/** A circle that keeps its centre while it grows. */
const round = (x: number, y: number, size: number) => ({ x: x - size / 2, y: y - size / 2, width: size, height: size });
/**
 * The blinds make one slat per colour and wrap with `% 6`, so a change in length must be followed
 * there.
 */
const colours = ['#ff2d55', '#ff9500', '#ffe14d', '#34e07a', '#32b8ff', '#a05cff'];

export const scenes = [
  scene('窗外的日出', 9000, [
    [
      'rect',
      '天空',
      { ...whole, fill: '#0b1240' },
      { 0: { fill: '#0b1240' }, 3000: { fill: '#c2336b' }, 5000: { fill: '#ff8a3d' }, 9000: { fill: '#0b1240' } },
    ],
    [
      'ellipse',
      '太阳',
      { ...round(180, 560, 210), fill: '#ff5a2a' },
      {
        0: { ...round(180, 560, 210), fill: '#ff5a2a' },
        4500: { ...round(400, 215, 210), fill: '#ffe9a8' },
        9000: { ...round(620, 560, 210), fill: '#ff5a2a' },
      },
    ],
    [
      'rect',
      '海面',
      { x: 0, y: 318, width: 800, height: 182, fill: '#06235c' },
      { 0: { fill: '#06235c' }, 4500: { fill: '#1c8fc4' }, 9000: { fill: '#06235c' } },
    ],
  ]),
  scene(
    '彩虹百叶窗',
    6000,
    colours.map((fill, at): Shape => {
      // Six slats of 134 reach 804, just enough to cover the width of 800.
      const x = at * 134;
      // Narrows around the middle: the second slat starts at 134, and at width 20 its `x` is 134 +
      // 57 = 191.
      const slat = (width: number) => ({ x: x + (134 - width) / 2, width });
      // Each slat runs 350 later than the one before. The first is narrowest at 1500 and wide
      // again at 2600, the last at 3250 and 4350, so all are closed before 6000.
      return [
        'rect',
        `叶片 ${at + 1}`,
        { x, y: 0, width: 134, height: 500, fill },
        {
          0: slat(134),
          [600 + at * 350]: slat(134),
          [1500 + at * 350]: { ...slat(20), fill: colours[(at + 3) % 6] },
          [2600 + at * 350]: slat(134),
          6000: { ...slat(134), fill },
        },
      ];
    }),
  ),
  scene('心跳', 1800, [
    [
      'rect',
      '夜色',
      { ...whole, fill: '#24000f' },
      { 0: { fill: '#24000f' }, 250: { fill: '#5c0628' }, 900: { fill: '#24000f' } },
    ],
    [
      'ellipse',
      '外圈',
      { ...round(400, 250, 260), fill: '#a80f45' },
      {
        0: round(400, 250, 260),
        220: round(400, 250, 620),
        500: round(400, 250, 380),
        720: round(400, 250, 520),
        1500: round(400, 250, 260),
      },
    ],
    [
      'ellipse',
      '内圈',
      { ...round(400, 250, 120), fill: '#ff5c8a' },
      {
        0: round(400, 250, 120),
        200: round(400, 250, 340),
        480: round(400, 250, 180),
        700: round(400, 250, 280),
        1400: round(400, 250, 120),
      },
    ],
  ]),
];
