import { Slot } from 'radix-ui';
import type { PointerEvent, ReactElement } from 'react';
import { Tooltip, useTips } from '@/components/ui';

export interface WhyDimmedProps {
  /** Nothing while it is not dimmed, or speaks for itself. */
  why?: string | false;
  children: ReactElement;
}

/** Tells why an element takes no presses: when the pointer rests on it, and at once after a press in vain. */
export function WhyDimmed({ why, children }: WhyDimmedProps) {
  const tips = useTips();
  const insist = ({ currentTarget }: PointerEvent) => {
    if (why) tips.show(currentTarget, why, { delay: 0 });
  };
  return (
    <Tooltip tip={why}>
      <Slot.Root onPointerUp={insist}>{children}</Slot.Root>
    </Tooltip>
  );
}
