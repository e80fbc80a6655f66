import { useState } from 'react';
import { Button, Dialog, TextField } from '@/components/ui';
import { texts } from './texts';

interface SaveDialogProps {
  /** A copy of something that is saved already. */
  isCopy: boolean;
  proposedName: string;
  /** Whether it was saved; otherwise the dialog stays, with the name. */
  onSave: (name: string) => Promise<boolean>;
  /** Also while it is saved: that goes on, and is told at its end. */
  onClose: () => void;
}

export function SaveDialog({ isCopy, proposedName, onSave, onClose }: SaveDialogProps) {
  const { titleAsNew, about, placeholder, save } = texts.saveDialog;
  const [materialName, setMaterialName] = useState(proposedName);
  const [isSaving, setIsSaving] = useState(false);
  const name = materialName.trim();

  const confirmSaveAsNew = async () => {
    if (!name || isSaving) return;
    setIsSaving(true);
    const isSaved = await onSave(name);
    setIsSaving(false);
    if (isSaved) onClose();
  };
  const actions = (
    <>
      <Button onClick={onClose}>{texts.cancel}</Button>
      <Button look="primary" busy={isSaving} disabled={!name} onClick={confirmSaveAsNew}>{save}</Button>
    </>
  );
  return (
    <Dialog
      open
      held={isSaving}
      onOpenChange={onClose}
      title={isCopy ? titleAsNew : texts.saveMaterial}
      about={about}
      actions={actions}
    >
      <TextField
        className="w-full"
        name={placeholder}
        placeholder={placeholder}
        value={materialName}
        onValueChange={setMaterialName}
        onKeyDown={({ key, nativeEvent }) => key === 'Enter' && !nativeEvent.isComposing && void confirmSaveAsNew()}
      />
    </Dialog>
  );
}
