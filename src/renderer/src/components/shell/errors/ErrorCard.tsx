import { ChevronRight, SquareTerminal } from 'lucide-react';
import type { ReactNode } from 'react';
import { ArcBorder } from '../decor/ArcBorder';
import { ERROR_COLOR } from './colours';
import type { ErrorSummary } from './extractRouteError';

/** Says what went wrong in the error's own words. */
export const ErrorCard = ({ name, message, stack, actions }: ErrorSummary & { actions: ReactNode }) => (
  <div className="error-card">
    <ArcBorder colour={ERROR_COLOR} />
    <header>
      <span className="icon">
        <SquareTerminal />
      </span>
      <p className="label">运行时异常</p>
      <p className="name font-mono">{name}</p>
    </header>
    <div className="what selectable font-mono">
      <p>{message}</p>
      {stack && (
        <details>
          <summary>
            <ChevronRight size={14} />
            堆栈信息
          </summary>
          <pre>{stack}</pre>
        </details>
      )}
    </div>
    <div className="acts">{actions}</div>
  </div>
);
