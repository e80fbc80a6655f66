import type { ReactNode } from 'react';

/** Text that turns bold when it is chosen, without pushing its neighbours. */
export const Steady = ({ children }: { children: ReactNode }) =>
  typeof children === 'string'
    ? (
      <span className="ui-steady" data-text={children}>
        {children}
      </span>
    )
    : children;
