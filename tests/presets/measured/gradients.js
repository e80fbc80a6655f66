/** New gradients in each frame. */
export default {
  setup: () => ({}),
  render(ctx, state, input) {
    const c = ctx.canvas2d;
    for (let i = 0; i < 40; i++) {
      const x = (i * 137 + input.elapsedTime / 5) % ctx.width;
      const y = (i * 89) % ctx.height;
      // Each gradient is made anew and gets a hue 9 degrees further on, so that the 40 of a frame
      // go from 0 to 351.
      const light = c.createRadialGradient(x, y, 0, x, y, 70);
      light.addColorStop(0, `hsla(${i * 9}, 100%, 60%, 0.9)`);
      light.addColorStop(1, `hsla(${i * 9}, 100%, 40%, 0)`);
      c.fillStyle = light;
      c.fillRect(x - 70, y - 70, 140, 140);
    }
  },
};
