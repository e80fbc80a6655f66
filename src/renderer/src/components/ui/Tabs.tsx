import { Tabs as Radix } from 'radix-ui';
import type { ComponentProps, MouseEvent, ReactNode } from 'react';
import { cn } from './cn';
import { Steady } from './Steady';

interface TabsProps<T extends string> {
  value: T;
  onValueChange: (value: T) => void;
  className?: string;
  children: ReactNode;
}

/** Holds a `TabList` and its `TabPanel`s, with whatever lies between them. */
export const Tabs = <T extends string>({ onValueChange, ...props }: TabsProps<T>) => (
  <Radix.Root onValueChange={(next) => onValueChange(next as T)} {...props} />
);

interface TabListProps {
  /** Accessible name. */
  name: string;
  className?: string;
  children: ReactNode;
}

export const TabList = ({ name, className, children }: TabListProps) => (
  <Radix.List aria-label={name} className={cn('tabs', className)}>
    {children}
  </Radix.List>
);

interface TabProps extends Omit<ComponentProps<'button'>, 'value'> {
  value: string;
  icon?: ReactNode;
  /** How many things lie behind it. */
  count?: number;
}

/** Radix focuses a pressed tab by script, which would draw the keyboard's focus ring after a first click. */
const focusQuietly = (event: MouseEvent<HTMLElement>) =>
  event.currentTarget.focus({ focusVisible: false } as FocusOptions);

export const Tab = ({ icon, count, children, ...props }: TabProps) => (
  <Radix.Trigger onMouseDown={focusQuietly} {...props}>
    {icon}
    <Steady>{children}</Steady>
    {count !== undefined && <span className="count">{count}</span>}
  </Radix.Trigger>
);

export const TabPanel = ({ className, ...props }: ComponentProps<typeof Radix.Content>) => (
  <Radix.Content className={cn('tab-panel', className)} {...props} />
);
