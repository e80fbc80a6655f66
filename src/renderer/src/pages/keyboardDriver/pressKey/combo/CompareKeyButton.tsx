/*
 * Shows a stored combination as a tile that can be dragged, clicked or deleted from its menu. The
 * same face serves as the tile and as the picture for dragging. `useKeyAction` turns the item into
 * the handlers spread on the tile, while deleting goes straight to the caller.
 */
import { Trash2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { comboLegend, KeyName, useLegends } from '@/components/keyboard';
import { IconTile, MenuItem } from '@/components/ui';
import { type ComboKeyItem, comboTriplet, sortedModifiersSignature } from '@/store/comboKeys';
import { assignTriplet } from '@/store/keymap';
import { useKeyAction } from '../keyAction';
import { MoreMenu } from '../MoreMenu';

/** A legend with more letters is written smaller. */
const LONG = 6;

interface CompareKeyButtonProps {
  item: ComboKeyItem;
  onEdit: () => void;
  onDelete: () => void;
}

/** A combination: dropped or clicked it goes onto a key, and without a selected key it is edited. */
export function CompareKeyButton({ item, onEdit, onDelete }: CompareKeyButtonProps) {
  const { t } = useTranslation();
  const legends = useLegends();
  const { currentKey, keydownCode } = item;
  // Given to `comboLegend` twice: alone for the caption, and with the main key's legend for the
  // full name in the tip and the accessible label.
  const isHeld = ({ code }: { code: string }) => currentKey.includes(code);
  // A legend of six characters keeps the normal size; one of seven gets `text-2xs`.
  const face = {
    icon: (
      <b className={legends.mainLegend(keydownCode).length > LONG ? 'text-2xs' : undefined}>
        <KeyName code={keydownCode} />
      </b>
    ),
    caption: comboLegend(isHeld),
  };
  const whole = comboLegend(isHeld, legends.keyLegend(keydownCode));
  // The id holds the modifiers as well as the main key, since several combinations may share a
  // main key.
  const source = useKeyAction({
    id: `compare-key-${keydownCode}-${sortedModifiersSignature(item)}`,
    picture: <IconTile {...face} />,
    apply: (targetIndex) => assignTriplet(targetIndex, comboTriplet(item), { text: 'toast.keyUpdated' }),
    open: onEdit,
  });
  return (
    <div className="menu-tile">
      <IconTile {...face} aria-label={whole} data-tip={whole} {...source} />
      <MoreMenu name={t('keyboardDriver.pressKey.combo.moreActions')}>
        <MenuItem destructive onSelect={onDelete}>
          <Trash2 />
          {t('keyboardDriver.pressKey.combo.delete')}
        </MenuItem>
      </MoreMenu>
    </div>
  );
}
