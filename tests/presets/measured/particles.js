/** The heaviest that the guide allows: 300 particles with trails, 64 bars, sound. */
export default {
  setup(ctx) {
    const trail = document.createElement('canvas');
    trail.width = ctx.width;
    trail.height = ctx.height;
    const pen = trail.getContext('2d');
    pen.fillStyle = '#000000';
    pen.fillRect(0, 0, ctx.width, ctx.height);
    const particles = [];
    for (let i = 0; i < 300; i++) particles.push({ x: (i * 97) % ctx.width, y: (i * 61) % ctx.height, hue: i });
    return { trail, pen, particles, levels: new Float32Array(64) };
  },
  render(ctx, state, input) {
    const c = ctx.canvas2d;
    const { pen, levels } = state;
    // Caps the step at 50 ms, so that after a long pause a particle still moves at most 200 * 0.05
    // = 10 pixels along each axis.
    const dt = Math.min(input.deltaTime, 50) / 1000;
    // Black at a tenth over the old trails leaves nine tenths of them in each frame, which makes
    // them fade.
    pen.globalAlpha = 0.1;
    pen.fillStyle = '#000000';
    pen.fillRect(0, 0, ctx.width, ctx.height);
    pen.globalAlpha = 1;
    pen.lineWidth = 6;
    for (const p of state.particles) {
      const x = p.x + Math.cos(p.y / 50 + input.elapsedTime / 1000) * 200 * dt;
      const y = p.y + Math.sin(p.x / 50) * 200 * dt;
      pen.strokeStyle = `hsl(${p.hue}, 100%, 60%)`;
      pen.beginPath();
      pen.moveTo(p.x, p.y);
      pen.lineTo(x, y);
      pen.stroke();
      // Adding the size first brings a slightly negative place back into range: -3 on a width of
      // 800 becomes 797.
      p.x = (x + ctx.width) % ctx.width;
      p.y = (y + ctx.height) % ctx.height;
    }
    c.drawImage(state.trail, 0, 0);
    for (let i = 0; i < 64; i++) {
      // Goes a fifth of the way to the new level: 0, 0.2, 0.36 under a steady 1.
      levels[i] += (input.audio.frequencyData[i * 4] / 255 - levels[i]) * 0.2;
      c.fillStyle = `hsl(${i * 5}, 100%, 50%)`;
      c.fillRect(Math.round(i * 12.5), 350, 12, Math.round(levels[i] * 150));
    }
  },
};
