/*
 * Shows a product in one of its colours beside the swatches to choose from. Two values decide the
 * colour: the stored preference, which carries the lock, and previewId, which lasts while the
 * pointer is over the swatches. The variant resolved from both selects the picture and the ringed
 * swatch. While locked, only the shown colour's swatch remains, and a click on it unlocks.
 */
import { Lock, LockOpen } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  normalizeDeviceShowcaseVariantPrefs,
  resolveDeviceShowcaseVariant,
  useShowcasePrefs,
} from '@/components/devices';
import { cn, Tooltip } from '@/components/ui';
import type { ShowcaseImageVariant } from '@/data/deviceConfig';
import { Picture } from './Picture';
import './swatches.css';

interface SwatchProps {
  variant: ShowcaseImageVariant;
  ringed: boolean;
  name: string;
  tip: ReactNode;
  /**
   * Called on each pointer move over the swatch, so it must bear repeating; setting the same
   * preview id again changes nothing.
   */
  onPoint(): void;
  onPick(): void;
}

const Swatch = ({ variant, ringed, name, tip, onPoint, onPick }: SwatchProps) => (
  <Tooltip tip={tip} delay={280}>
    <button
      type="button"
      aria-label={name}
      className={cn('colour-swatch', ringed && 'is-ringed', variant.swatchClass)}
      onPointerMove={onPoint}
      onClick={onPick}
    />
  </Tooltip>
);

interface DeviceShowcaseVariantImageProps {
  productId: number;
  label: string;
  /**
   * Must not be empty: its first entry is the last resort for both the picture and unlock.
   */
  variants: readonly ShowcaseImageVariant[];
}

/** Pointing at a colour shows it, a click keeps it. */
export function DeviceShowcaseVariantImage({ productId, label, variants }: DeviceShowcaseVariantImageProps) {
  const { t } = useTranslation();
  const [stored, store] = useShowcasePrefs(productId, variants);
  // While null, no colour is being previewed and the stored preference decides.
  const [previewId, setPreviewId] = useState<string | null>(null);
  const { locked } = normalizeDeviceShowcaseVariantPrefs(variants, stored);
  // Its id also keys the Picture below, which is therefore mounted anew for each colour and
  // forgets an earlier failed load.
  const shown = resolveDeviceShowcaseVariant(variants, stored, previewId) ?? variants[0];

  // Drops the preview along with storing the choice, so that from then on the stored id alone
  // decides.
  const lock = (id: string) => {
    setPreviewId(null);
    store({ locked: true, variantId: id });
  };
  // Keeps the colour chosen before and gives up only the lock; without a stored id the first
  // variant is recorded.
  const unlock = () => store({ locked: false, variantId: stored.variantId || variants[0].id });

  const lockTip = (
    <>
      <Lock size={14} />
      {t('hub.clickToLockStyle')}
    </>
  );
  const openTip = (
    <>
      <LockOpen size={14} />
      {t('hub.clickToUnlockColor')}
    </>
  );

  return (
    <>
      <div className="colour-swatches" onPointerLeave={() => setPreviewId(null)}>
        {(locked ? [shown] : variants).map((variant) => (
          <Swatch
            key={variant.id}
            variant={variant}
            ringed={variant.id === shown.id}
            name={t(locked ? 'hub.unlockStylePreview' : 'hub.previewAndLockStyle')}
            tip={<span className="swatch-tip">{locked ? openTip : lockTip}</span>}
            onPoint={() => setPreviewId(locked ? null : variant.id)}
            onPick={locked ? unlock : () => lock(variant.id)}
          />
        ))}
      </div>
      <Picture key={shown.id} light={shown.img} dark={shown.darkImg} label={label} className="product-frame" />
    </>
  );
}
