/** Measures each text before it draws it. */
export default {
  setup: () => ({}),
  render(ctx, state, input) {
    const c = ctx.canvas2d;
    c.font = 'bold 40px sans-serif';
    c.fillStyle = '#ffffff';
    for (let i = 0; i < 60; i++) {
      const text = String(Math.round(input.elapsedTime) + i);
      const { width } = c.measureText(text);
      // Half the measured width is taken off to centre the text in its column; six columns lie 130
      // pixels apart, from 65 on.
      c.fillText(text, (i % 6) * 130 + 65 - width / 2, 45 + Math.floor(i / 6) * 45);
    }
  },
};
