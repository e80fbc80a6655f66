import type { ReactNode } from 'react';
import type { KeyboardLayoutConfig } from '@/data/deviceConfig';
import { cn } from '@/components/ui';
import { KeyboardLayoutSkeleton, SyncHint } from './KeyboardLayoutSkeleton';
import './keyboardStage.css';

interface KeyboardStageProps {
  /** The layout of the connected keyboard, if it has one. */
  layout?: KeyboardLayoutConfig | null;
  /** False while the keyboard is read. */
  synced: boolean;
  texts: { noLayout: string; loading: string; syncing: string };
  /** Quiet on work pages; full where the light is the subject; off while switches are calibrated. */
  light?: 'quiet' | 'full' | 'off';
  above?: ReactNode;
  under?: ReactNode;
  /** What stands at the right of the board. */
  rail?: ReactNode;
  /** Its accessible name. */
  railLabel?: string;
  /** Shows the rail without a live board too. */
  keepRail?: boolean;
  /** The live board. */
  children: ReactNode;
}

const lightClass = { quiet: undefined, full: 'is-lit', off: 'is-unlit' };

/** The upper half of a device page: a message, a placeholder or the live board, with what stands around it. */
export function KeyboardStage(
  { layout, synced, texts, light = 'quiet', above, under, rail, railLabel, keepRail, children }: KeyboardStageProps,
) {
  const drawn = Boolean(layout?.layout.length);
  const live = drawn && synced;
  // Behind a receiver nobody knows yet what will stand around it.
  const told = drawn || synced;
  return (
    <section className={cn('keyboard-stage', lightClass[light])}>
      <div className="ground">
        <div className="keyboard-desk">
          {told && above && <div className="beside">{above}</div>}
          {!drawn && (synced ? <p className="message">{texts.noLayout}</p> : <SyncHint text={texts.syncing} />)}
          {drawn && !synced && <KeyboardLayoutSkeleton {...layout!} label={texts.loading} syncHint={texts.syncing} />}
          {live && children}
          {told && rail && (live || keepRail) && (
            <div className="rail" role={railLabel && 'group'} aria-label={railLabel}>{rail}</div>
          )}
          {told && under && <div className="beside">{under}</div>}
        </div>
      </div>
    </section>
  );
}
