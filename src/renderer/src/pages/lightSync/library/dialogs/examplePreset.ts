/** A whole preset, so that one sees what is meant. */
export const examplePreset = `{
  id: 'my-custom-preset', name: '旋转方块', icon: '🔷',
  description: '发光的方块绕画布中心旋转',
  category: 'ambient', mode: 'imperative', canvas2d: true,
  setup: () => ({ angle: 0 }),
  render(ctx, state, input) {
    const g = ctx.canvas2d;
    state.angle += input.deltaTime / 1000;
    g.save();
    g.translate(ctx.width / 2, ctx.height / 2);
    g.rotate(state.angle);
    g.shadowBlur = 40;
    g.shadowColor = g.fillStyle = '#00f5d4';
    g.fillRect(-60, -60, 120, 120);
    g.restore();
  },
  cleanup() {},
}`;
