import { useEffect, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { useStore } from 'zustand';
import { SessionEnded } from '@/apis/service';
import { useOpening } from '@/hooks/useOpening';
import { appToast, readFailures } from '@/locales/appToast';
import { tell } from '@/store/edits';
import { useMaterialStore } from '@/store/materials';
import { askToSignIn, useUserStore } from '@/store/user';
import type { EffectCreatorModel } from './editor';
import { texts } from './texts';

interface Question {
  title: string;
  about: string;
  danger?: boolean;
  onAct: () => void;
}

/**
 * What the library wants here comes with the way to this page; it counts once, also for those who come back. Without a
 * material it is a new drawing.
 */
function useHandOver(bring: (materialId: string | null) => void): void {
  const { state, key, pathname } = useLocation();
  const navigate = useNavigate();
  const taken = useRef('');
  useEffect(() => {
    const { action, materialId } = (state ?? {}) as { action?: unknown; materialId?: unknown };
    const isEdit = action === 'edit' && typeof materialId === 'string';
    if (!(isEdit || action === 'create') || taken.current === key) return;
    taken.current = key;
    void navigate(pathname, { replace: true, state: null });
    if (!isEdit) return bring(null);
    if (useMaterialStore.getState().getMaterial(materialId)) bring(materialId);
  });
}

const timeNow = () => new Date().toLocaleTimeString('en-GB', { hourCycle: 'h23' });

/** Which of the user's materials is on the canvas, and how it gets there and back to the service. */
export function useMaterialEditing(editor: EffectCreatorModel) {
  const navigate = useNavigate();
  const editedId = useStore(editor.drawing.store, editor.drawing.materialId);
  const question = useOpening<Question>();
  const material = useMaterialStore((state) => (editedId === null ? undefined : state.getMaterial(editedId)));
  const name = material?.name ?? '';
  const userId = useUserStore((state) => state.userInfo.id);
  const isEmpty = () => editor.store.getState().objects.size === 0;

  const clear = () => {
    editor.clearCanvas();
    appToast.info('lightSync.editor.canvasCleared');
  };
  const load = (id: string) => {
    const { findMaterial, getMaterial, isSaved } = useMaterialStore.getState();
    const stored = getMaterial(id);
    if (stored) editor.loadMaterial(stored, isSaved(id));
    // It may be older than what the service has. That takes its place below.
    if (isSaved(id)) findMaterial(id).catch(() => undefined);
  };
  useHandOver((id) => {
    question.close();
    // Not where the last drawing was left.
    document.querySelector<HTMLElement>('.effect-creator h1')?.focus();
    // A drawing that was never saved is the new one.
    if (id === null && editor.drawing.materialId() === null) return;
    const onAct = () => (id === null ? clear() : load(id));
    if (editor.isUnsaved()) question.show({ ...(id === null ? texts.newDialog : texts.loadDialog), onAct });
    else onAct();
  });
  useEffect(() => {
    // Changed on another computer, or opened before the service had answered.
    const { drawing } = editor;
    const isNews = material && useMaterialStore.getState().isSaved(material.id) && drawing.isOvertaken(material);
    if (isNews && drawing.isSaved()) editor.loadMaterial(material);
  }, [editor, material]);

  const handleUpdate = async () => {
    if (isEmpty()) return appToast.warning('lightSync.editor.addShapeFirst');
    if (editedId === null) return;
    if (!userId) return askToSignIn(navigate);
    const description = editor.timeline.noteOfMove();
    const update = editor.updateMaterial(editedId);
    if (!await tell(update, { log: '更新素材失败:', failure: 'lightSync.editor.materialUpdateFailed' })) return;
    if (await update)
      return appToast.success('lightSync.editor.materialUpdated', undefined, { description });
    // The question would be about something else by now.
    if (editor.drawing.materialId() !== editedId) return appToast.error('lightSync.editor.materialUpdateFailed');
    const onAct = () => {
      editor.drawing.overtake();
      void handleUpdate();
    };
    if (editor.isUnsaved()) question.show({ ...texts.updateDialog, danger: true, onAct });
  };

  /** Whether it was saved. From then on the canvas belongs to the new material, unless it shows something else by now. */
  const saveAsNew = async (name: string): Promise<boolean> => {
    if (!userId) {
      askToSignIn(navigate);
      return false;
    }
    const endOlderFailures = readFailures();
    const description = editor.timeline.noteOfMove();
    try {
      const material = await editor.saveAsMaterial(name, userId);
      if (!material) return false;
      endOlderFailures();
      appToast.success('lightSync.editor.materialSaved', undefined, { description });
      return true;
    } catch (error) {
      if (error instanceof SessionEnded) return false;
      const description = error instanceof Error && error.message ? error.message : undefined;
      appToast.error('lightSync.editor.materialSaveFailed', undefined, { description });
      return false;
    }
  };

  return {
    isEditing: editedId !== null,
    title: name || texts.newMaterial,
    proposedName: () => (name ? `${name} ${texts.saveDialog.copy}` : `${texts.saveDialog.material} ${timeNow()}`),
    saveAsNew,
    handleUpdate,
    /** Whether something may take the place of what is on the canvas, or that of what was saved elsewhere. */
    question: {
      ...(question.about ?? { ...texts.newDialog, onAct: clear }),
      open: question.open,
      onOpenChange: question.close,
    },
    clear,
  };
}

export type MaterialEditing = ReturnType<typeof useMaterialEditing>;
