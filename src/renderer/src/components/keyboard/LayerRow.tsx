import { RotateCcw, type LucideIcon } from 'lucide-react';
import { Spinner } from '@/components/ui';
import './layerRow.css';

interface LayerRowProps {
  /** The accessible names of the group and of its second button. */
  groupLabel: string;
  restoreLabel: string;
  label: string;
  icon?: LucideIcon;
  active: boolean;
  /** A restore goes on. */
  restoring?: boolean;
  onSelect: () => void;
  onRestore: () => void;
}

/** One layer: a button that chooses it, joined to one that restores it. */
export const LayerRow = (
  { groupLabel, restoreLabel, label, icon: Icon, active, restoring, onSelect, onRestore }: LayerRowProps,
) => (
  <div className="layer-row" role="group" aria-label={groupLabel}>
    <button type="button" className="choose" aria-pressed={active} title={label} onClick={onSelect}>
      {Icon && <Icon size={15} />}
      <span className="truncate">{label}</span>
    </button>
    <button
      type="button"
      className="restore"
      aria-label={restoreLabel}
      title={restoreLabel}
      aria-busy={restoring}
      onClick={restoring ? undefined : onRestore}
    >
      {restoring ? <Spinner size={15} /> : <RotateCcw size={15} />}
    </button>
  </div>
);
