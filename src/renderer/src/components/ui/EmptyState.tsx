import type { ReactNode } from 'react';
import { cn } from './cn';

interface EmptyStateProps {
  /** A lucide icon. */
  icon: ReactNode;
  title: ReactNode;
  about?: ReactNode;
  /** An error's own text, to be read and copied. */
  detail?: string;
  /** One main button of size `lg`; with an error first "retry", then "reload". */
  actions?: ReactNode;
  role?: 'alert' | 'status';
  className?: string;
}

/** Nothing is here, or something failed: said in a calm way, with the way on. */
export const EmptyState = ({ icon, title, about, detail, actions, role, className }: EmptyStateProps) => (
  <div role={role} className={cn('ui-empty-state', className)}>
    {icon}
    <h2>{title}</h2>
    {about && <p>{about}</p>}
    {detail && <pre>{detail}</pre>}
    {actions && <div className="acts">{actions}</div>}
  </div>
);

export const ErrorState = (props: Omit<EmptyStateProps, 'role'>) => <EmptyState role="alert" {...props} />;
