/*
 * Draws a count as stars, or a dash when none are left.
 */
import { cn } from '@/components/ui';

interface StarRowProps {
  count: number;
  maxStars?: number;
  className?: string;
}

export function StarRow({ count, maxStars = 10, className }: StarRowProps) {
  // NaN becomes 0; by default 3.7 gives 3, -2 gives 0 and 12 gives 10.
  const stars = Math.min(Math.max(Math.floor(count) || 0, 0), maxStars);
  if (!stars) return <span className={cn('text-muted-foreground', className)}>—</span>;
  return (
    <span role="img" aria-label={`${stars} 星`} className={cn('text-warning', className)}>{'⭐'.repeat(stars)}</span>
  );
}
