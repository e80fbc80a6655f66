/*
 * A loader icon, hidden from screen readers unless `props` say otherwise.
 */
import { LoaderCircle, type LucideProps } from 'lucide-react';
import { cn } from './cn';

export const Spinner = ({ className, ...props }: LucideProps) => (
  <LoaderCircle className={cn('ui-spinner', className)} aria-hidden {...props} />
);
