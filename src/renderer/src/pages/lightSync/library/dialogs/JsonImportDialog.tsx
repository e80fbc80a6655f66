/*
 * Imports a drawing from its exported JSON, under a name the user may change. The text and the
 * name start from what was pasted into the other import dialog. On confirming, the text is read
 * together with the name, stored through the material store, and the id of the new material is
 * handed on. Choosing code as the kind leads back to the other dialog.
 */
import { useState } from 'react';
import { Button, Dialog, TextField } from '@/components/ui';
import { appToast } from '@/locales/appToast';
import { useMaterialStore } from '@/store/materials';
import { useUserStore } from '@/store/user';
import { isTold, reasonOf } from '../model/acts';
import { nameInJson, readMaterialJson } from '../model/readMaterialJson';
import { texts } from '../texts';
import { CodeField } from './CodeField';
import { ImportKind } from './ImportKind';

const t = texts.jsonDialog;

/**
 * Shown as the placeholder, so it is seen only while the field is empty.
 */
const example = `${t.example}
${
  JSON.stringify(
    {
      name: '我的素材',
      objects: [{
        id: 'obj_1',
        type: 'rect',
        name: '矩形',
        data: { x: 300, y: 150, width: 200, height: 200, fill: '#00f5d4' },
      }],
      timeline: { duration: 1000, keyframes: {} },
    },
    null,
    2,
  )
}`;

interface JsonImportDialogProps {
  /** What was pasted where the code of presets goes. */
  given: string;
  onClose: () => void;
  onCodeWanted: () => void;
  onImported: (materialId: string) => void;
}

/** Takes an exported keyframe material. */
export function JsonImportDialog({ given, onClose, onCodeWanted, onImported }: JsonImportDialogProps) {
  const [json, setJson] = useState(given);
  // Once there is a name, later changes of the text leave it alone. With an empty name, a text
  // that holds "A" fills in "A"; pasting one with "B" afterwards keeps "A".
  const [name, setName] = useState(nameInJson(given));
  const [isSaving, setSaving] = useState(false);

  const changeJson = (text: string) => {
    setJson(text);
    if (!name) setName(nameInJson(text));
  };
  const handleImportConfirm = async () => {
    const read = readMaterialJson(json, name);
    // What cannot be read ends the attempt here, before the dialog is held, and the text stays for
    // correcting.
    if (!read) return;
    setSaving(true);
    try {
      const { id: userId } = useUserStore.getState().userInfo;
      const material = await useMaterialStore.getState().importMaterial(JSON.stringify(read), userId);
      if (!material) return appToast.error('toast.importFailed');
      // Closing comes first: the callback leads on to the preview, and the dialog should be gone
      // by then.
      onClose();
      onImported(material.id);
    } catch (error) {
      if (!isTold(error)) appToast.error('toast.importFailed', undefined, { description: reasonOf(error) });
    } finally {
      // Runs after the early return above as well, so a refused import does not leave the dialog
      // held.
      setSaving(false);
    }
  };
  const actions = (
    <>
      <Button disabled={isSaving} onClick={onClose}>{texts.cancel}</Button>
      <Button look="primary" busy={isSaving} disabled={!json.trim()} onClick={handleImportConfirm}>{t.act}</Button>
    </>
  );
  return (
    <Dialog
      open
      held={isSaving}
      keeps={json !== ''}
      onOpenChange={onClose}
      title={texts.importDialog.title}
      about={texts.importDialog.about}
      close={texts.close}
      className="import-dialog"
      actions={actions}
    >
      <ImportKind isCode={false} onCode={onCodeWanted} />
      <CodeField label={t.code} placeholder={example} value={json} onValueChange={changeJson} />
      <TextField
        className="mt-4 w-full"
        name={t.name}
        placeholder={t.namePlaceholder}
        value={name}
        onValueChange={setName}
      />
    </Dialog>
  );
}
