import { ChevronDown, Usb, X } from 'lucide-react';
import { useStore } from 'zustand';
import { getPreviewDeviceLabel } from '@/components/devices';
import { Badge, Button, Checkbox, Popover } from '@/components/ui';
import type { PreviewConnections } from '../devices/PreviewConnections';
import { texts } from '../texts';
import './deviceSelector.css';

const SHOWN = 2;

/** Which keyboards lie on the stage. */
export function DeviceSelector({ connections }: { connections: PreviewConnections }) {
  const { devices, ids, selectedDeviceIds } = useStore(connections.store);
  const select = (next: readonly string[]) => void connections.handleDeviceSelectionChange(next);
  const options = devices.map((info, at) => ({ id: ids[at], label: getPreviewDeviceLabel(info, at, devices) }));
  const isSelected = (id: string) => selectedDeviceIds.includes(id);
  const toggle = (id: string) =>
    select(isSelected(id) ? selectedDeviceIds.filter((other) => other !== id) : [...selectedDeviceIds, id]);
  const selected = selectedDeviceIds.flatMap((id) => options.find((option) => option.id === id) ?? []);
  const rest = selected.length - SHOWN;

  return (
    <div className="preview-devices">
      {selected.slice(0, SHOWN).map(({ id, label }) => (
        <Badge key={id}>
          <Usb />
          <span>{label}</span>
          <button type="button" aria-label={`${texts.remove} ${label}`} onClick={() => toggle(id)}><X /></button>
        </Badge>
      ))}
      {rest > 0 && <Badge>+{rest}</Badge>}
      <Popover name={texts.selectDevices} align="end" className="preview-device-list" trigger={(
        <button type="button" className="open" aria-label={texts.selectDevices}>
          {selected.length === 0 && texts.selectDevices}
          <ChevronDown size={14} />
        </button>
      )}>
        {options.map(({ id, label }) => (
          <label key={id}>
            <Checkbox checked={isSelected(id)} onCheckedChange={() => toggle(id)} />
            <Usb size={14} />
            {label}
          </label>
        ))}
        <footer>
          <Button size="sm" disabled={selected.length === options.length} onClick={() => select(ids)}>{texts.selectAll}</Button>
          <Button size="sm" disabled={selected.length === 0} onClick={() => select([])}>{texts.clearSelection}</Button>
        </footer>
      </Popover>
    </div>
  );
}
