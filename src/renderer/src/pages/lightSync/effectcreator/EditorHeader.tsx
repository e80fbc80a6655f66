import { Redo2, Undo2 } from 'lucide-react';
import { useState } from 'react';
import { useStore } from 'zustand';
import { Button, ConfirmDialog, IconButton } from '@/components/ui';
import { appToast } from '@/locales/appToast';
import type { EffectCreatorModel } from './editor';
import { SaveDialog } from './SaveDialog';
import { texts } from './texts';
import type { MaterialEditing } from './useMaterialEditing';

interface EditorHeaderProps {
  editor: EffectCreatorModel;
  editing: MaterialEditing;
}

/** The name of what is on the canvas, and what is done with it as a whole. */
export function EditorHeader({ editor, editing }: EditorHeaderProps) {
  const canUndo = useStore(editor.store, (state) => state.canUndo);
  const canRedo = useStore(editor.store, (state) => state.canRedo);
  const isEmpty = useStore(editor.store, (state) => state.objects.size === 0);
  const [proposedName, setProposedName] = useState<string | null>(null);
  const [isUpdating, setIsUpdating] = useState(false);
  const { isEditing } = editing;

  const handleSaveAsNew =
    () => (isEmpty ? appToast.warning('lightSync.editor.addShapeFirst') : setProposedName(editing.proposedName()));
  const update = async () => {
    setIsUpdating(true);
    await editing.handleUpdate();
    setIsUpdating(false);
  };
  return (
    <header>
      <h1>{editing.title}</h1>
      <IconButton look="ghost" name={texts.undo} disabled={!canUndo} onClick={editor.undo}>
        <Undo2 />
      </IconButton>
      <IconButton look="ghost" name={texts.redo} disabled={!canRedo} onClick={editor.redo}>
        <Redo2 />
      </IconButton>
      <i />
      <Button look="ghost" disabled={isEmpty} onClick={editing.clear}>{texts.clear}</Button>
      <Button look={isEditing ? 'card' : 'primary'} disabled={isEmpty} onClick={handleSaveAsNew}>
        {isEditing ? texts.saveAs : texts.saveMaterial}
      </Button>
      {isEditing && (
        <Button look="primary" busy={isUpdating} disabled={isEmpty} onClick={update}>{texts.update}</Button>
      )}
      {proposedName !== null && (
        <SaveDialog
          isCopy={isEditing}
          proposedName={proposedName}
          onSave={editing.saveAsNew}
          onClose={() => setProposedName(null)}
        />
      )}
      <ConfirmDialog
        open={editing.waiting !== null}
        onOpenChange={() => editing.answer(false)}
        title={texts.loadDialog.title}
        about={texts.loadDialog.about}
        cancel={texts.cancel}
        act={texts.loadDialog.proceed}
        onAct={() => editing.answer(true)}
      />
    </header>
  );
}
