/*
 * Draws one keyboard of the hub's list as a card with label, picture, connection badge and an
 * arrow that gives way to a spinner while the device opens. The product id selects the
 * configuration, the picture and the colours; the list position sets the delay and goes back to
 * onSelect. The parent says through isOpening which card is busy.
 */
import { ArrowUpRight, Usb, Wifi } from 'lucide-react';
import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import type { DeviceInfo } from '@/apis/hid';
import { getDeviceLabel } from '@/components/devices';
import { Badge, Spinner } from '@/components/ui';
import { deviceConfigManager, isWireless } from '@/data/deviceConfig';
import { DeviceShowcaseImageBlock } from './DeviceShowcaseImageBlock';
import { lightOf, washes } from './productLight';
import './showcase.css';

/** The light that a keyboard throws on the desk around its card. */
const ShowcaseAtmosphere = () => <div className="showcase-atmosphere" aria-hidden />;

interface DeviceShowcaseCardProps {
  device: DeviceInfo;
  index: number;
  /**
   * Handed on to getDeviceLabel; counts as 1 when left out.
   */
  duplicateOrdinal?: number;
  isOpening: boolean;
  onSelect(index: number, device: DeviceInfo): void;
}

/** One button as large as the card lies over it; only the colour swatches lie higher. */
export function DeviceShowcaseCard(props: DeviceShowcaseCardProps) {
  const { device, index, duplicateOrdinal = 1, isOpening, onSelect } = props;
  const { t } = useTranslation();
  const { productId } = device;
  const label = getDeviceLabel(device, duplicateOrdinal);
  // A product without a configuration leaves this undefined. The image block then receives neither
  // variants nor photographs and picks a substitute itself.
  const visual = deviceConfigManager.getConfig(productId)?.visual;
  // Custom properties for the stylesheet: the delay grows by 90 ms per card, so index 2 gives
  // 180ms, and washes adds --left, --middle and --right. They are set on the list item so that the
  // atmosphere and the card both inherit them. The cast is needed because CSSProperties does not
  // know these names.
  const style = { '--delay': `${index * 90}ms`, ...washes(lightOf(productId)) } as CSSProperties;
  return (
    <li className="showcase-slot" style={style}>
      <ShowcaseAtmosphere />
      <article className="hub-card showcase-card">
        <h2>{label}</h2>
        <button
          type="button"
          className="enter"
          aria-label={t('hub.enterDeviceAria', { label })}
          aria-busy={isOpening}
          onClick={() => onSelect(index, device)}
        />
        <DeviceShowcaseImageBlock
          productId={productId}
          label={label}
          variants={visual?.showcaseImageVariants}
          rectImageLight={visual?.rectBackgroundImageMap?.light}
          rectImageDark={visual?.rectBackgroundImageMap?.dark}
        />
        <footer>
          <Badge>
            {isWireless(productId) ? <Wifi size={14} /> : <Usb size={14} />}
            {t(isWireless(productId) ? 'hub.connectionWireless24g' : 'hub.connectionWiredUsbC')}
          </Badge>
          {isOpening ? <Spinner size={20} /> : <ArrowUpRight size={20} strokeWidth={1.5} />}
        </footer>
      </article>
    </li>
  );
}
