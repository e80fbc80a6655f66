/*
 * Shows a small decorative picture of a device, hidden from assistive technology. The stored
 * preferences for its product pick one of the showcase variants; without a device, or for a
 * product without variants, nothing resolves and a generic keyboard icon takes the place.
 */
import { Keyboard } from 'lucide-react';
import type { DeviceInfo } from '@/apis/hid';
import { pictureUrl } from '@/data/pictures';
import { getShowcaseVariants, resolveDeviceShowcaseVariant, useShowcasePrefs } from './showcase';

interface DeviceSwitcherThumbnailProps {
  device?: DeviceInfo;
  size: 'trigger' | 'option';
}

/** The product in the colour that the user chose on the hub. */
export function DeviceSwitcherThumbnail({ device, size }: DeviceSwitcherThumbnailProps) {
  const variants = getShowcaseVariants(device?.productId);
  const [prefs] = useShowcasePrefs(device?.productId, variants);
  const picture = resolveDeviceShowcaseVariant(variants, prefs);
  return (
    <span className="device-thumbnail" data-size={size} aria-hidden>
      {picture
        ? <img src={pictureUrl(picture.img)} alt="" draggable={false} />
        : <Keyboard size={20} strokeWidth={1.5} />}
    </span>
  );
}
