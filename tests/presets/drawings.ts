/** Drawings that use every operation; `c` is the context. */
export const drawings = {
  'paths and styles': `
    c.fillStyle = '#123456'; c.fillRect(0, 0, 800, 500);
    c.strokeStyle = 'hsla(200, 80%, 60%, 0.7)'; c.lineWidth = 7; c.lineCap = 'round'; c.lineJoin = 'bevel'; c.setLineDash([20, 9]); c.lineDashOffset = 4;
    c.beginPath(); c.moveTo(10, 10); c.lineTo(300, 80); c.quadraticCurveTo(400, 300, 500, 90); c.bezierCurveTo(600, 0, 700, 400, 780, 50); c.stroke();
    c.setLineDash([]); c.beginPath(); c.arc(200, 300, 90, 0.3, 5, true); c.closePath(); c.fillStyle = 'rgb(250 90 20 / 50%)'; c.fill(); c.stroke();
    c.beginPath(); c.ellipse(500, 350, 120, 40, 0.5, 0, 7); c.arcTo(600, 400, 700, 300, 30); c.rect(620, 300, 60, 90); c.fill('evenodd');
    c.beginPath(); c.roundRect(30, 400, 150, 70, [5, 20, 30]); c.fill(); c.strokeRect(300, 400, 40, 40); c.clearRect(310, 410, 9, 9);`,
  'fine dashes': `
    c.strokeStyle = '#0f0'; c.setLineDash([4, 4]);
    for (let y = 5; y < 500; y += 10) { c.beginPath(); c.moveTo(0, y); for (let x = 0; x <= 800; x += 8) c.lineTo(x, y + 4 * Math.sin(x / 30)); c.stroke(); }
    c.save(); c.translate(400, 250); c.scale(1, 0.05); c.beginPath(); c.arc(0, 0, 200, 0, 7); c.stroke(); c.restore();
    c.setLineDash([9, 5, 2]); c.beginPath(); c.moveTo(80, 40); c.arcTo(700, 40, 700, 400, 30); c.arcTo(700, 400, 40, 400, 30); c.arcTo(40, 400, 40, 40, 30); c.arcTo(40, 40, 700, 40, 30); c.closePath(); c.stroke();
    c.setLineDash([0, 0]); c.strokeRect(9, 9, 700, 400);
    // A card that turns is seen from its edge.
    c.setLineDash([9, 5]); for (const isLate of [false, true]) { c.save(); c.translate(400, 250); c.scale(Math.cos(Math.PI / 2), 1); c.beginPath(); c.arc(0, 0, 90, 0, 7); if (isLate) c.restore(); c.stroke(); if (!isLate) c.restore(); }
    c.setLineDash(Array.from({ length: 15 }, (_, i) => 4 + i)); c.beginPath(); c.moveTo(0, 450); c.lineTo(800, 450); c.stroke();
    c.setLineDash([6, 4]); c.beginPath(); for (let i = 0; i < 300; i++) { const x = 20 + i % 30 * 25; const y = 20 + Math.floor(i / 30) * 30; c.moveTo(x + 8, y); c.arc(x, y, 8, 0, 7); } c.stroke();`,
  'matrix, state and clip': `
    for (let i = 0; i < 30; i++) {
      c.save(); c.translate(400, 250); c.rotate(i / 5); c.scale(1 + i / 30, 0.6); c.globalAlpha = 0.4 + i / 60;
      c.fillStyle = 'hsl(' + i * 12 + ' 90% 50%)'; c.fillRect(20, -6, 200, 12); c.restore();
    }
    c.transform(1, 0.2, -0.1, 1, 5, 5); c.fillStyle = '#fff'; c.fillRect(0, 0, 50, 50);
    const m = c.getTransform(); c.setTransform(1, 0, 0, 1, 300, 0); c.fillRect(0, 0, 50, 50); c.setTransform(m); c.fillRect(60, 0, 20, 20); c.resetTransform();
    c.save(); c.beginPath(); c.arc(650, 400, 60, 0, 7); c.clip(); c.fillRect(600, 350, 70, 200); c.restore(); c.fillRect(780, 480, 20, 20);
    c.fillStyle = c.isPointInPath(650, 400) ? '#0f0' : '#f00'; c.fillRect(0, 450, 50, 50);`,
  'gradients and patterns': `
    const linear = c.createLinearGradient(0, 0, 800, 0); linear.addColorStop(0, 'red'); linear.addColorStop(0.4, '#0f08'); linear.addColorStop(1, 'hsl(300, 90%, 60%)');
    const radial = c.createRadialGradient(300, 200, 10, 320, 220, 200); radial.addColorStop(0, '#fff'); radial.addColorStop(1, 'transparent');
    const conic = c.createConicGradient(1, 600, 300); conic.addColorStop(0, '#00f'); conic.addColorStop(1, '#ff0');
    c.fillStyle = linear; c.fillRect(0, 0, 800, 500); c.save(); c.fillStyle = radial; c.fillRect(0, 0, 800, 500); c.restore(); c.fillRect(0, 400, 800, 30);
    c.strokeStyle = conic; c.lineWidth = 30; c.strokeRect(500, 200, 200, 200);
    const tile = document.createElement('canvas'); tile.width = 16; tile.height = 16; const t = tile.getContext('2d'); t.fillStyle = '#fa0'; t.fillRect(0, 0, 8, 8);
    c.fillStyle = c.createPattern(tile, 'repeat'); t.fillRect(0, 0, 16, 16); c.fillRect(50, 50, 300, 100);
    const late = c.createLinearGradient(0, 0, 800, 0); c.fillStyle = late; late.addColorStop(0, 'blue'); t.fillRect(0, 0, 9, 9); late.addColorStop(1, 'lime'); c.fillRect(0, 450, 800, 50);`,
  'a thousand dots in one path, and as many cells as a picture needs': `
    c.fillStyle = '#fd6'; c.beginPath(); for (let i = 0; i < 1000; i++) { const x = i * 733 % 800; const y = i * 397 % 500; c.moveTo(x + 9, y); c.arc(x, y, 3 + i % 7, 0, 7); } c.fill();
    c.fillStyle = '#5f9'; c.beginPath(); for (let i = 0; i < 4900; i++) c.rect(i * 37 % 160 * 5, Math.floor(i * 37 / 160) % 100 * 5, 5, 5); c.fill();`,
  'a bar for each tone of the music': `
    c.fillStyle = '#0f0'; c.beginPath(); for (let i = 0; i < 1024; i++) c.rect(i * 0.78, 100, 0.5, 300); c.fill();`,
  'a card that shows almost its edge': `
    c.strokeStyle = '#0f0'; c.lineWidth = 6; c.translate(400, 250); c.scale(1e-5, 1); c.beginPath();
    for (let i = 0; i < 100; i++) { c.moveTo(i + 15, i); c.arc(i, i, 15, 0, 7); } c.stroke();
    c.resetTransform(); c.fillRect(0, 0, 99, 99);`,
  'what has scrolled for an hour': `
    c.strokeStyle = '#f84'; c.lineWidth = 40; c.translate(-1e6, 0); c.beginPath();
    for (let i = 0; i < 50; i++) { c.moveTo(1e6 + i * 16 + 30, 100 + i * 6); c.arc(1e6 + i * 16, 100 + i * 6, 30, 0, 7); } c.stroke();`,
  'styles that are remembered and put back': `
    const gradientOf = (...colors) => { const made = c.createLinearGradient(0, 0, 800, 0); colors.forEach((color, at) => made.addColorStop(at, color)); return made; };
    const [day, night] = [gradientOf('red', 'blue'), gradientOf('white', 'yellow')];
    for (const [kind, act] of [['fillStyle', 'fillRect'], ['strokeStyle', 'strokeRect']]) {
      c.translate(0, 30); c.lineWidth = 20;
      c[kind] = day; c.save(); c[kind] = night; c[act](20, 0, 760, 60); c.restore();
      const before = c[kind]; c[kind] = '#0f0'; c[act](20, 90, 760, 60); c[kind] = before; c[act](20, 180, 760, 40);
    }`,
  'light: shadows, filters, compositing': `
    c.fillStyle = '#000'; c.fillRect(0, 0, 800, 500); c.globalCompositeOperation = 'lighter'; c.shadowColor = '#08f'; c.shadowBlur = 25; c.shadowOffsetX = 4; c.shadowOffsetY = -3;
    for (let i = 0; i < 3; i++) { c.fillStyle = 'rgba(' + i * 80 + ', 90, 120, 0.6)'; c.beginPath(); c.arc(150 + i * 60, 250, 50, 0, 7); c.fill(); }
    c.shadowBlur = 0; c.shadowColor = 'transparent'; c.globalCompositeOperation = 'source-over'; c.filter = 'blur(6px) hue-rotate(90deg)'; c.fillRect(300, 400, 100, 50); c.filter = 'none';`,
  'surfaces and pixels': `
    const s = document.createElement('canvas'); s.width = 100; s.height = 80; const t = s.getContext('2d');
    t.fillStyle = '#f0a'; t.fillRect(10, 10, 60, 50); t.fillStyle = '#0af'; t.fillRect(40, 30, 60, 50);
    c.drawImage(s, 5, 5); c.drawImage(s, 120, 5, 300, 100); c.drawImage(s, 20, 20, 40, 40, 450, 10, 200, 200);
    const picture = c.getImageData(0, 0, 150, 100); for (let i = 0; i < picture.data.length; i += 4) picture.data[i] = 255 - picture.data[i];
    c.putImageData(picture, 300, 300); c.putImageData(picture, 500, 300, 10, 10, 50, 50);
    const made = c.createImageData(20, 20); made.data.fill(200); c.putImageData(made, 0, 480);
    s.width = 100; c.imageSmoothingEnabled = false; c.drawImage(s, 0, 300, 50, 50);`,
  'texts': `
    c.fillStyle = '#fff'; c.strokeStyle = '#0f0'; c.font = 'bold 60px sans-serif'; c.textAlign = 'center'; c.textBaseline = 'middle';
    c.fillText('Light 87', 400, 100); c.strokeText('Light', 400, 200, 90); const { width } = c.measureText('Light 87'); c.fillRect(400 - width / 2, 140, width, 5);
    c.font = 'italic 20px serif'; c.textAlign = 'start'; c.fillText(c.font + c.lineWidth + c.fillStyle + c.getLineDash().length, 10, 400);`,
  'more than one list holds': `
    for (let i = 0; i < 6000; i++) { c.fillStyle = 'rgb(' + i % 256 + ',' + (i >> 4) % 256 + ',90)'; c.fillRect((i * 37) % 800, (i * 11) % 500, 9, 9); }`,
};
