/**
 * Loads the preset programs as plain text while the module is imported, then makes further
 * versions by rewriting that text. `versionOf` takes an original from `presetCodes`, replaces its
 * labels and defaults, and returns it under the same id, so ids repeat within `sharedPresets`. The
 * patterns here and in `fieldOf` rely on a fixed layout: top-level fields indented by two spaces,
 * texts in single quotes, and a parameter's key and default on one line.
 */
const files = import.meta.glob<string>('./presets/*.preset', { query: '?raw', import: 'default', eager: true });

/** Program text by its own id. All of them follow the guide for presets. */
export const presetCodes = new Map(
  Object.entries(files).map(([file, code]) => [/([\w-]+)\.preset$/.exec(file)![1], code.trim()]),
);

/**
 * The first item is the id of an original in `presetCodes`, not program text. The keys of
 * `defaults` are parameter keys of that program.
 */
type Line = [code: string, icon: string, name: string, description: string, defaults: Record<string, number | string>];

/** The same programs in other colours and moods, as players share them. */
const versions: Line[] = [
  ['ocean-breath', '🏝️', '珊瑚浅滩', '透明的浅水在珊瑚上轻轻摇晃', { hue: 168, foam: 0.9 }],
  ['ocean-breath', '🌅', '熔金海面', '夕阳下的海，浪尖全是金色', { hue: 34, foam: 0.4 }],
  ['ember-bed', '💙', '蓝焰炉火', '安静的蓝色火焰，从底排慢慢升起', { hue: 205, speed: 0.7 }],
  ['ember-bed', '🐉', '翡翠龙息', '绿色的火舌一路舔到顶排', { hue: 110, height: 0.9 }],
  ['silk-flow', '🍑', '蜜桃绸缎', '桃色与杏色交叠，柔和得像一块绸子', { hue: 12, range: 50 }],
  ['silk-flow', '🌿', '薄荷轻纱', '薄荷绿与湖水蓝慢慢流动', { hue: 160, range: 60 }],
  ['silk-flow', '🦄', '幻彩极光纸', '把整条彩虹揉进一张会动的糖纸', { hue: 180, range: 360 }],
  ['polar-curtain', '💜', '紫夜光幕', '紫色的光幕垂在安静的夜里', { hue: 265, curtains: 2 }],
  ['polar-curtain', '❤️‍🔥', '赤色极光', '百年一遇的红色极光', { hue: 345, speed: 0.7 }],
  ['galaxy-arms', '🔥', '烈焰星云', '燃烧的星云绕着白热的核心旋转', { hue: 8, arms: 2 }],
  ['galaxy-arms', '🧊', '冰晶旋涡', '六道冰蓝色的旋臂，转得很慢', { hue: 190, arms: 6, speed: 0.5 }],
  ['candy-twist', '🎄', '节日手杖', '红白绿三色条纹，冬天的味道', {
    first: '#e3122f',
    second: '#fff4ea',
    third: '#0c9c48',
  }],
  ['candy-twist', '🚧', '施工警戒', '黑黄警戒条纹，请勿靠近键盘', {
    first: '#ffb800',
    second: '#140e00',
    third: '#ffb800',
    width: 70,
  }],
  ['firefly-meadow', '🔮', '蓝光水母', '一只只水母亮起幽蓝的光', { hue: 195, count: 14, speed: 0.6 }],
  ['ripple-pond', '🌋', '岩浆气泡', '气泡在岩浆里炸开，一圈圈橙红', { hue: 18, rate: 5 }],
  ['ripple-pond', '🪷', '荷塘夜雨', '粉色的涟漪，一滴一滴', { hue: 320, rate: 2, speed: 0.7 }],
  ['comet-race', '🛸', '环形赛道', '六颗彗星首尾相接，谁也不让谁', { comets: 6, speed: 1.4, trailDecay: 0.09 }],
  ['petal-breeze', '🍁', '秋枫满径', '红叶一片片落下，踩上去会响', { petal: '#ff5a1f', count: 20 }],
  ['city-windows', '🧪', '霓虹公寓', '每一扇窗都亮着粉紫色的灯', { hue: 305, awake: 0.7 }],
  ['city-windows', '🖥️', '机房长夜', '服务器的指示灯彻夜闪烁', { hue: 140, awake: 0.4, speed: 2 }],
  ['pendulum-wave', '🧘', '静心摆波', '放慢一半的摆波，盯着看会安静下来', { speed: 0.5, hue: 200 }],
  ['snow-hush', '🌧️', '春雪初融', '暖一点的夜，雪花落得更快', { sky: '#2a1648', speed: 1.6 }],
  ['radar-watch', '🌊', '深海声呐', '蓝色声呐扫过海底，有东西在那里', { hue: 205, targets: 6, speed: 0.7 }],
  ['lava-lamp', '🥝', '青柠熔岩灯', '七十年代的灯，青柠味的蜡', { hue: 130 }],
  ['lava-lamp', '🫐', '蓝莓熔岩灯', '蓝紫色的蜡团慢慢上升', { hue: 265, blobs: 8 }],
  ['neon-rain', '🟩', '代码雨幕', '密集的雨丝，像屏幕里落下的字符', { drops: 28, speed: 1.3, trailDecay: 0.05 }],
  ['dusk-skyline', '🌞', '巨日黄昏', '太阳大得占满半个键盘', { sun: 6, speed: 0.6 }],
  ['bass-bloom', '🥁', '鼓点绿洲', '绿色的光环跟着鼓点绽放', { hue: 130, sensitivity: 1.3 }],
  ['sound-towers', '🎹', '钢琴阶梯', '二十根细柱，每个音都有自己的位置', { towers: 20, hue: 280 }],
  ['sound-towers', '🔊', '低音大厦', '八座宽塔，给低音多的歌', { towers: 8, hue: 10 }],
  ['groove-ribbon', '🎻', '弦乐缎带', '温暖的三条缎带，适合慢歌', { hue: 15, speed: 0.6 }],
];

