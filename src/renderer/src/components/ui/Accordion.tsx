/*
 * Sections that fold, several open at once. The owner holds the state: a press on a head hands the
 * whole new list to `onOpenChange`, and the section moves only when that list comes back as
 * `open`.
 */
import { Accordion as Radix } from 'radix-ui';
import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';

interface AccordionProps {
  /** The sections that are open. */
  open: string[];
  onOpenChange: (open: string[]) => void;
  children: ReactNode;
}

export const Accordion = ({ open, onOpenChange, children }: AccordionProps) => (
  <Radix.Root type="multiple" value={open} onValueChange={onOpenChange}>{children}</Radix.Root>
);

interface AccordionItemProps {
  /**
   * Must differ from section to section: it is the string that `open` lists.
   */
  value: string;
  title: ReactNode;
  children: ReactNode;
}

export const AccordionItem = ({ value, title, children }: AccordionItemProps) => (
  <Radix.Item value={value} className="ui-accordion-item">
    <Radix.Header>
      <Radix.Trigger className="head">
        {title}
        <ChevronDown />
      </Radix.Trigger>
    </Radix.Header>
    <Radix.Content className="body">
      <div>{children}</div>
    </Radix.Content>
  </Radix.Item>
);
