/*
 * A small label whose tone reaches the styles as a variable: `info` gives `--tone: var(--info)`.
 * The caller's `style` is spread after it and can replace it.
 */
import type { ComponentProps, CSSProperties } from 'react';
import type { AdvancedMode } from '@shared/keyboard';
import { cn } from './cn';

type Tone =
  | 'success'
  | 'warning'
  | 'destructive'
  | 'info'
  | `family-${'purple' | 'emerald' | 'cyan'}`
  | `mode-${AdvancedMode}`;

export const Badge = ({ tone, className, style, ...props }: ComponentProps<'span'> & { tone?: Tone }) => (
  <span
    className={cn('ui-badge', className)}
    style={tone ? ({ '--tone': `var(--${tone})`, ...style } as CSSProperties) : style}
    {...props}
  />
);
