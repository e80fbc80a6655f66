/*
 * Renders the title bar of the editor with undo, redo, clear, update and save. Whether a button
 * can be used comes from the editor's store, while the work itself is passed on to the editor and
 * to the material editing. Its own state covers two things that take time: the open save dialog
 * and the version being sent.
 */
import { Redo2, Undo2 } from 'lucide-react';
import { useState } from 'react';
import { useStore } from 'zustand';
import { Button, ConfirmDialog, IconButton, Spinner } from '@/components/ui';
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
  // An object and not a bare string, so that each opening can be told apart even if the proposed
  // name is the same.
  const [naming, setNaming] = useState<{ proposedName: string } | null>(null);
  /** The version that is on its way to the service. */
  const [sent, setSent] = useState<number | null>(null);
  const { isEditing } = editing;

  const handleSaveAsNew = () => (isEmpty
    ? appToast.warning('lightSync.editor.addShapeFirst')
    : setNaming({ proposedName: editing.proposedName() }));
  const update = async () => {
    const { version } = editor.drawing.name;
    // A second click on an unchanged drawing sends nothing, but a newer version may go out while
    // the older one is still on its way.
    if (version === sent) return;
    setSent(version);
    await editing.handleUpdate();
    // Only the latest update ends the spinner: if 4 finishes after 5 was sent, 5 stays marked.
    setSent((last) => (last === version ? null : last));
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
      {isEditing && (
        <Button look="primary" aria-busy={sent !== null} disabled={isEmpty} onClick={update}>
          {sent !== null && <Spinner size={14} />}
          {texts.update}
        </Button>
      )}
      <Button look={isEditing ? 'card' : 'primary'} disabled={isEmpty} onClick={handleSaveAsNew}>
        {isEditing ? texts.saveAs : texts.saveMaterial}
      </Button>
      {naming && (
        <SaveDialog
          isCopy={isEditing}
          {...naming}
          onSave={editing.saveAsNew}
          onClose={() => setNaming((now) => (now === naming ? null : now))}
        />
      )}
      <ConfirmDialog {...editing.question} cancel={texts.cancel} act={texts.proceed} />
    </header>
  );
}
