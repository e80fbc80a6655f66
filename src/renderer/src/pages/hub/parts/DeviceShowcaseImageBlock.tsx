/*
 * Chooses what a product card shows, in a fixed order: colour variants, a photograph, a board
 * drawn from the key layout, and last a plain keyboard icon. Each step returns, so a later one is
 * reached only when those before it have nothing to offer.
 */
import { Keyboard } from 'lucide-react';
import type { ReactNode } from 'react';
import { deviceConfigManager, type ShowcaseImageVariant } from '@/data/deviceConfig';
import type { PictureName } from '@/data/pictureNames';
import { DeviceShowcaseVariantImage } from './DeviceShowcaseVariantImage';
import { Picture } from './Picture';
import './product.css';
import { ProductBoard } from './ProductBoard';

/** Softly lit ground for a photograph. */
const ProductImageStage = ({ children }: { children: ReactNode }) => <div className="product-stage">{children}</div>;

interface DeviceShowcaseImageBlockProps {
  productId: number;
  label: string;
  rectImageLight?: PictureName;
  rectImageDark?: PictureName;
  variants?: readonly ShowcaseImageVariant[];
}

/** The best that there is to show of a product: its colours, a photograph, a drawing of its keys. */
export function DeviceShowcaseImageBlock(props: DeviceShowcaseImageBlockProps) {
  const { productId, label, rectImageLight, rectImageDark, variants } = props;
  // An empty list counts as none; the variant image relies on this, as it reads variants[0].
  if (variants?.length) return <DeviceShowcaseVariantImage productId={productId} label={label} variants={variants} />;
  // The light picture decides. A dark one alone is passed over, since Picture requires a light
  // one.
  if (rectImageLight) {
    return (
      <ProductImageStage>
        <Picture light={rectImageLight} dark={rectImageDark} label={label} className="photograph" />
      </ProductImageStage>
    );
  }
  // A product without a configuration has no layout either and ends at the icon.
  const layout = deviceConfigManager.getConfig(productId)?.layout.keyboard;
  if (layout)
    return (
      <div className="product-frame">
        <ProductBoard productId={productId} layout={layout} />
      </div>
    );
  return (
    <div className="no-picture">
      <Keyboard size={28} strokeWidth={1.25} />
    </div>
  );
}
