/*
 * Draws hearts that fly out of burst points on the surface. Each render rebuilds the points if
 * their mode, count or surface size changed, lets the points that are due add hearts, moves the
 * hearts, drops those past their age, and draws the rest. Hearts and points live in the state
 * between frames, while settings are read afresh. Gravity and friction therefore act at once on
 * hearts in flight, but speed, spin, life, size and colour are fixed at birth.
 */
import { PresetType, type HybridMusicPreset } from '@/data/presets';
import { defineParams, type Values } from './params';

const params = defineParams({
  burstMode: {
    name: '爆发模式',
    type: 'select',
    default: 'center',
    options: [
      { label: '中心爆发', value: 'center' },
      { label: '四角爆发', value: 'corners' },
      { label: '四角+中心', value: 'corners_center' },
      { label: '边缘喷射', value: 'edges' },
      { label: '网格分布', value: 'grid' },
      { label: '随机位置', value: 'random' },
    ],
    description: '心形爆发的位置模式',
  },
  pointCount: {
    name: '爆发点数量',
    type: 'number',
    default: 5,
    min: 1,
    max: 12,
    step: 1,
    description: '同时存在的爆发点数量（仅对grid/random模式有效）',
  },
  burstInterval: {
    name: '爆发间隔',
    type: 'number',
    default: 2500,
    min: 800,
    max: 5000,
    step: 100,
    description: '各爆发点的平均时间间隔（毫秒）',
  },
  intervalVariation: {
    name: '间隔随机性',
    type: 'number',
    default: 0.5,
    min: 0,
    max: 1,
    step: 0.1,
    description: '爆发间隔的随机变化程度（0=固定，1=完全随机）',
  },
  heartCount: {
    name: '每次数量',
    type: 'number',
    default: 12,
    min: 5,
    max: 25,
    step: 5,
    description: '单次爆发产生的心形数量',
  },
  initialSpeed: {
    name: '初始速度',
    type: 'number',
    default: 3,
    min: 1,
    max: 8,
    step: 0.5,
    description: '心形飞出的初始速度',
  },
  gravity: {
    name: '重力强度',
    type: 'number',
    default: 0.15,
    min: 0,
    max: 0.5,
    step: 0.05,
    description: '模拟重力的下坠加速度',
  },
  friction: {
    name: '摩擦系数',
    type: 'number',
    default: 0.98,
    min: 0.9,
    max: 0.99,
    step: 0.01,
    description: '速度衰减系数，越小衰减越快',
  },
  lifeTime: {
    name: '生命周期',
    type: 'number',
    default: 3000,
    min: 1500,
    max: 6000,
    step: 250,
    description: '心形存活时间（毫秒）',
  },
  rotationSpeed: {
    name: '旋转速度',
    type: 'number',
    default: 2,
    min: 0,
    max: 5,
    step: 0.5,
    description: '心形旋转速度（度/帧）',
  },
  baseScale: {
    name: '粒子大小',
    type: 'number',
    default: 1,
    min: 0.5,
    max: 2,
    step: 0.1,
    description: '心形基础尺寸倍数',
  },
  colorMode: {
    name: '颜色模式',
    type: 'select',
    default: 'warm',
    options: [
      { label: '浪漫暖色', value: 'warm' },
      { label: '梦幻冷色', value: 'cool' },
      { label: '彩虹色', value: 'rainbow' },
      { label: '自定义', value: 'custom' },
    ],
    description: '心形颜色方案',
  },
  customColor: { name: '自定义颜色', type: 'color', default: '#ff1493', description: '当颜色模式为自定义时使用' },
});

const COLOR_SCHEMES: Record<string, readonly string[]> = {
  warm: ['#ff0000', '#ff4d4d', '#ff80ab', '#ea80fc', '#e040fb', '#ff1744', '#d500f9', '#f50057'],
  cool: ['#00bcd4', '#26c6da', '#4dd0e1', '#80deea', '#b2ebf2', '#18ffff', '#84ffff', '#00e5ff'],
  rainbow: ['#ff0000', '#ff7f00', '#ffff00', '#00ff00', '#00ffff', '#0000ff', '#8b00ff', '#ff00ff'],
};

/** 80 pixels wide, around its own middle. */
const HEART_PATH_D =
  'M 0,-30 C -15,-45 -40,-45 -40,-25 C -40,-10 -30,0 0,20 C 30,0 40,-10 40,-25 C 40,-45 15,-45 0,-30 Z';
/**
 * When more hearts are alive, the oldest give way, which bounds the drawing work of a frame.
 */
const MAX_HEARTS = 80;
/**
 * Pixels kept between the surface's edge and the burst points, except for the centre, which is
 * taken from the full size.
 */
