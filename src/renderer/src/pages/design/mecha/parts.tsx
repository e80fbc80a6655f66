import type { ReactNode } from 'react';

export type PanelState = 'ok' | 'active' | 'warn' | 'offline';

interface PanelProps {
  code?: string;
  title?: string;
  state?: PanelState;
  rev?: string;
  className?: string;
  rightSlot?: ReactNode;
  showCorners?: boolean;
  showRivets?: boolean;
  children?: ReactNode;
}

const corners = ['nw', 'ne', 'sw', 'se'] as const;
type Corner = (typeof corners)[number];

export const Led = ({ state }: { state: PanelState }) => <i className={`mch-led is-${state}`} />;

export const Brackets = () => corners.map((at) => <i key={at} className={`mch-bracket is-${at}`} />);

/** A small plus in one corner. */
export const Cross = ({ at }: { at: Corner }) => <i className={`mch-cross is-${at}`} />;
export const Crosses = () => corners.map((at) => <Cross key={at} at={at} />);

export const Panel = ({
  code,
  title,
  state = 'ok',
  rev,
  className = '',
  rightSlot,
  showCorners = true,
  showRivets = false,
  children,
}: PanelProps) => (
  <section className={`mch-panel ${className}`}>
    {showCorners && <Brackets />}
    {showRivets && corners.map((at) => <i key={at} className={`mch-rivet is-${at}`} />)}
    {(code || title) && (
      <header className="mch-strip">
        <Led state={state} />
        {code && <span className="mch-tag">{code}</span>}
        {title && <h2 className="mch-display">{title}</h2>}
        <span className="mch-aside">
          {rev && <span>REV.{rev}</span>}
          {rightSlot}
        </span>
      </header>
    )}
    {children}
  </section>
);

export const StatusPill = (
  { variant = 'ok', children }: { variant?: 'ok' | 'live' | 'warn' | 'muted'; children: ReactNode },
) => <span className={`mch-pill is-${variant}`}>{children}</span>;

export const Spec = ({ k, v, unit }: { k: string; v: ReactNode; unit?: string }) => (
  <span className="mch-spec">
    <span>{k}</span>
    <i />
    <b>{v}</b>
    {unit && <small>{unit}</small>}
  </span>
);

export const ReadoutSmall = (
  { label, value, unit, tone }: { label: string; value: ReactNode; unit: string; tone: 'cyan' | 'amber' },
) => (
  <div className={`mch-readout is-${tone}`}>
    <span>{label}</span>
    <b>
      {value}
      <small>{unit}</small>
    </b>
  </div>
);

export const Sep = () => <i className="mch-sep" />;

export const Divider = ({ children }: { children: ReactNode }) => <h2 className="mch-divider">{children}</h2>;
