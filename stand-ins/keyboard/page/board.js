import { act, stroke } from './calls.js';

/** Pixels of light for each rem of the board; the browser stretches and softens them. */
const LIGHT_SCALE = 4;
const DARK = 24;

const share = (part, whole) => `${(part / whole) * 100}%`;

function drawCap(key, board) {
  const cap = document.createElement('button');
  cap.className = 'cap';
  cap.style.left = share(key.left, board.width);
  cap.style.top = share(key.top, board.height);
  cap.style.width = share(key.width, board.width);
  cap.style.height = share(key.height, board.height);
  cap.innerHTML = '<span class="top"><i></i><small></small><b></b></span>';
  return cap;
}

/**
 * A key goes down as deep as `depth` says, and up with the mouse button unless the right one keeps it there. Without a
 * depth it goes all the way by itself.
 */
function obeyHand(cap, base, slot, depth) {
  let isHeld = false;
  let isKept = false;
  const press = () => {
    const to = depth();
    isHeld = to !== null;
    if (isHeld) act('POST', `${base}/press`, { slot, depth: to, hold: true });
    else stroke(base, { slots: [slot], ms: 1000 });
  };
  const release = () => {
    if (isHeld && !isKept) act('POST', `${base}/press`, { slot, depth: 0, hold: true });
  };
  const isPress = (event) => event.key === ' ' || event.key === 'Enter';
  cap.addEventListener('pointerdown', (event) => {
    cap.setPointerCapture(event.pointerId);
    isKept = event.button === 2 && !isKept;
    press();
  });
  for (const end of ['pointerup', 'pointercancel']) cap.addEventListener(end, release);
  cap.addEventListener('contextmenu', (event) => event.preventDefault());
  cap.addEventListener('keydown', (event) => {
    if (isPress(event) && !event.repeat) press();
  });
  cap.addEventListener('keyup', (event) => {
    if (isPress(event)) release();
  });
}

function writeLegend(cap, key, label) {
  const [main, second] = label === null ? key.legend : [label];
  const text = main === '_' && !second ? '' : main;
  cap.classList.toggle('is-changed', label !== null);
  cap.querySelector('b').textContent = text;
  cap.querySelector('b').classList.toggle('is-word', text.length > 1);
  cap.querySelector('small').textContent = second ?? '';
  cap.setAttribute('aria-label', text || 'Space');
}

function shine(canvas, board, colours) {
  const paint = canvas.getContext('2d');
  paint.clearRect(0, 0, canvas.width, canvas.height);
  board.keys.forEach((key, at) => {
    paint.fillStyle = `rgb(${colours[at]})`;
    if (Math.max(...colours[at]) < DARK) return;
    const edges = [key.left - 0.2, key.top - 0.2, key.width + 0.4, key.height + 0.4];
    paint.fillRect(...edges.map((edge) => edge * LIGHT_SCALE));
  });
}

/** Weak light tints a legend a little; it never makes it darker. */
function light(cap, colour) {
  const brightest = Math.max(...colour);
  cap.style.setProperty('--light', `rgb(${colour.map((level) => (level * 255) / (brightest || 1))})`);
  cap.style.setProperty('--lit', share(brightest < DARK ? 0 : 0.62 * brightest, 255));
}

/** Live frames come faster than everything else; an older picture must not come between two of them. */
const LIVE_FOR = 300;

/** Draws the board and returns what brings it, or its light alone, up to date. */
export function drawBoard(element, board, base, depth) {
  const canvas = element.querySelector('canvas');
  canvas.width = board.width * LIGHT_SCALE;
  canvas.height = board.height * LIGHT_SCALE;
  element.style.aspectRatio = `${board.width} / ${board.height}`;
  const caps = board.keys.map((key) => drawCap(key, board));
  caps.forEach((cap, at) => obeyHand(cap, base, board.keys[at].slot, depth));
  element.append(...caps);

  let drawn = [];
  let lastFrame = -Infinity;
  const drawLight = (colours) => {
    lastFrame = performance.now();
    caps.forEach((cap, at) => light(cap, colours[at]));
    shine(canvas, board, colours);
  };
  const drawKeys = (keys) => {
    const isLive = performance.now() - lastFrame < LIVE_FOR;
    const changed = keys.map((key, at) => JSON.stringify(key) !== JSON.stringify(drawn[at]));
    if (!changed.includes(true)) return;
    caps.forEach((cap, at) => {
      if (!changed[at]) return;
      const { colour, label, depth: down, isClosed } = keys[at];
      if (label !== drawn[at]?.label) writeLegend(cap, board.keys[at], label);
      if (!isLive) light(cap, colour);
      cap.style.setProperty('--depth', share(down, board.travel));
      cap.classList.toggle('is-closed', isClosed);
    });
    if (!isLive) shine(canvas, board, keys.map(({ colour }) => colour));
    drawn = isLive ? [] : keys;
  };
  return { drawKeys, drawLight };
}
