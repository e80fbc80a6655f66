/*
 * Shows one shared tooltip bubble for everything under the provider. `Tooltip` merges pointer and
 * focus handlers into its single child, while boards can call `show` and `hide` themselves through
 * `useTips`. Both ways end in the provider, which keeps the waiting timer in a mutable record and
 * the visible tip in state. Setting that state renders `Bubble` into the document body, where it
 * measures itself and moves beside the anchor with `place`. Without a provider above, the default
 * context makes both calls do nothing.
 */
import { Slot } from 'radix-ui';
import {
  createContext,
  useContext,
  useEffect,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  type FocusEvent,
  type PointerEvent,
  type ReactElement,
  type ReactNode,
} from 'react';
import { createPortal } from 'react-dom';
import { place, type Side } from './place';

interface TipOptions {
  side?: Side;
  /** Distance from the element in pixels. */
  gap?: number;
  /** Milliseconds under the pointer before it shows; none when another one has just been left. */
  delay?: number;
}

interface Tip extends TipOptions {
  anchor: Element;
  content: ReactNode;
}

export interface Tips {
  show(anchor: Element, content: ReactNode, options?: TipOptions): void;
  /** Hides the tip; with an element, only if it is that element's. */
  hide(anchor?: Element): void;
}

const TipsContext = createContext<Tips>({ show: () => {}, hide: () => {} });
const usualDelay = 400;
const stillWarm = 200;

/** One tooltip for the whole window, so that things that appear ninety times carry no machinery of their own. */
export function TooltipProvider({ children }: { children: ReactNode }) {
  const [tip, setTip] = useState<Tip | null>(null);
  // Survives renders without causing any. `anchor` is set as soon as a tip is asked for, `open`
  // only once it shows. `leftAt` starts at -200, so the first tip is never taken for a warm one.
  const now = useRef({ anchor: null as Element | null, open: false, leftAt: -stillWarm, timer: 0 }).current;

  const tips = useMemo<Tips>(() => {
    const hide = (anchor?: Element) => {
      // A late leave from an element that has lost the tip to another must not close the newer
      // one.
      if (anchor && now.anchor !== anchor) return;
      clearTimeout(now.timer);
      // Only a tip that was visible warms the next; a wait that was cancelled does not.
      if (now.open) now.leftAt = performance.now();
      now.anchor = null;
      now.open = false;
      setTip(null);
    };
    const show = (anchor: Element, content: ReactNode, options: TipOptions = {}) => {
      clearTimeout(now.timer);
      now.anchor = anchor;
      // After a tip left at 1000 ms, one asked for at 1150 opens without delay, as 150 < 200; at
      // 1200 it waits again.
      const warm = now.open || performance.now() - now.leftAt < stillWarm;
      const open = () => {
        now.open = true;
        setTip({ anchor, content, ...options });
      };
      // Even a delay of 0 goes through the timer, so `hide` can still cancel it.
      now.timer = window.setTimeout(open, warm ? 0 : (options.delay ?? usualDelay));
    };
    return { show, hide };
  }, [now]);

  useEffect(() => {
    const hide = () => tips.hide();
    const reasons = ['pointerdown', 'keydown', 'wheel', 'scroll'];
    // Scroll events of inner elements do not bubble, so only capturing lets the window hear them.
    reasons.forEach((reason) => window.addEventListener(reason, hide, { capture: true, passive: true }));
    window.addEventListener('blur', hide);
    return () => {
      reasons.forEach((reason) => window.removeEventListener(reason, hide, { capture: true }));
      window.removeEventListener('blur', hide);
      hide();
    };
  }, [tips]);

  return (
    <TipsContext value={tips}>
      {children}
      {tip && <Bubble {...tip} />}
    </TipsContext>
  );
}

function Bubble({ anchor, content, side = 'top', gap = 6 }: Tip) {
  const id = useId();
  const bubble = useRef<HTMLDivElement>(null);

  // Runs before the browser paints, so the bubble is not seen at its unplaced position.
  useLayoutEffect(() => {
    const box = bubble.current!;
    const view = { width: window.innerWidth, height: window.innerHeight };
    const size = { width: box.offsetWidth, height: box.offsetHeight };
    // A large element may mark where one looks.
    const spot = anchor.querySelector('[data-tip-here]') ?? anchor;
    const { left, top } = place(spot.getBoundingClientRect(), size, view, side, gap);
    box.style.transform = `translate(${left}px, ${top}px)`;
  }, [anchor, content, side, gap]);

  useEffect(() => {
    // A tip that only repeats the label would be read out twice.
    if (anchor.getAttribute('aria-label') === content) return;
    anchor.setAttribute('aria-describedby', id);
    return () => anchor.removeAttribute('aria-describedby');
  }, [anchor, content, id]);

  return createPortal(
    <div ref={bubble} id={id} role="tooltip" className="ui-tip" lang={anchor.closest<HTMLElement>('[lang]')?.lang}>
      {content}
    </div>,
    document.body,
  );
}

/** For boards and lists that listen once for all their elements. */
export const useTips = () => useContext(TipsContext);

interface TooltipProps extends TipOptions {
  tip: ReactNode;
  /** One element that takes a ref and events. */
  children: ReactElement;
}

export function Tooltip({ tip, children, ...options }: TooltipProps) {
  const tips = useTips();
  const anchor = useRef<Element | null>(null);
  // An element removed under the pointer may send no leave event, so unmounting hides its tip.
  useEffect(() => () => void (anchor.current && tips.hide(anchor.current)), [tips]);

  const show = (element: Element, delay?: number) => {
    if (!tip) return;
    anchor.current = element;
    tips.show(element, tip, delay === undefined ? options : { ...options, delay });
  };
  return (
    <Slot.Root
      onPointerEnter={(event: PointerEvent) => event.pointerType !== 'touch' && show(event.currentTarget)}
      onPointerLeave={(event: PointerEvent) => tips.hide(event.currentTarget)}
      onFocus={(event: FocusEvent) => event.currentTarget.matches(':focus-visible') && show(event.currentTarget, 0)}
      onBlur={(event: FocusEvent) => tips.hide(event.currentTarget)}
    >
      {children}
    </Slot.Root>
  );
}
