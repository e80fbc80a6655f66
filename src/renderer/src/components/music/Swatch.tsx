import type { ReactNode } from 'react';
import { cn } from '@/components/ui';

interface SwatchProps {
  /** "#" and six digits. */
  colour: string;
  /** Called with each colour that the picker passes. */
  onChange: (colour: string) => void;
  /** Accessible name. */
  name: string;
  className?: string;
  children: ReactNode;
}

/** A round patch of colour with its name; a click opens the platform's picker. */
export const Swatch = ({ colour, onChange, name, className, children }: SwatchProps) => (
  <label className={cn('colour-patch', className)}>
    <input type="color" aria-label={name} value={colour} onChange={({ target }) => onChange(target.value)} />
    {children}
  </label>
);
