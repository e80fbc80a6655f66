/** So long a double-click may take, and so far apart its presses may be. */
const DOUBLE_CLICK_MS = 500;
const DOUBLE_CLICK_PX = 8;

/** The page, or what floats over it. */
const layerOf = ({ target }: Event) => (target as Element).closest('.page-slot, body > *');
/** What a button says of itself, to those who listen too. */
function textOf({ target }: Event): string {
  const button = (target as Element).closest('button');
  return button ? `${button.textContent} ${button.ariaLabel} ${button.ariaExpanded}` : '';
}

/**
 * The second press of a double-click counts only on the page or float that the first one was on, and only while the
 * button there still reads the same: it was meant for nothing that has opened or changed since. Nor is an Enter, also one
 * that is still held. Returns what ends it.
 */
export function refuseLatePresses(): () => void {
  let first = { time: -Infinity, x: 0, y: 0, layer: null as Element | null };
  let text = '';
  let enteredOn: EventTarget | null = null;
  const refuse = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
  };
  const press = (event: PointerEvent) => {
    const { timeStamp: time, clientX: x, clientY: y } = event;
    const isSecond = time - first.time < DOUBLE_CLICK_MS && Math.hypot(x - first.x, y - first.y) < DOUBLE_CLICK_PX;
    // Some hands press three times.
    first = isSecond ? { ...first, time } : { time, x, y, layer: layerOf(event) };
    if (layerOf(event) !== first.layer) refuse(event);
  };
  const click = (event: MouseEvent) => {
    // A key or a screen reader clicks without a press.
    if (event.detail === 0) return;
    // How quick a double-click has to be, its user has told the system, which counts.
    if (event.detail === 1) text = textOf(event);
    if (layerOf(event) !== first.layer || textOf(event) !== text) refuse(event);
  };
  const enter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return;
    if (event.type === 'keydown' && !event.repeat) enteredOn = event.target;
    else if (event.target !== enteredOn) refuse(event);
  };
  const end = new AbortController();
  const early = { capture: true, signal: end.signal };
  addEventListener('pointerdown', press, early);
  addEventListener('mousedown', click, early);
  addEventListener('click', click, early);
  addEventListener('keydown', enter, early);
  // Only this one clicks. By then a question that the key has brought up may have the focus.
  addEventListener('keypress', enter, early);
  return () => end.abort();
}
