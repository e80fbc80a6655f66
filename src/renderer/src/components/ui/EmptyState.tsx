import type { ReactNode } from 'react';
import { cn } from './cn';

interface EmptyStateProps {
  /** A lucide icon. */
  icon: ReactNode;
  title: ReactNode;
  about?: ReactNode;
  /** One main button of size `lg`. */
  actions?: ReactNode;
  role?: 'status';
  className?: string;
}

/** Nothing is here: said in a calm way, with the way on. */
export const EmptyState = ({ icon, title, about, actions, role, className }: EmptyStateProps) => (
  <div role={role} className={cn('ui-empty-state', className)}>
    {icon}
    <h2>{title}</h2>
    {about && <p>{about}</p>}
    {actions && <div className="acts">{actions}</div>}
  </div>
);
