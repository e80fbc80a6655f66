import { useEffect } from 'react';
import { createPortal } from 'react-dom';
import { useStore } from 'zustand';
import { CyberRouteLoading } from '@/components/shell';
import type { Library } from '../model/library';
import { texts } from '../texts';
import './openingPreview.css';

/** Covers the window from the click until the preview stands in this page's place. */
export function OpeningPreview({ library }: { library: Library }) {
  const isOpening = useStore(library, (state) => state.isOpeningPreview);
  useEffect(() => {
    const uncover = () => library.setState({ isOpeningPreview: false });
    library.setState({ isShown: true });
    // Who goes back at once may never have left this page.
    addEventListener('popstate', uncover);
    return () => {
      removeEventListener('popstate', uncover);
      library.setState({ isShown: false, isOpeningPreview: false });
    };
  }, [library]);
  return isOpening && createPortal(
    <div className="opening-preview" role="status" aria-label={texts.openingPreview} aria-busy>
      <CyberRouteLoading />
    </div>,
    document.body,
  );
}
