/*
 * Gives the editor's parts a common frame with a title and an optional hint, and shows a field's
 * error as an alert, which screen readers announce when it appears.
 */
import { CircleAlert } from 'lucide-react';
import type { ReactNode } from 'react';

interface SectionProps {
  title: string;
  /** The control that the title belongs to. */
  htmlFor?: string;
  hint?: string;
  children: ReactNode;
}

/**
 * With `htmlFor` the title is a label, and a click on it focuses the control; without one it is a
 * heading.
 */
export const Section = ({ title, htmlFor, hint, children }: SectionProps) => (
  <section className="form-section">
    <div className="head">
      {htmlFor ? <label htmlFor={htmlFor}>{title}</label> : <h3>{title}</h3>}
      {hint && <span className="ui-help">{hint}</span>}
    </div>
    {children}
  </section>
);

/** Its field is described by the `id`. */
export const FieldError = ({ id, children }: { id: string; children: ReactNode }) => (
  <p id={id} role="alert" className="field-error">
    <CircleAlert size={14} />
    {children}
  </p>
);
