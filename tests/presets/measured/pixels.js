/** Reads a small picture back and draws what it finds. */
export default {
  setup() {
    const small = document.createElement('canvas');
    small.width = 160;
    small.height = 100;
    return { small, pen: small.getContext('2d') };
  },
  render(ctx, { small, pen }, input) {
    const c = ctx.canvas2d;
    for (let i = 0; i < 10; i++) {
      pen.fillStyle = `hsl(${i * 36 + input.elapsedTime / 50}, 90%, 50%)`;
      pen.fillRect(i * 16, 0, 16, 100);
    }
    const { data } = pen.getImageData(0, 0, small.width, small.height);
    const [width, height] = [Math.round(ctx.width / 28), ctx.height / 20];
    for (let cell = 0; cell < 560; cell++) {
      // Takes the top left pixel of a block of 5 by 5 in the picture that is 160 wide. Cell 30
      // lies in row 1, column 2, so its pixel is 5 * 160 + 10 = 810 and its first byte 3240.
      const at = (Math.floor(cell / 28) * 5 * 160 + (cell % 28) * 5) * 4;
      c.fillStyle = `rgb(${data[at]}, ${data[at + 1]}, ${data[at + 2]})`;
      c.fillRect((cell % 28) * width, Math.floor(cell / 28) * height, width, height);
    }
  },
};
