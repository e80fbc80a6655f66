/*
 * Draws one way into the studio as a single large button. The variant picks the icon's colour and
 * the arrow's hover colour from two tables, while the texts arrive already translated from the
 * caller.
 */
import { ArrowUpRight, type LucideIcon } from 'lucide-react';
import type { CSSProperties } from 'react';
import { cn } from '@/components/ui';
import { type QuickEntryKey, VARIANT_HOVER_TEXT, VARIANT_ICON_CLASS } from './quickEntries';

interface QuickEntryCardProps {
  icon: LucideIcon;
  title: string;
  description: string;
  hudLabel: string;
  variant: QuickEntryKey;
  /**
   * Each step adds 80 ms of delay: 2 gives 160ms, and a missing value gives 0ms.
   */
  staggerIndex?: number;
  onSelect(): void;
}

/**
 * The aria-label replaces the content as the button's accessible name, so that name holds the
 * title without the description.
 */
export function QuickEntryCard(props: QuickEntryCardProps) {
  const { icon: Icon, title, description, hudLabel, variant, staggerIndex = 0, onSelect } = props;
  const style = { '--delay': `${staggerIndex * 80}ms` } as CSSProperties;
  return (
    <button
      type="button"
      className="hub-card quick-entry group"
      style={style}
      aria-label={`进入${title}`}
      onClick={onSelect}
    >
      <span className={cn('icon', VARIANT_ICON_CLASS[variant])}>
        <Icon size={20} strokeWidth={1.5} />
      </span>
      <ArrowUpRight className={cn('arrow', VARIANT_HOVER_TEXT[variant])} />
      <small>{hudLabel}</small>
      <strong>{title}</strong>
      <span className="about">{description}</span>
    </button>
  );
}