const MARGIN = 80;

interface BurstPoint {
  x: number;
  y: number;
  lastBurstTime: number;
  /**
   * Milliseconds added to the interval until the point first fires; zero from then on.
   */
  nextBurstDelay: number;
}

interface Heart {
  x: number;
  y: number;
  /** Pixels and degrees in 16 ms. */
  vx: number;
  vy: number;
  rotationSpeed: number;
  rotation: number;
  age: number;
  maxAge: number;
  baseScale: number;
  color: string;
}

interface Hearts {
  hearts: Heart[];
  /**
   * Kept between frames because each point remembers when it last fired.
   */
  burstPoints: BurstPoint[];
  /** What the points were made for. */
  madeFor: string;
  heartPath: Path2D;
}

type Settings = Values<typeof params.table>;
type Place = [x: number, y: number, delay: number];

/**
 * Returns positions in pixels, each with its delay in milliseconds. An unknown mode gives the
 * centre alone, as 'center' does.
 */
function placesOf(mode: string, width: number, height: number, count: number): Place[] {
  const [left, top, right, bottom] = [MARGIN, MARGIN, width - MARGIN, height - MARGIN];
  const [spanX, spanY] = [right - left, bottom - top];
  const center: Place = [width / 2, height / 2, 0];
  const corners = (first: number, step: number): Place[] =>
    [[left, top], [right, top], [left, bottom], [right, bottom]].map(([x, y], i) => [x, y, first + i * step]);
  switch (mode) {
    case 'corners':
      return corners(0, 300);
    case 'corners_center':
      return [center, ...corners(200, 200)];
    case 'edges': {
      // At least four points, so that each side gets one; a higher count adds more.
      const n = Math.max(4, count);
      return Array.from({ length: n }, (_, i) => {
        // The share of the side already passed. Points are dealt to the four sides in turn,
        // clockwise from the top: with 12 points, number 4 is the second on the top side and sits
        // at 1/3 of its span.
        const p = Math.floor(i / 4) / Math.max(1, Math.floor(n / 4));
        const sides = [
          [left + spanX * p, top],
          [right, top + spanY * p],
          [right - spanX * p, bottom],
          [left, bottom - spanY * p],
        ];
        const [x, y] = sides[i % 4];
        return [x, y, i * 150];
      });
    }
    case 'grid': {
      const side = Math.ceil(Math.sqrt(count));
      // The columns have one gap fewer than their number, and at least 1 avoids dividing by zero
      // for a single point. Five points make 3 columns with gap 2: three in the top row and two in
      // the middle one.
      const gap = Math.max(1, side - 1);
      return Array.from(
        { length: count },
        (_, i) => [left + (spanX / gap) * (i % side), top + (spanY / gap) * Math.floor(i / side), i * 100],
      );
    }
    case 'random':
      return Array.from(
        { length: count },
        () => [left + Math.random() * spanX, top + Math.random() * spanY, Math.random() * 1000],
      );
    default:
      return [center];
  }
}

/**
 * The last burst is set far in the past, so with the default interval a new point is due at once:
 * 10000 ms have gone by against at most 3750 plus its delay.
 */
const generateBurstPoints = (mode: string, width: number, height: number, count: number): BurstPoint[] =>
  placesOf(mode, width, height, count).map(([x, y, nextBurstDelay]) => ({
    x,
    y,
    lastBurstTime: -10000,
    nextBurstDelay,
  }));

/**
 * Spreads the palette over one burst in order: of 12 hearts with 8 colours, heart 5 takes colour
 * floor(5 / 12 × 8) = 3. An unknown scheme falls back to the warm one, and so does 'custom'
 * without a colour.
 */
function getColorFromScheme(scheme: string, index: number, total: number, customColor: string): string {
  if (scheme === 'custom' && customColor) return customColor;
  const colors = COLOR_SCHEMES[scheme] ?? COLOR_SCHEMES.warm;
  return colors[Math.floor((index / total) * colors.length) % colors.length];
}

/**
 * Picks evenly within a share to either side of the value: about(3, 0.3) lies between 2.1 and 3.9.
 * A share of 0 gives the value itself.
 */
const about = (value: number, share: number) => value * (1 - share + Math.random() * 2 * share);

/**
 * Makes one ring of hearts, all starting at the point. Spin falls between minus and plus the
 * setting, so hearts turn both ways, and a setting of 0 stops it.
 */
