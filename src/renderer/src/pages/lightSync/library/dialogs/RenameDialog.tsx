import { useState } from 'react';
import type { Material } from '@/apis/service';
import { Button, Dialog, TextField } from '@/components/ui';
import { appToast } from '@/locales/appToast';
import { useMaterialStore } from '@/store/materials';
import { ImportPresetBackgroundField } from '../images/ImportPresetBackgroundField';
import { useBackground } from '../images/useBackground';
import { isTold } from '../model/acts';
import { texts } from '../texts';

const t = texts.renameDialog;

interface RenameDialogProps {
  material: Material;
  onClose: () => void;
  onChanged: () => void;
}

/** Name and picture of a keyframe material. */
export function RenameDialog({ material, onClose, onChanged }: RenameDialogProps) {
  const [text, setText] = useState(material.name ?? '');
  const [isSaving, setSaving] = useState(false);
  const background = useBackground('');
  const name = text.trim();

  const handleAttribute = async () => {
    if (!name || isSaving) return;
    setSaving(true);
    try {
      await useMaterialStore.getState().attributeMaterial(material.id, name);
      await background.handleSetMaterialBackground(material.id);
      onChanged();
      appToast.success('toast.propertyUpdateSuccess');
    } catch (error) {
      console.error('更新素材属性失败:', error);
      if (!isTold(error)) appToast.error('toast.propertyUpdateFailed');
    }
    onClose();
  };
  const actions = (
    <>
      <Button disabled={isSaving} onClick={onClose}>{texts.cancel}</Button>
      <Button look="primary" busy={isSaving} disabled={!name} onClick={() => void handleAttribute()}>{t.act}</Button>
    </>
  );
  return (
    <Dialog
      open
      held={isSaving}
      keeps={text !== (material.name ?? '') || background.hasLocalFile}
      onOpenChange={onClose}
      title={t.title}
      about={t.about}
      close={texts.close}
      actions={actions}
    >
      <TextField
        className="w-full"
        name={t.placeholder}
        placeholder={t.placeholder}
        value={text}
        autoFocus
        onValueChange={setText}
        onFocus={({ target }) => target.select()}
        onKeyDown={({ key, nativeEvent }) => key === 'Enter' && !nativeEvent.isComposing && void handleAttribute()}
      />
      <ImportPresetBackgroundField {...background} />
    </Dialog>
  );
}
