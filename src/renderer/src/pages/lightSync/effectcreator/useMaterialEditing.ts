import { useEffect, useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { SessionEnded } from '@/apis/service';
import type { MaterialData } from '@/data/materials';
import { turns } from '@/lib/newest';
import { appToast, readFailures } from '@/locales/appToast';
import { tell } from '@/store/edits';
import { useMaterialStore } from '@/store/materials';
import { askToSignIn, useUserStore } from '@/store/user';
import type { EffectCreatorModel } from './editor';
import { texts } from './texts';

/** What the library wants here comes with the way to this page; it counts once, also for those who come back. */
function useHandOver(open: (material: MaterialData) => void, create: () => void): void {
  const { state, key, pathname } = useLocation();
  const navigate = useNavigate();
  const taken = useRef('');
  useEffect(() => {
    const { action, materialId } = (state ?? {}) as { action?: unknown; materialId?: unknown };
    const isEdit = action === 'edit' && typeof materialId === 'string';
    if (!(isEdit || action === 'create') || taken.current === key) return;
    taken.current = key;
    void navigate(pathname, { replace: true, state: null });
    const material = isEdit ? useMaterialStore.getState().getMaterial(materialId) : undefined;
    if (material) open(material);
    else if (!isEdit) create();
  });
}

const timeNow = () => new Date().toLocaleTimeString('en-GB', { hourCycle: 'h23' });

/** Which of the user's materials is on the canvas, and how it gets there and back to the service. */
export function useMaterialEditing(editor: EffectCreatorModel) {
  const navigate = useNavigate();
  const [editedId, setEditedId] = useState<string | null>(null);
  /** Each begins when something else comes onto the canvas. */
  const [canvases] = useState(turns);
  const [waiting, setWaiting] = useState<MaterialData | null>(null);
  const name = useMaterialStore((state) => (editedId !== null && state.getMaterial(editedId)?.name) || '');
  const userId = useUserStore((state) => state.userInfo.id);
  const isEmpty = () => editor.store.getState().objects.size === 0;

  const load = (material: MaterialData) => {
    canvases();
    editor.loadMaterial(material);
    setEditedId(material.id);
  };
  const clear = () => {
    canvases();
    editor.clearCanvas();
    setEditedId(null);
    appToast.info('lightSync.editor.canvasCleared');
  };
  useHandOver(
    (material) => (isEmpty() ? load(material) : setWaiting(material)),
    // A drawing that was never saved is the new one.
    () => {
      setWaiting(null);
      if (editedId !== null) clear();
    },
  );

  const handleUpdate = async () => {
    if (isEmpty()) return appToast.warning('lightSync.editor.addShapeFirst');
    if (editedId === null) return;
    if (!userId) return askToSignIn(navigate);
    const { findMaterial, updateMaterial } = useMaterialStore.getState();
    const { objects, timeline } = editor.serialize();
    const update = async () => {
      await findMaterial(editedId);
      await updateMaterial(editedId, { objects: [...objects], timeline });
    };
    await tell(update(), {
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
    const isSameCanvas = canvases();
    const endOlderFailures = readFailures();
    try {
      const material = await editor.saveAsMaterial(name, userId);
      if (!material) return false;
      if (isSameCanvas()) setEditedId(material.id);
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
    waiting,
    /** What waits takes the place of what is on the canvas, or is forgotten. */
    answer: (isWanted: boolean) => {
      if (isWanted && waiting) load(waiting);
      setWaiting(null);
    },
    clear,
  };
}

export type MaterialEditing = ReturnType<typeof useMaterialEditing>;
