import { Plus, X } from 'lucide-react';
import { useRef, type KeyboardEvent, type MouseEvent } from 'react';
import { cn } from '@/components/ui';
import { useDropArea, type DropTarget } from './dropTargets';
import './keySlot.css';

export interface KeySlotProps {
  /** The accessible name, with the key that the slot holds. */
  name: string;
  clearName: string;
  caption?: string;
  /** The key that the slot holds, as it is shown. */
  keyText?: string;
  onClear: () => void;
  onClick?: () => void;
  /** Missing on a slot that takes no key from the pointer. */
  dropTarget?: DropTarget;
  /** The next click in the picker fills this slot. */
  next?: boolean;
  disabled?: boolean;
  /** Why it is disabled. */
  title?: string;
  className?: string;
}

/** A place for one key: filled by a drop or a click, emptied by its small button. */
export function KeySlot(
  { name, clearName, caption, keyText, onClear, onClick, dropTarget, next, disabled, title, className }: KeySlotProps,
) {
  const slot = useRef<HTMLDivElement>(null);
  useDropArea(slot, () => (dropTarget && !disabled ? { element: slot.current!, target: dropTarget } : null));

  const clickable = Boolean(onClick) && !disabled;
  const press = (event: KeyboardEvent) => {
    if (event.target !== slot.current || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    onClick?.();
  };
  const clear = (event: MouseEvent) => {
    event.stopPropagation();
    slot.current!.focus(); // the button is about to go
    onClear();
  };

  return (
    <div
      ref={slot}
      aria-label={name}
      role={clickable && !keyText ? 'button' : 'group'}
      className={cn('key-slot', keyText && 'is-full', next && 'is-next', className)}
      aria-current={next || undefined}
      aria-disabled={disabled || undefined}
      title={disabled ? title : undefined}
      tabIndex={clickable ? 0 : -1}
      onClick={clickable ? onClick : undefined}
      onKeyDown={clickable ? press : undefined}
    >
      {caption && <span className="caption">{caption}</span>}
      {keyText && <span className={cn('key', keyText.length > 2 && 'is-word')}>{keyText}</span>}
      {next && !keyText && !caption && <Plus />}
      {keyText && !disabled && (
        <button type="button" className="clear" aria-label={clearName} onClick={clear}>
          <X size={10} strokeWidth={3} />
        </button>
      )}
    </div>
  );
}
