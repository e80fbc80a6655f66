import type { LucideIcon } from 'lucide-react';
import { type CSSProperties, type ReactNode, useEffect, useReducer, useRef } from 'react';
import { usePageTitle } from '@/components/shell/pageTitle';
import { useSectionInView } from './useSectionInView';
import './sectionedPage.css';

export interface PageSection {
  id: string;
  label: string;
  icon: LucideIcon;
  /** A `SettingCard`. */
  card: ReactNode;
  /** The pointer is at its entry. */
  onApproach?: () => void;
}

interface SectionedPageProps {
  /** Accessible name of the list of sections. */
  name: string;
  /** Element id of the part that scrolls. */
  paneId: string;
  sections: readonly PageSection[];
}

/** Changes whenever the page is hidden: what has it as its key begins afresh when the page is shown again. */
function useFreshKey(): number {
  const [key, renew] = useReducer((hides: number) => hides + 1, 0);
  useEffect(() => renew, []);
  return key;
}

/** Cards of settings in one column, and a list that leads to them. */
export function SectionedPage({ name, paneId, sections }: SectionedPageProps) {
  const title = usePageTitle();
  const pane = useRef<HTMLDivElement>(null);
  const { inView, goTo } = useSectionInView(pane, sections[0].id);
  const freshKey = useFreshKey();
  return (
    <div className="sectioned-page">
      <h1 className="sr-only">{title}</h1>
      <nav aria-label={name}>
        {sections.map(({ id, label, icon: Icon, onApproach }) => (
          <button
            key={id}
            type="button"
            className="sidebar-row"
            aria-current={id === inView ? 'location' : undefined}
            onClick={({ detail }) => goTo(id, detail === 0)}
            onPointerEnter={onApproach}
          >
            <Icon />
            <span>{label}</span>
          </button>
        ))}
      </nav>
      <div ref={pane} id={paneId} className="pane" tabIndex={-1}>
        <div className="cards">
          {sections.map(({ id, card }, at) => (
            <div key={`${id}-${freshKey}`} id={id} data-section style={{ '--at': at } as CSSProperties}>
              {card}
            </div>
          ))}
        </div>
      </div>
    </div>
  );
}
