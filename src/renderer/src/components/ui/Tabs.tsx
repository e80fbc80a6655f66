import { Tabs as Radix } from 'radix-ui';
import {
  type ComponentProps,
  createContext,
  type MouseEvent,
  type ReactNode,
  useContext,
  useId,
  useMemo,
  useState,
} from 'react';
import { cn } from './cn';
import { Steady } from './Steady';

interface TabsProps<T extends string> {
  value: T;
  onValueChange: (value: T) => void;
  /** For tabs that may ask a question first: the focus alone chooses none. */
  activationMode?: 'manual';
  lang?: string;
  className?: string;
  children: ReactNode;
}

const Chosen = createContext({ id: '', value: '', isFirst: true });

/** Holds a `TabList` and its `TabPanel`s, with whatever lies between them. */
export function Tabs<T extends string>({ value, onValueChange, ...props }: TabsProps<T>) {
  const id = useId();
  const [isFirst, setFirst] = useState(true);
  const chosen = useMemo(() => ({ id, value, isFirst }), [id, value, isFirst]);
  const choose = (next: string) => {
    setFirst(false);
    onValueChange(next as T);
  };
  return (
    <Chosen value={chosen}>
      <Radix.Root value={value} onValueChange={choose} {...props} />
    </Chosen>
  );
}

interface TabListProps {
  /** One bar for two to four short names, in place of underlined ones. */
  look?: 'segment';
  /** Accessible name. */
  name: string;
  className?: string;
  children: ReactNode;
}

export const TabList = ({ look, name, className, children }: TabListProps) => (
  <Radix.List aria-label={name} className={cn(look === 'segment' ? 'ui-segment' : 'ui-tabs', className)}>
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
export const focusQuietly = (event: MouseEvent<HTMLElement>) =>
  event.currentTarget.focus({ focusVisible: false } as FocusOptions);

export function Tab({ icon, count, children, ...props }: TabProps) {
  const { id } = useContext(Chosen);
  return (
    <Radix.Trigger id={`${id}${props.value}`} aria-controls={id} onMouseDown={focusQuietly} {...props}>
      {icon}
      <Steady>{children}</Steady>
      {count !== undefined && <span className="count">{count}</span>}
    </Radix.Trigger>
  );
}

/** In place of Radix's own, for which the browser must lay out the page while it is still being built. */
export function TabPanel({ value, className, style, ...props }: ComponentProps<'div'> & { value: string }) {
  const { id, value: chosen, isFirst } = useContext(Chosen);
  if (value !== chosen) return null;
  return (
    <div
      role="tabpanel"
      id={id}
      aria-labelledby={`${id}${value}`}
      tabIndex={-1}
      className={cn('ui-tab-panel', className)}
      style={isFirst ? { ...style, animation: 'none' } : style}
      {...props}
    />
  );
}