function burst({ x, y }: BurstPoint, settings: Settings): Heart[] {
  const { heartCount, initialSpeed, lifeTime, rotationSpeed, baseScale, colorMode, customColor } = settings;
  return Array.from({ length: heartCount }, (_, i) => {
    // Even directions around the circle, each shifted by up to 0.25 radians. Twelve hearts are
    // about 0.52 apart, so neighbours don't change places.
    const direction = (i / heartCount) * 2 * Math.PI + (Math.random() - 0.5) * 0.5;
    const speed = about(initialSpeed, 0.3);
    return {
      x,
      y,
      vx: Math.cos(direction) * speed,
      vy: Math.sin(direction) * speed,
      age: 0,
      maxAge: about(lifeTime, 0.2),
      rotation: Math.random() * 360,
      rotationSpeed: (Math.random() - 0.5) * rotationSpeed * 2,
      baseScale: about(baseScale, 0.3),
      color: getColorFromScheme(colorMode, i, heartCount, customColor),
    };
  });
}

function fly(heart: Heart, deltaTime: number, { gravity, friction }: Settings): void {
  const steps = deltaTime / 16;
  // Speeds are per 16 ms, so longer frames count as several steps. Raising friction to that power
  // makes one frame of 32 ms damp as much as two of 16: 0.98² = 0.9604.
  const damping = friction ** steps;
  heart.vx *= damping;
  // Gravity is added before the damping, so falling speed levels off: with 0.15 and 0.98 in 16 ms
  // frames it approaches 0.15 × 0.98 / 0.02 = 7.35 pixels a step.
  heart.vy = (heart.vy + gravity * steps) * damping;
  heart.x += heart.vx * steps;
  heart.y += heart.vy * steps;
  heart.rotation += heart.rotationSpeed * steps;
  heart.age += deltaTime;
}

function drawHeart(canvas2d: OffscreenCanvasRenderingContext2D, shape: Path2D, heart: Heart): void {
  const life = heart.age / heart.maxAge;
  // One swell and one shrink over a lifetime: 15% larger at a quarter of it, 15% smaller at three
  // quarters.
  const scale = heart.baseScale * (1 + Math.sin(life * 2 * Math.PI) * 0.15);
  canvas2d.save();
  // Opaque for the first 70% of its life, then a straight fade: half visible at 0.85. Render
  // removes hearts at life 1 before drawing, so the result stays above zero.
  canvas2d.globalAlpha = life <= 0.7 ? 1 : 1 - (life - 0.7) / 0.3;
  canvas2d.translate(heart.x, heart.y);
  canvas2d.rotate((heart.rotation * Math.PI) / 180);
  canvas2d.scale(scale, scale);
  canvas2d.fillStyle = heart.color;
  canvas2d.fill(shape);
  // Without this the next heart would be placed relative to this one.
  canvas2d.restore();
}

/** Small hearts burst out, fall, spin, and fade. */
export const heartBurstPreset: HybridMusicPreset<Hearts> = {
  id: 'heart-burst',
  name: '❤️ 心形爆发',
  icon: '💕',
  description: '浪漫的心形粒子爆发效果，带有重力和旋转动画',
  category: PresetType.ambient.value,
  mode: 'imperative',
  params: params.list,

  setup: () => ({ hearts: [], burstPoints: [], madeFor: '', heartPath: new Path2D(HEART_PATH_D) }),

  render({ width, height, canvas2d }, state, { deltaTime, elapsedTime }, values) {
    const settings = params.read(values);
    const { burstMode, pointCount, burstInterval, intervalVariation } = settings;
    // Holds just what the positions depend on. Other settings can change without resetting the
    // points' timers, and hearts already in flight survive a rebuild.
    const madeFor = [burstMode, pointCount, width, height].join();
    if (madeFor !== state.madeFor) {
      state.burstPoints = generateBurstPoints(burstMode, width, height, pointCount);
      state.madeFor = madeFor;
    }
    for (const point of state.burstPoints) {
      // The random wait is drawn anew in each frame, so one low draw is enough to fire. With 2500
      // ms and a variation of 0.5, a point can fire from 1250 ms on and does so by 3750 at the
      // latest.
      if (elapsedTime - point.lastBurstTime < about(burstInterval, intervalVariation) + point.nextBurstDelay) continue;
      point.lastBurstTime = elapsedTime;
      point.nextBurstDelay = 0;
      state.hearts.push(...burst(point, settings));
    }
    for (const heart of state.hearts) fly(heart, deltaTime, settings);
    // New hearts are pushed at the end, so the slice keeps the youngest. Filtering first means
    // that dead hearts take no places from living ones.
    state.hearts = state.hearts.filter(({ age, maxAge }) => age < maxAge).slice(-MAX_HEARTS);
    for (const heart of state.hearts) drawHeart(canvas2d, state.heartPath, heart);
  },

  cleanup(_context, state) {
    state.hearts = [];
  },
};
