/*
 * Builds one section for each keyboard and keeps it current from two sources. A polling loop
 * fetches the state of each keyboard in turn and redraws its keys and controls, while a separate
 * stream brings live light straight to the boards. Controls only send calls; what they changed
 * shows up with a later poll. Both loops meet in the sections map, which the poll fills and the
 * stream looks up.
 */
import { drawBoard } from './board.js';
import { act, call, listen, show, signIn, stroke } from './calls.js';

const SETTINGS = '14';
const PROFILE = '30';
const BRIGHTNESS_BYTE = 2;
/**
 * Memory picks the Mac layers when this settings byte is not 0.
 */
const LAYERS_BYTE = 26;
const REDRAW = 100;
const MODES = { calibration: 'Calibration', travelTest: 'Travel test' };

/** What brings each keyboard's section up to date, by the keyboard's number. */
const sections = new Map();

/**
 * The board is fetched before anything joins the page, so a failed call leaves no half-built
 * section behind.
 */
async function addSection({ id, name, productId, behindReceiver }) {
  const base = `/keyboards/${id}`;
  const board = await call('GET', `${base}/board`);
  const section = document.querySelector('template').content.cloneNode(true).querySelector('section');
  const find = (selector) => section.querySelector(selector);
  // Writes a single byte as two hex digits: 10 goes out as 0a.
  const set = (area, offset, value) =>
    act('PUT', `${base}/areas/${area}`, { offset, bytes: Number(value).toString(16).padStart(2, '0'), report: true });

  find('h1').textContent = name;
  find('.kind').textContent = `${productId}, ${behindReceiver ? '2.4 GHz receiver' : 'USB'}`;
  const depth = find('.depth');
  const showDepth = () => {
    find('output').textContent = `${Number(depth.value).toFixed(1)} mm`;
  };
  depth.max = board.travel;
  depth.value = board.travel;
  depth.addEventListener('input', showDepth);
  showDepth();

  const brightness = find('.brightness');
  brightness.max = board.brightest;
  // Waits for change rather than input, so a drag ends in one write instead of a stream of them.
  brightness.addEventListener('change', () => set(SETTINGS, BRIGHTNESS_BYTE, brightness.value));
  const layers = [...section.querySelectorAll('.layers button')];
  for (const button of layers) button.addEventListener('click', () => set(SETTINGS, LAYERS_BYTE, button.value));
  // Values count from 0 as the keyboard does, captions from 1: profile 0 reads 1.
  const profiles = Array.from(
    { length: board.profiles },
    (_, index) => Object.assign(document.createElement('button'), { value: index, textContent: index + 1 }),
  );
  for (const button of profiles) button.addEventListener('click', () => set(PROFILE, 0, button.value));
  find('.profiles').append(...profiles);
  find('.profiles').hidden = profiles.length < 2;
  const plug = find('.plug');
  // The value is read at the click, since each update switches it between plug and unplug.
  plug.addEventListener('click', () => act('POST', `${base}/${plug.value}`));

  // Asked anew at each press. Null makes the key go down and up by itself; a number holds it at
  // that depth until release.
  const { drawKeys, drawLight } = drawBoard(
    find('.board'),
    board,
    base,
    () => (find('.slow').checked ? null : Number(depth.value)),
  );
  find('.all').addEventListener('click', () => stroke(base, {}));
  document.querySelector('main').append(section);

  const bringUpToDate = async () => {
    const now = await call('GET', `${base}/now`);
    drawKeys(now.keys);
    section.classList.toggle('is-unplugged', !now.plugged);
    for (const part of [find('.board'), find('footer')]) part.inert = !now.plugged;
    plug.value = now.plugged ? 'unplug' : 'plug';
    plug.textContent = now.plugged ? 'Unplug' : 'Plug in';
    // The first state that applies wins: a sleeping keyboard reads Asleep even if frames arrived
    // within the last second.
    const state = now.asleep
      ? 'Asleep'
      : now.mode
      ? MODES[now.mode]
      : now.framesPerSecond > 0
      ? `Live light, ${now.framesPerSecond} frames/s`
      : '';
    find('.state').textContent = state;
    for (const button of layers) button.ariaPressed = String((button.value === '1') === now.isMac);
    find('.fn').classList.toggle('is-on', now.layer === 'fn' || now.layer === 'macFn');
    for (const button of profiles) button.ariaPressed = String(Number(button.value) === now.profile);
    // Left alone while focused, or a poll would pull the slider back under the user's hand.
    if (document.activeElement !== brightness) brightness.value = now.brightness;
    showViolations(find('.violations'), now.violations);
  };
  return { bringUpToDate, drawLight };
}

function showViolations(details, texts) {
  details.hidden = texts.length === 0;
  const list = details.querySelector('ul');
  // The count alone decides whether to rebuild, which spares the list a new set of elements at
  // each poll.
  if (list.childElementCount === texts.length) return;
  details.querySelector('summary').textContent = `Requests that a real keyboard would not understand: ${texts.length}`;
  list.replaceChildren(...texts.map((text) => Object.assign(document.createElement('li'), { textContent: text })));
}

async function redraw() {
  for (const keyboard of await call('GET', '/keyboards')) {
    // Stored only once built, so a keyboard whose board could not be fetched is tried again in the
    // next round.
    if (!sections.has(keyboard.id)) sections.set(keyboard.id, await addSection(keyboard));
    await sections.get(keyboard.id).bringUpToDate();
  }
}

/** Draws each frame of live light as it comes. */
async function followLight() {
  // The stream may end, be refused or fail; in each case it is opened again after a second.
  for (;;) {
    await listen('/frames', (frames) => {
      // A hidden page still reads the frames but drops them. A frame may also come before its
      // keyboard has a section, and is then skipped.
      if (!document.hidden) { for (const { id, colours } of frames) sections.get(id)?.drawLight(colours); }
    }).catch(() => {});
    await new Promise((resolve) => {
      setTimeout(resolve, 1000);
    });
  }
}

// Has to finish first, because both loops send the token that it stores.
await signIn();
void followLight();
let isLost = false;
for (;;) {
  if (!document.hidden) {
    const error = await redraw().catch((reason) => reason);
    // A good round clears the notice only after a failed one. Clearing it every time would wipe
    // the message of a failed click within moments.
    if (error || isLost) show(error);
    isLost = Boolean(error);
  }
  // The pause starts after the redraw has settled, so two rounds never overlap, however slow the
  // answers.
  await new Promise((resolve) => {
    setTimeout(resolve, REDRAW);
  });
}
