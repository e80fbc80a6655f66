/*
 * Steers points through a changing field of angles and draws each step as a glowing streak on a
 * trail surface that outlives the frame. Render advances the clock, fits the number of particles
 * to the setting, fades the trail, moves the particles, and copies the trail to the canvas. Fading
 * comes before the new streaks, so it acts only on those of earlier frames.
 */
import { PresetType, type HybridMusicPreset } from '@/data/presets';
import { hexToHsl, hsla, type Hsl } from '@/lib/colors';
import type { Context2d } from '@/lib/surface';
import { defineParams } from './params';
import { fade, newTrail } from './trail';

const { list, read } = defineParams({
  particleCount: { name: '粒子数量', type: 'number', default: 200, min: 50, max: 300, step: 10 },
  speed: { name: '流动速度', type: 'number', default: 1, min: 0.2, max: 3, step: 0.1 },
  complexity: { name: '磁场复杂度', type: 'number', default: 1.2, min: 0.5, max: 3, step: 0.1 },
  trailDecay: { name: '拖尾长度', type: 'number', default: 0.1, min: 0.01, max: 0.3, step: 0.01 },
  primaryColor: { name: '主色调', type: 'color', default: '#00f5d4' },
  autoHue: { name: '色彩流转', type: 'boolean', default: true },
});

interface Particle {
  x: number;
  y: number;
  prevX: number;
  prevY: number;
  /** Pixels a frame. */
  vx: number;
  vy: number;
  /** Frames. */
  age: number;
  lifespan: number;
  hueOffset: number;
  size: number;
}

interface Flow {
  time: number;
  particles: Particle[];
  trail: Context2d;
  lastColor: string;
  baseHsl: Hsl;
}

/**
 * The zero previous position is never drawn, since move overwrites it first. Lifespans of 100 to
 * 250 frames spread the rebirths out, and the hue strays up to 20 degrees either way.
 */
const createParticle = (width: number, height: number): Particle => ({
  x: Math.random() * width,
  y: Math.random() * height,
  prevX: 0,
  prevY: 0,
  vx: 0,
  vy: 0,
  age: 0,
  lifespan: 100 + Math.random() * 150,
  hueOffset: (Math.random() - 0.5) * 40,
  size: 0.5 + Math.random() * 1.2,
});

/**
 * Gives a direction in radians from sums of sines and cosines, so near places get near angles. The
 * three parts stay within 2, 1 and 1, so the result spans at most 4π either way. Complexity scales
 * the coordinates: more of it puts more bends on the same surface.
 */
function getFlowAngle(x: number, y: number, time: number, complexity: number): number {
  const nx = x * 0.002 * complexity;
  const ny = y * 0.002 * complexity;
  const t = time * 0.4;
  const a = Math.sin(nx + t) + Math.cos(ny - 0.8 * t);
  const b = Math.sin(1.5 * nx - 0.5 * ny + 1.2 * t);
  const c = Math.cos(2 * ny + 0.8 * nx - 0.5 * t);
  return (a + b + c) * Math.PI;
}

/** False when it left the surface and came back in at the other side: that way leaves no streak. */
function move(particle: Particle, angle: number, speed: number, width: number, height: number): boolean {
  particle.prevX = particle.x;
  particle.prevY = particle.y;
  // Velocity closes 8% of its gap to a target 3 × speed long in each frame, so particles curve
  // instead of snapping to the angle. From rest at speed 1 and angle 0, vx becomes 0.24, then
  // 0.4608.
  particle.vx += (Math.cos(angle) * 3 * speed - particle.vx) * 0.08;
  particle.vy += (Math.sin(angle) * 3 * speed - particle.vy) * 0.08;
  const x = particle.x + particle.vx;
  const y = particle.y + particle.vy;
  // A particle that leaves is set exactly on the opposite edge, so its position no longer equals
  // the computed one; the return value rests on this.
  particle.x = x < 0 ? width : x > width ? 0 : x;
  particle.y = y < 0 ? height : y > height ? 0 : y;
  return particle.x === x && particle.y === y;
}

function drawStreak(trail: Context2d, { prevX, prevY, x, y, size, hueOffset }: Particle, { h, s, l }: Hsl): void {
  const hue = (h + hueOffset) % 360;
  trail.beginPath();
  trail.moveTo(prevX, prevY);
  trail.lineTo(x, y);
  // First a wide, faint stroke as the halo, then a thin, lighter one over it as the core.
  trail.lineWidth = size * 3.5;
  trail.strokeStyle = hsla(hue, s, l, 0.15);
  trail.stroke();
  trail.lineWidth = size * 0.8;
  trail.strokeStyle = hsla(hue, s, Math.min(100, l + 25), 0.9);
  trail.stroke();
}

/** Points of light drift through a field that slowly changes, like a nebula. */
export const magneticFlowPreset: HybridMusicPreset<Flow> = {
  id: 'magnetic-flow',
  name: '🌪️ 能量磁场',
  icon: '🌪️',
  description: '大量光点受磁场引力交织，如星云流沙般变幻莫测',
  category: PresetType.ambient.value,
  mode: 'imperative',
  requires: { audio: false },
  params: list,

  setup({ width, height }, params) {
    const particles = Array.from(
      { length: Math.round(read(params).particleCount) },
      () => createParticle(width, height),
    );
    return { time: 0, particles, trail: newTrail(width, height), lastColor: '', baseHsl: { h: 0, s: 0, l: 0 } };
  },

  render({ width, height, canvas2d }, state, { deltaTime }, params) {
    const { particleCount, speed, complexity, trailDecay, primaryColor, autoHue } = read(params);
    const { particles, trail } = state;
    // Speed counts twice: it drives this clock, which changes the field, and the particles' own
    // pace.
    state.time += (deltaTime / 1000) * speed;
    if (primaryColor !== state.lastColor) {
      state.baseHsl = hexToHsl(primaryColor);
      state.lastColor = primaryColor;
    }
    const count = Math.round(particleCount);
    // Survivors keep their place and age when the count changes; only the difference is cut off or
    // added.
    particles.length = Math.min(particles.length, count);
    while (particles.length < count) particles.push(createParticle(width, height));

    fade(trail, trailDecay);
    trail.globalCompositeOperation = 'lighter';
    trail.lineCap = 'round';
    // The hue turns 25 degrees a second at speed 1, for all particles alike.
    const color = { ...state.baseHsl, h: state.baseHsl.h + (autoHue ? state.time * 25 : 0) };
    for (const [i, particle] of particles.entries()) {
      if (++particle.age > particle.lifespan) {
        // The newcomer waits until the next frame to move, so no streak joins the old place to the
        // new.
        particles[i] = createParticle(width, height);
        continue;
      }
      const angle = getFlowAngle(particle.x, particle.y, state.time, complexity);
      if (move(particle, angle, speed, width, height)) drawStreak(trail, particle, color);
    }

    canvas2d.filter = 'contrast(115%)';
    canvas2d.drawImage(trail.canvas, 0, 0);
    // The filter stays set on the context, so it is reset to keep later drawing from being
    // altered.
    canvas2d.filter = 'none';
  },

  cleanup(_context, state) {
    state.particles = [];
  },
};
