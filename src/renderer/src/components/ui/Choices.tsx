import { RadioGroup } from 'radix-ui';
import { Check } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { cn } from './cn';
import type { Option } from './Select';
import { Steady } from './Steady';
import { useChoice, type Act } from './useChoice';

type Scalar = string | number | boolean;

interface ChoicesProps<T extends Scalar> {
  /** `null` while nothing is chosen. */
  value: T | null;
  /** Until a promise that this returns has ended, the control shows the new value, marked as on its way. */
  onValueChange: Act<T>;
  /** Accessible name of the group. */
  name: string;
  disabled?: boolean;
  /** Any press, also of what is chosen already. */
  onClick?: () => void;
  className?: string;
  children?: ReactNode;
}

/** One choice of several, moved by arrow keys. Holds tiles and cards in any arrangement. */
export function Choices<T extends Scalar>({ value, onValueChange, name, ...props }: ChoicesProps<T>) {
  const { shown, mark, choose } = useChoice(value, onValueChange as Act<T | null>);
  return (
    <RadioGroup.Root
      aria-label={name}
      value={JSON.stringify(shown)}
      onValueChange={(next) => choose(JSON.parse(next) as T)}
      {...mark}
      {...props}
    />
  );
}

type ItemProps = Omit<ComponentProps<'button'>, 'value'> & { value: Scalar };

const Item = ({ value, ...props }: ItemProps) => <RadioGroup.Item value={JSON.stringify(value)} {...props} />;

/** A short name that is filled when chosen. */
export const OptionTile = ({ className, ...props }: ItemProps) => (
  <Item className={cn('ui-option', className)} {...props} />
);

interface ChoiceCardProps extends ItemProps {
  /** Shown above the name. */
  picture?: ReactNode;
}

/** A name, or a picture with its name, that is outlined and ticked when chosen. */
export function ChoiceCard({ picture, className, children, ...props }: ChoiceCardProps) {
  return (
    <Item className={cn('ui-choice', Boolean(picture) && 'has-picture', className)} {...props}>
      {picture && <span className="picture">{picture}</span>}
      <span className="name">
        {children}
        <span className="dot">
          <Check />
        </span>
      </span>
    </Item>
  );
}

interface SegmentProps<T extends Scalar> extends Omit<ChoicesProps<T>, 'children'> {
  options: readonly Option<T>[];
}

/** Two to four short choices in one bar. */
export function Segment<T extends Scalar>({ options, className, ...props }: SegmentProps<T>) {
  return (
    <Choices className={cn('ui-segment', className)} {...props}>
      {options.map((option) => (
        <Item key={String(option.value)} value={option.value} disabled={option.disabled}>
          <Steady>{option.label}</Steady>
        </Item>
      ))}
    </Choices>
  );
}
