import { ChevronDown, ChevronUp } from 'lucide-react';
import type { MouseEvent, ReactNode } from 'react';

interface StepperProps {
  /** -1 for the upper button, +1 for the lower one when `downward`; the other way round without it. */
  onStep: (direction: 1 | -1) => void;
  /** The lower button counts up, as on a scale that begins at the top. */
  downward?: boolean;
  atMin?: boolean;
  atMax?: boolean;
  decreaseName: string;
  increaseName: string;
  disabled?: boolean;
}

/** A press steps on from what is typed in the field: left for it, the field could move away under the pointer. */
function keepFocus(event: MouseEvent) {
  if (event.currentTarget.parentElement!.contains(document.activeElement)) event.preventDefault();
}

/** Two small buttons beside a field. The field itself takes the arrow keys, so Tab passes them by. */
export function Stepper(props: StepperProps) {
  const { onStep, downward, atMin, atMax, decreaseName, increaseName, disabled } = props;
  const button = (direction: 1 | -1, icon: ReactNode) => (
    <button
      type="button"
      tabIndex={-1}
      aria-label={direction > 0 ? increaseName : decreaseName}
      disabled={disabled || (direction > 0 ? atMax : atMin)}
      onClick={() => onStep(direction)}
    >
      {icon}
    </button>
  );
  return (
    <span className="ui-stepper" onMouseDown={keepFocus}>
      {button(downward ? -1 : 1, <ChevronUp size={12} />)}
      {button(downward ? 1 : -1, <ChevronDown size={12} />)}
    </span>
  );
}
