/*
 * Chooses by the type of a label which parts of the cap's look are filled: an icon with a caption,
 * a plain text, or the key's usual legend.
 */
import type { CapLook } from '@/components/keyboard/capLook';
import { capLegend } from '@/components/keyboard/legend';
import type { LayoutKey } from '@/data/deviceConfig';
import { Command } from 'lucide-react';
import type { KeyLabel } from './keyLabel';

/** What a label puts on its cap: a part of the cap's look. */
export function renderKeyButtonContent(
  label: KeyLabel | undefined, item: LayoutKey, longPressSuffix: string,
): Pick<CapLook, 'text' | 'second' | 'icon' | 'caption'> {
  switch (label?.type) {
    case 'icon': return { icon: label.icon, caption: label.text };
    case 'command': return { icon: Command, caption: label.label };
    // The suffix is added only for a long press.
    case 'fn': return { text: label.isLongPress ? label.text + longPressSuffix : label.text };
    // A missing label also ends here, because its type is undefined; `capLegend` then gets no
    // text.
    default: return capLegend(item, label?.text);
  }
}
