/*
 * Changes the name and the picture of a material. Saving goes through the service step by step,
 * first the name and then a new picture, and whoever opened the dialog is told afterwards in any
 * case, so that the list can be fetched anew. A failure keeps the dialog open with its text.
 */
import { useState } from 'react';
import { Button, Dialog, TextField } from '@/components/ui';
import { appToast } from '@/locales/appToast';
import { useMaterialStore } from '@/store/materials';
import { useUserStore } from '@/store/user';
import { ImportPresetBackgroundField } from '../images/ImportPresetBackgroundField';
import { useBackground } from '../images/useBackground';
import { isTold } from '../model/acts';
import { texts } from '../texts';

const t = texts.renameDialog;

interface RenameDialogProps {
  materialId: string;
  /** As the dialog found it. */
  name: string;
  /** The address of its picture. */
  backGround: string;
  onClose: () => void;
  onChanged: () => void;
}

/** Name and picture of a keyframe material. */
export function RenameDialog({ materialId, name: oldName, backGround, onClose, onChanged }: RenameDialogProps) {
  const [text, setText] = useState(oldName);
  const [isSaving, setSaving] = useState(false);
  const background = useBackground(backGround);
  // Blanks around the name are not saved, and a name of blanks alone counts as empty, which
  // disables the button.
  const name = text.trim();

  const handleAttribute = async () => {
    // The Enter key comes here without passing the button, so an empty name and a second start
    // during saving must be stopped here too.
    if (!name || isSaving) return;
    if (!useUserStore.getState().isLogin) return appToast.error('toast.pleaseLogin');
    const { findMaterial, attributeMaterial } = useMaterialStore.getState();
    setSaving(true);
    try {
      // The steps wait for one another, and the first that fails skips the rest. If only the
      // picture fails, the new name is already saved, which is why onChanged is also called after
      // an error.
      await findMaterial(materialId);
      // An empty string stands for a picture that was cleared; otherwise undefined is passed and
      // no picture is named.
      await attributeMaterial(materialId, name, background.isCleared ? '' : undefined);
      await background.handleSetMaterialBackground(materialId);
      appToast.success('toast.propertyUpdateSuccess');
      onClose();
    } catch (error) {
      console.error('更新素材属性失败:', error);
      if (!isTold(error)) appToast.error('toast.propertyUpdateFailed');
      // It can be tried again with what was typed.
      setSaving(false);
    }
    // The card shows what the service has.
    onChanged();
  };
  const actions = (
    <>
      <Button onClick={onClose}>{texts.cancel}</Button>
      <Button look="primary" busy={isSaving} disabled={!name} onClick={() => void handleAttribute()}>{t.act}</Button>
    </>
  );
  return (
    <Dialog
      open
      held={isSaving}
      keeps={text !== oldName || background.isChanged}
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
        onValueChange={setText}
        onKeyDown={({ key, nativeEvent }) => key === 'Enter' && !nativeEvent.isComposing && void handleAttribute()}
      />
      <ImportPresetBackgroundField {...background} />
    </Dialog>
  );
}
