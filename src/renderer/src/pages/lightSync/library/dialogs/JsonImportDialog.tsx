import { useState } from 'react';
import { Button, Dialog, TextField } from '@/components/ui';
import { appToast } from '@/locales/appToast';
import { useMaterialStore } from '@/store/materials';
import { nameInJson, readMaterialJson } from '../model/readMaterialJson';
import { texts } from '../texts';
import { CodeField } from './CodeField';
import { ImportKind } from './ImportKind';

const t = texts.jsonDialog;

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
  onClose: () => void;
  onCodeWanted: () => void;
  onImported: (materialId: string) => void;
}

/** Takes an exported keyframe material. Nothing on the page opens it so far. */
export function JsonImportDialog({ onClose, onCodeWanted, onImported }: JsonImportDialogProps) {
  const [json, setJson] = useState('');
  const [name, setName] = useState('');

  const changeJson = (text: string) => {
    setJson(text);
    if (!name) setName(nameInJson(text));
  };
  const handleImportConfirm = () => {
    const read = readMaterialJson(json, name);
    if (!read) return;
    const material = useMaterialStore.getState().importMaterial(JSON.stringify(read));
    if (!material) return appToast.error('toast.importFailed');
    onClose();
    onImported(material.id);
  };
  const actions = (
    <>
      <Button onClick={onClose}>{texts.cancel}</Button>
      <Button look="primary" disabled={!json.trim()} onClick={handleImportConfirm}>{t.act}</Button>
    </>
  );
  return (
    <Dialog
      open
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
