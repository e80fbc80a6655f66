/*
 * Shows a custom key as a tile that can be dragged onto a key, or clicked while one is selected.
 * Both ways reach `apply` through `useKeyAction`, where the slot becomes a triplet and is assigned
 * to the key. One `face` serves the tile and the picture that is dragged.
 */
import { AppWindow } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { IconTile } from '@/components/ui';
import { type CustomKeyItem, slotToTriplet } from '@/store/customKeys';
import { assignTriplet } from '@/store/keymap';
import { useKeyAction } from '../keyAction';

const CoverOrFallback = ({ coverImage, name }: CustomKeyItem) => (
  <span className="tile-cover">
    {coverImage ? <img src={coverImage} alt={name} draggable={false} decoding="async" /> : <AppWindow size={14} />}
  </span>
);

/** A custom key, to be put on a key of the keyboard. */
export function CustomKeyButton({ item }: { item: CustomKeyItem }) {
  const { t } = useTranslation();
  const { name, slot, type } = item;
  const face = { icon: <CoverOrFallback {...item} />, caption: name };
  const source = useKeyAction({
    id: `custom-key-${slot}`,
    picture: <IconTile {...face} />,
    // Returned, not just called: `applyTo` reads the result to decide whether the key is selected
    // again.
    apply: (targetIndex) =>
      assignTriplet(targetIndex, slotToTriplet(slot), { text: 'toast.keyBound', values: { name } }),
  });
  const kind = t(`keyboardDriver.customKey.card.${type === 'url' ? 'urlBadge' : 'appBadge'}`);
  return <IconTile {...face} aria-label={name} data-tip={`${name} · ${kind}`} {...source} />;
}
