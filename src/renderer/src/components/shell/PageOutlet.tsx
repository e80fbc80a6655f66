import {
  Activity,
  createContext,
  type FocusEvent,
  type ReactNode,
  useContext,
  useEffect,
  useRef,
  useState,
} from 'react';
import { useMatches, useOutlet } from 'react-router';
import { usesMouse } from './triedKeys';

/**
 * What becomes of a page when another one takes its place. Without a word it ends. "asleep" keeps its state and its
 * elements, while its effects end and start anew when it is shown again. "awake" also keeps its effects running.
 */
export type Keep = 'asleep' | 'awake';

interface Page {
  id: string;
  keep?: Keep;
  content: ReactNode;
}

const Shown = createContext(true);
/** How many routes lie above the pages of an outlet. */
const Depth = createContext(1);

/** Whether the page is on the screen; only a page that is kept awake ever sees `false` in an effect. */
export const usePageShown = () => useContext(Shown);

/** For those parts of a page kept awake that have nothing to do while it is hidden. */
export const WhileShown = ({ children }: { children: ReactNode }) => (
  <Activity mode={usePageShown() ? 'visible' : 'hidden'}>{children}</Activity>
);

function open(pages: Page[], page: Page): Page[] {
  const at = pages.findIndex(({ id }) => id === page.id);
  if (pages[at]?.content === page.content) return pages;
  return (at < 0 ? [...pages, page] : pages.with(at, page)).filter(({ id, keep }) => keep || id === page.id);
}

/** Stands where a layout shows the page of the current path. Other pages stay behind it as their routes say. */
export function PageOutlet() {
  const isShown = usePageShown();
  const depth = useContext(Depth);
  const route = useMatches()[depth];
  const content = useOutlet();
  const [pages, setPages] = useState<Page[]>([]);

  if (isShown && route) {
    const next = open(pages, { id: route.id, keep: (route.handle as { keep?: Keep } | undefined)?.keep, content });
    if (next !== pages) setPages(next);
  }
  return (
    <Depth value={depth + 1}>
      {pages.map(({ id, keep, content: page }) => (
        <Shown key={id} value={isShown && id === route?.id}>
          <Slot keep={keep}>{page}</Slot>
        </Shown>
      ))}
    </Depth>
  );
}

/**
 * Who comes back to a page finds the focus where it was, unless it is on something else by now, as the sidebar. A new page
 * begins at its title, so that it is read aloud.
 */
function useFocusOfPage(isShown: boolean) {
  const ref = useRef<HTMLDivElement>(null);
  const last = useRef<HTMLElement>(null);
  useEffect(() => {
    const focused = document.activeElement;
    // A page that was left by one of its buttons still has the focus. So has a menu that is about to close, or the title
    // bar, which opens the settings.
    const isFree = !focused?.closest('body > *') || focused.closest('[hidden], [role=menu], .title-bar') !== null;
    if (!isShown || !isFree) return;
    const title = ref.current!.querySelector('h1');
    if (title) title.tabIndex = -1;
    const next = last.current?.isConnected ? last.current : title;
    next?.focus({ preventScroll: true });
    // Only a press on a field means to type into it. Tab still goes on from there.
    if (usesMouse() && next?.matches('input, textarea')) next.blur();
  }, [isShown]);
  const onFocus = ({ currentTarget, target }: FocusEvent<HTMLElement>) => {
    // Events of open dialogs come here too.
    if (currentTarget.contains(target)) last.current = target as HTMLElement;
  };
  return { ref, onFocus };
}

function Slot({ keep, children }: { keep?: Keep; children: ReactNode }) {
  const isShown = usePageShown();
  const focus = useFocusOfPage(isShown);
  return (
    <div className="page-slot" hidden={!isShown} {...focus}>
      {keep === 'awake' ? children : <WhileShown>{children}</WhileShown>}
    </div>
  );
}
