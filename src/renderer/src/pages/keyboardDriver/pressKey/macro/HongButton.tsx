import { FileDown, Pencil, Trash2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { IconTile, MenuItem } from '@/components/ui';
import type { HongMacroItem } from '@shared/keyboard';
import { useKeyAction } from '../keyAction';
import { MoreMenu } from '../MoreMenu';
import { exportMacro } from './macroFile';

interface HongButtonProps {
  item: HongMacroItem;
  editIndex: number;
  onEdit: () => void;
  onBind: (targetIndex: number) => void;
  onClearRecording: () => void;
}

/** A macro: dropped or clicked it goes onto a key, and without a selected key it is edited. */
export function HongButton({ item, editIndex, onEdit, onBind, onClearRecording }: HongButtonProps) {
  const { t } = useTranslation();
  const recorded = item.option.length > 0;
  const face = { icon: <b>{item.name}</b>, recorded };
  const source = useKeyAction({
    id: `hong-macro-${item.key || editIndex}`,
    picture: <IconTile {...face} />,
    // Where nothing is recorded yet, that comes first; the key stays selected for the next click.
    apply: recorded ? onBind : onEdit,
    open: onEdit,
  });
  /** The menu stays, as after anything that changes nothing here. */
  const save = (event: Event) => {
    event.preventDefault();
    exportMacro(item);
  };
  return (
    <div className="menu-tile macro-tile">
      <IconTile {...face} {...source} />
      {recorded && (
        <MoreMenu name={t('keyboardDriver.pressKey.macro.menu.moreActions')}>
          <MenuItem onSelect={onEdit}>
            <Pencil />
            {t('keyboardDriver.pressKey.macro.drawer.editTitle')}
          </MenuItem>
          <MenuItem onSelect={save}>
            <FileDown />
            {t('keyboardDriver.pressKey.macro.menu.export')}
          </MenuItem>
          <MenuItem destructive onSelect={onClearRecording}>
            <Trash2 />
            {t('keyboardDriver.pressKey.macro.menu.clearRecording')}
          </MenuItem>
        </MoreMenu>
      )}
    </div>
  );
}
