import { Ellipsis, FileDown, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ConfirmDialog, IconTile, Menu, MenuItem } from '@/components/ui';
import type { HongMacroItem } from '@/store/macros';
import { useKeyAction } from '../keyAction';
import { exportMacro } from './macroFile';

interface HongButtonProps {
  item: HongMacroItem;
  editIndex: number;
  onEdit: () => void;
  onBind: (targetIndex: number) => void;
  onClearRecording: () => Promise<void>;
}

/** A macro: dropped or clicked it goes onto a key, and without a selected key it is edited. */
export function HongButton({ item, editIndex, onEdit, onBind, onClearRecording }: HongButtonProps) {
  const { t } = useTranslation();
  const [asksToClear, setAsksToClear] = useState(false);
  const recorded = item.option.length > 0;
  const face = { icon: <b>{item.name}</b>, recorded };
  const source = useKeyAction({
    id: `hong-macro-${item.key || editIndex}`, picture: <IconTile {...face} />, apply: onBind, open: onEdit,
  });
  const more = (
    <button type="button" className="more" aria-label={t('keyboardDriver.pressKey.macro.menu.moreActions')}>
      <Ellipsis size={14} />
    </button>
  );
  return (
    <div className="macro-tile">
      <IconTile {...face} {...source} />
      {recorded && (
        <Menu trigger={more} align="end" gap={8}>
          <MenuItem onSelect={() => exportMacro(item)}><FileDown />{t('keyboardDriver.pressKey.macro.menu.export')}</MenuItem>
          <MenuItem destructive onSelect={() => setAsksToClear(true)}>
            <Trash2 />{t('keyboardDriver.pressKey.macro.menu.clearRecording')}
          </MenuItem>
        </Menu>
      )}
      <ConfirmDialog
        danger
        open={asksToClear}
        onOpenChange={setAsksToClear}
        title={t('keyboardDriver.pressKey.macro.menu.deleteDialog.title')}
        about={t('keyboardDriver.pressKey.macro.menu.deleteDialog.description', { name: item.name })}
        cancel={t('keyboardDriver.pressKey.macro.menu.deleteDialog.cancel')}
        act={t('keyboardDriver.pressKey.macro.menu.deleteDialog.confirm')}
        onAct={onClearRecording}
      />
    </div>
  );
}
