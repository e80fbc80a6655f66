/*
 * Shows the chosen keyboards as badges and lets the user tick others in a popover. It holds no
 * selection of its own: each press builds a new list of ids from `selected` and hands it to
 * `onChange`, and the display changes only when the caller passes that list back.
 */
import { ChevronDown, Usb, X } from 'lucide-react';
import { Badge, Button, Checkbox, Popover } from '@/components/ui';
import './deviceChoice.css';

const SHOWN = 2;

/** The studio speaks Chinese in every language of the program. */
const texts = { selectDevices: '选择设备', selectAll: '全选', clearSelection: '清空', remove: '移除' };

export interface DeviceChoiceProps {
  options: readonly { id: string; label: string }[];
  /**
   * In the order of choosing, which decides whose badges are shown.
   */
  selected: readonly string[];
  onChange: (selected: readonly string[]) => void;
}

/** Several keyboards at once; the first two stand in the field. */
export function DeviceChoice({ options, selected, onChange }: DeviceChoiceProps) {
  const isSelected = (id: string) => selected.includes(id);
  // A newly ticked id goes to the end, so the badges already shown keep their places.
  const toggle = (id: string) =>
    onChange(isSelected(id) ? selected.filter((other) => other !== id) : [...selected, id]);
  // An id without an option adds an empty list, which `flatMap` drops: it gets no badge but stays
  // in `selected`.
  const chosen = selected.flatMap((id) => options.find((option) => option.id === id) ?? []);
  // Five chosen keyboards give two badges and `+3`; with two or fewer this is not above zero and
  // no such badge appears.
  const rest = chosen.length - SHOWN;

  return (
    <div className="device-choice">
      {chosen.slice(0, SHOWN).map(({ id, label }) => (
        <Badge key={id}>
          <Usb />
          <span>{label}</span>
          <button type="button" aria-label={`${texts.remove} ${label}`} onClick={() => toggle(id)}>
            <X />
          </button>
        </Badge>
      ))}
      {rest > 0 && <Badge>+{rest}</Badge>}
      <Popover
        name={texts.selectDevices}
        align="end"
        className="device-choice-list"
        trigger={
          <button type="button" className="open" aria-label={texts.selectDevices}>
            {chosen.length === 0 && texts.selectDevices}
            <ChevronDown size={14} />
          </button>
        }
      >
        {options.map(({ id, label }) => (
          <label key={id}>
            <Checkbox checked={isSelected(id)} onCheckedChange={() => toggle(id)} />
            <Usb size={14} />
            {label}
          </label>
        ))}
        <footer>
          <Button
            size="sm"
            disabled={chosen.length === options.length}
            onClick={() => onChange([...new Set([...selected, ...options.map(({ id }) => id)])])}
          >
            {texts.selectAll}
          </Button>
          <Button size="sm" disabled={chosen.length === 0} onClick={() => onChange([])}>{texts.clearSelection}</Button>
        </footer>
      </Popover>
    </div>
  );
}
