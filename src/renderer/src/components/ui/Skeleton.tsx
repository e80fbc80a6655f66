import { cn } from './cn';

/** Stands where something will be; its size comes from the class. */
export const Skeleton = ({ className }: { className?: string }) => (
  <div aria-hidden className={cn('ui-skeleton', className)} />
);
