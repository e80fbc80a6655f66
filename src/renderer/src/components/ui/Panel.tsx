/*
 * Two plain wrappers for cards of settings: `Panel` hands its remaining props to the `div`, and
 * `PanelSection` draws a heading and a help line only where they are given.
 */
import type { ComponentProps, ReactNode } from 'react';
import { cn } from './cn';

/** A card of settings; its sections are parted by hairlines. */
export const Panel = ({ className, ...props }: ComponentProps<'div'>) => (
  <div className={cn('ui-panel', className)} {...props} />
);

interface PanelSectionProps {
  title?: ReactNode;
  about?: ReactNode;
  className?: string;
  children?: ReactNode;
}

export const PanelSection = ({ title, about, className, children }: PanelSectionProps) => (
  <section className={className}>
    {title && <h3>{title}</h3>}
    {about && <p className="ui-help">{about}</p>}
    {children}
  </section>
);
