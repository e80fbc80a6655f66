import type { ComponentProps } from 'react';
import { Badge, cn } from '@/components/ui';
import { getMaterialScoreTierTag } from '@/data/materials';
import type { MaterialColor } from './family';
import './materialTile.css';

interface MaterialTileProps extends ComponentProps<'article'> {
  color: MaterialColor;
}

/** The frame of an effect in a library: a picture, then a `div` with its name (`h2`), `.about`, `.tags` and more. */
export const MaterialTile = ({ color, className, ...props }: MaterialTileProps) => (
  <article className={cn('material-tile', `is-${color}`, className)} {...props} />
);

const tones = { amber: 'warning', rose: 'mode-socd', violet: 'mode-tgl' } as const;

/** Nothing for a score without a tier. */
export function ScoreTierBadge({ score }: { score: number | undefined }) {
  const tier = getMaterialScoreTierTag(score);
  return tier ? <Badge tone={tones[tier.tone]} title={tier.label}>{tier.label}</Badge> : null;
}
