import { type RefObject, startTransition, useEffect, useRef, useState } from 'react';

/** A section counts as soon as its top is so many insets of the pane below the pane's top. */
const AHEAD = 3;

const insetOf = (pane: HTMLElement) => Number.parseInt(getComputedStyle(pane).paddingTop, 10) || 0;
const sectionsOf = (pane: HTMLElement) => [...pane.querySelectorAll<HTMLElement>('[data-section]')];
const topIn = (pane: HTMLElement, section: HTMLElement) =>
  pane.scrollTop + section.getBoundingClientRect().top - pane.getBoundingClientRect().top;

/** Nothing between two sections: there the last answer holds. */
function findInView(pane: HTMLElement): string | undefined {
  const position = pane.scrollTop + AHEAD * insetOf(pane);
  return sectionsOf(pane).find((section) => {
    const top = topIn(pane, section);
    return top <= position && position < top + section.offsetHeight;
  })?.id;
}

/** How far a section is from the pane's top, or from where the pane ends. */
function wayTo(pane: HTMLElement, section: HTMLElement): number {
  const top = topIn(pane, section) - insetOf(pane);
  return Math.floor(Math.abs(Math.min(top, pane.scrollHeight - pane.clientHeight) - pane.scrollTop));
}

/** Which section of a scrolling pane is read now, and the way to another one. */
export function useSectionInView(ref: RefObject<HTMLElement | null>, first: string) {
  const [inView, setInView] = useState(first);
  /** The section stays marked on the way to it, and there until a hand leads away: not every one reaches the top. */
  const chosen = useRef({ id: first, way: 0 });

  useEffect(() => {
    const pane = ref.current!;
    let frame = 0;
    const look = () => {
      frame = 0;
      const section = document.getElementById(chosen.current.id);
      const way = section ? wayTo(pane, section) : Infinity;
      const isLed = way <= chosen.current.way;
      chosen.current.way = isLed ? way : -1;
      const id = !isLed && findInView(pane);
      if (id) startTransition(() => setInView(id));
    };
    const onScroll = () => {
      frame ||= requestAnimationFrame(look);
    };
    pane.addEventListener('scroll', onScroll, { passive: true });
    return () => {
      pane.removeEventListener('scroll', onScroll);
      cancelAnimationFrame(frame);
    };
  }, [ref]);

  /** `byKey` goes on from its title, which is read aloud. */
  const goTo = (id: string, byKey: boolean) => {
    const pane = ref.current!;
    const section = sectionsOf(pane).find((candidate) => candidate.id === id);
    if (!section) return;
    chosen.current = { id, way: wayTo(pane, section) && Infinity };
    pane.scrollTo({ top: topIn(pane, section) - insetOf(pane) });
    setInView(id);
    const title = byKey && section.querySelector('h2');
    if (!title) return;
    title.tabIndex = -1;
    title.focus({ preventScroll: true });
  };
  return { inView, goTo };
}
