/*
 * Renders a pair of joined buttons for one layer and reports clicks through two callbacks; which
 * layer is active and whether a restore goes on come from the parent.
 */
import { RotateCcw, type LucideIcon } from 'lucide-react';
import { Spinner } from '@/components/ui';
import './layerRow.css';

interface LayerButtonGroupRowProps {
  ariaGroupLabel: string;
  restoreAriaLabel: string;
  label: string;
  icon?: LucideIcon;
  isActive: boolean;
  /** A restore goes on. */
  restoring?: boolean;
  onSelect: () => void;
  /**
   * Not called while `restoring` is true: the button then loses its handler and shows a spinner,
   * but it is not `disabled`, so it can keep the focus and be announced as busy.
   */
  onRequestRestore: () => void;
}

/** One layer: a button that chooses it, joined to one that restores it. */
export const LayerButtonGroupRow = (
  { ariaGroupLabel, restoreAriaLabel, label, icon: Icon, isActive, restoring, onSelect, onRequestRestore }:
    LayerButtonGroupRowProps,
) => (
  <div className="layer-row" role="group" aria-label={ariaGroupLabel}>
    <button type="button" className="choose" aria-pressed={isActive} title={label} onClick={onSelect}>
      {Icon && <Icon size={15} />}
      <span className="truncate">{label}</span>
    </button>
    <button
      type="button"
      className="restore"
      aria-label={restoreAriaLabel}
      title={restoreAriaLabel}
      aria-busy={restoring}
      onClick={restoring ? undefined : onRequestRestore}
    >
      {restoring ? <Spinner size={15} /> : <RotateCcw size={15} />}
    </button>
  </div>
);