const valueOf = (value: number | string) => (typeof value === 'string' ? `'${value}'` : String(value));

/** The panel's default and the program's own fallback stay equal. */
function versionOf([id, icon, name, description, defaults]: Line): { id: string; code: string } {
  // An id without a preset file would break the first replacement below and with it the import of
  // this module. The original in the map stays as it is, since replacing makes a new string.
  let code = presetCodes.get(id)!;
  for (const [field, text] of Object.entries({ name: `${icon} ${name}`, icon, description })) {
    // The line break and exactly two spaces keep deeper fields of the same name, such as those of
    // a parameter, out of reach.
    code = code.replace(new RegExp(`(\\n  ${field}: )'.*'`), `$1'${text}'`);
  }
  for (const [key, value] of Object.entries(defaults)) {
    // Matches the declared default as well as each `params.hue ?? 200` in the drawing code, hence
    // the global flag. A key that the program lacks changes nothing and raises no error.
    const places = new RegExp(`(key: '${key}'.* default: |params\\.${key} \\?\\? )('.*?'|[\\d.]+)`, 'g');
    // A number directly follows the group reference: 168 gives `$1168`. With only two groups in
    // the pattern this reads as group 1 and then 168; with eleven groups it would mean group 11.
    code = code.replace(places, `$1${valueOf(value)}`);
  }
  return { id, code };
}

/** Every shared preset, the originals first. */
export const sharedPresets = [...presetCodes].map(([id, code]) => ({ id, code })).concat(versions.map(versionOf));

/**
 * Reads only single-quoted text up to the next quote, and gives an empty string for a field it
 * does not find.
 */
export const fieldOf = (code: string, field: string) => new RegExp(`\\n  ${field}: '([^']*)'`).exec(code)?.[1] ?? '';
