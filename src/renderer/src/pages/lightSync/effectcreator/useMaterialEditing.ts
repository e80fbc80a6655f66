import { useEffect, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { useStore } from 'zustand';
import { SessionEnded } from '@/apis/service';
import type { MaterialData } from '@/data/materials';
import { useOpening } from '@/hooks/useOpening';
import { appToast, readFailures } from '@/locales/appToast';
import { tell } from '@/store/edits';
import { useMaterialStore } from '@/store/materials';
import { askToSignIn, useUserStore } from '@/store/user';
import type { EffectCreatorModel } from './editor';
import { texts } from './texts';

/** A material, and whether the service had it so when it was asked for. */
interface Opened {
  material: MaterialData;
  isSaved: boolean;
}

/**
 * What the library wants here comes with the way to this page; it counts once, also for those who come back. Without a
 * material it is a new drawing.
 */
function useHandOver(bring: (opened: Opened | null) => void): void {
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
    const { getMaterial, isSaved } = useMaterialStore.getState();
    const material = getMaterial(materialId);
    if (material) bring({ material, isSaved: isSaved(materialId) });
  });
}

const timeNow = () => new Date().toLocaleTimeString('en-GB', { hourCycle: 'h23' });

/** Which of the user's materials is on the canvas, and how it gets there and back to the service. */
export function useMaterialEditing(editor: EffectCreatorModel) {
  const navigate = useNavigate();
  const editedId = useStore(editor.drawing.store, editor.drawing.materialId);
  const waiting = useOpening<Opened | null>();
  const name = useMaterialStore((state) => (editedId === null ? undefined : state.getMaterial(editedId)))?.name ?? '';
  const userId = useUserStore((state) => state.userInfo.id);
  const isEmpty = () => editor.store.getState().objects.size === 0;

  const clear = () => {
    editor.clearCanvas();
    appToast.info('lightSync.editor.canvasCleared');
  };
  const show = (opened: Opened | null) => (opened ? editor.loadMaterial(opened.material, opened.isSaved) : clear());
  useHandOver((opened) => {
    waiting.close();
    // A drawing that was never saved is the new one.
    if (!opened && editor.drawing.materialId() === null) return;
    if (editor.isUnsaved()) waiting.show(opened);
    else show(opened);
  });

  const handleUpdate = async () => {
    if (isEmpty()) return appToast.warning('lightSync.editor.addShapeFirst');
    if (editedId === null) return;
    if (!userId) return askToSignIn(navigate);
    await tell(editor.updateMaterial(editedId), {
      log: '更新素材失败:',
      failure: 'lightSync.editor.materialUpdateFailed',
      success: { text: 'lightSync.editor.materialUpdated' },
    });
  };

  /** Whether it was saved. From then on the canvas belongs to the new material, unless it shows something else by now. */
  const saveAsNew = async (name: string): Promise<boolean> => {
    if (!userId) {
      askToSignIn(navigate);
      return false;
    }
    const endOlderFailures = readFailures();
    try {
      const material = await editor.saveAsMaterial(name, userId);
      if (!material) return false;
      endOlderFailures();
      appToast.success('lightSync.editor.materialSaved');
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
    /** The question whether something else may take the place of what is on the canvas. */
    question: {
      ...(waiting.about ? texts.loadDialog : texts.newDialog),
      open: waiting.open,
      onOpenChange: waiting.close,
      onAct: () => show(waiting.about!),
    },
    clear,
  };
}

export type MaterialEditing = ReturnType<typeof useMaterialEditing>;
