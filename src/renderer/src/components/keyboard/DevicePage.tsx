import { type ReactNode, useDeferredValue } from 'react';
import { usePageTitle } from '@/components/shell/pageTitle';
import { useIsKeyboardUntold } from '@/hooks/useActiveKeyboard';
import './devicePage.css';

interface DevicePageProps {
  stage: ReactNode;
  /** The accessible name of the lower region. */
  label: string;
  /** Stays while the rest of the lower region scrolls: tabs, or the head of an editor. */
  head?: ReactNode;
  children: ReactNode;
}

/**
 * The frame of a device page: a `KeyboardStage` above, the work below, which scrolls. In a small window it gives way by
 * itself, and the board keeps its size.
 */
export function DevicePage({ stage, label, head, children }: DevicePageProps) {
  const title = usePageTitle();
  // The keyboard comes first, and the work right behind it: together they would keep a click waiting.
  const isOpen = useDeferredValue(true, false);
  const isUntold = useIsKeyboardUntold();
  return (
    <div className="device-page">
      {title && <h1 className="sr-only">{title}</h1>}
      {stage}
      <section className="bench" aria-label={label}>
        {!isUntold && head}
        <div className="body">{isOpen && !isUntold && children}</div>
      </section>
    </div>
  );
}
