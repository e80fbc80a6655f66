/** So long a double-click may take, and so far apart its presses may be. */
const DOUBLE_CLICK_MS = 500;
const DOUBLE_CLICK_PX = 8;

const workspace = () => location.hash.split('/')[1];

interface Press {
  time: number;
  x: number;
  y: number;
  place: string;
  /** What it was on, if that floats over the page. */
  overlay: Element | null;
}

const overlayOf = ({ target }: Event) =>
  (target as Element).closest('[role=listbox], [role=menu], [role=dialog], [role=alertdialog]');

/**
 * The second press of a double-click is meant for what the first one was on, not for what that has opened or uncovered
 * there: a page, a dialog, a list of choices. So is an Enter that is still held. Returns what ends it.
 */
export function refuseLatePresses(): () => void {
  let first: Press = { time: -Infinity, x: 0, y: 0, place: workspace(), overlay: null };
  let enteredOn: EventTarget | null = null;
  const refuse = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
  };
  const refuseLate = (event: MouseEvent) => {
    if (workspace() !== first.place || overlayOf(event) !== first.overlay) refuse(event);
  };
  const press = (event: PointerEvent) => {
    const { timeStamp: time, clientX: x, clientY: y } = event;
    const isSecond = time - first.time < DOUBLE_CLICK_MS && Math.hypot(x - first.x, y - first.y) < DOUBLE_CLICK_PX;
    if (isSecond) {
      // Some hands press three times.
      first.time = time;
      return refuseLate(event);
    }
    first = { time, x, y, place: workspace(), overlay: overlayOf(event) };
  };
  // A key or a screen reader clicks without a press.
  const click = (event: MouseEvent) => event.detail > 0 && refuseLate(event);
  const enter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return;
    if (!event.repeat) enteredOn = event.target;
    else if (event.target !== enteredOn) refuse(event);
  };
  addEventListener('pointerdown', press, true);
  addEventListener('click', click, true);
  addEventListener('keydown', enter, true);
  return () => {
    removeEventListener('pointerdown', press, true);
    removeEventListener('click', click, true);
    removeEventListener('keydown', enter, true);
  };
}
