import type { CSSProperties } from 'react';
import type { AdvancedMode } from '@shared/keyboard';
import './modeBadge.css';

/** The short name of an advanced-key mode in the colour of the mode. */
export const ModeBadge = ({ mode }: { mode: AdvancedMode }) => (
  <span className="mode-badge" style={{ '--c': `var(--mode-${mode})` } as CSSProperties}>{mode.toUpperCase()}</span>
);
