import { useEffect, useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import type { MaterialData } from '@/data/materials';
import { appToast } from '@/locales/appToast';
import { useMaterialStore } from '@/store/materials';
import { useUserStore } from '@/store/user';
import type { EffectCreatorModel } from './editor';
import { texts } from './texts';

const idIn = (state: unknown): string | null => {
  const { materialId, action } = (state ?? {}) as { materialId?: unknown; action?: unknown };
  return action === 'edit' && typeof materialId === 'string' ? materialId : null;
};

/** The library hands over a material with the way to this page; it counts once, also for those who come back. */
function useHandOver(open: (material: MaterialData) => void): void {
  const { state, key, pathname } = useLocation();
  const navigate = useNavigate();
  const taken = useRef('');
  useEffect(() => {
    const id = idIn(state);
    if (id === null || taken.current === key) return;
    taken.current = key;
    void navigate(pathname, { replace: true, state: null });
    const material = useMaterialStore.getState().getMaterial(id);
    if (material) open(material);
  });
}

const timeNow = () => new Date().toLocaleTimeString('en-GB', { hourCycle: 'h23' });

/** Which of the user's materials is on the canvas, and how it gets there and back to the service. */
export function useMaterialEditing(editor: EffectCreatorModel) {
  /** The record as it was opened: the store holds only the part of the library that was last looked at. */
  const [edited, setEdited] = useState<MaterialData | null>(null);
  const [waiting, setWaiting] = useState<MaterialData | null>(null);
  const currentName = useMaterialStore((state) => edited && state.materials.find(({ id }) => id === edited.id)?.name);
  const userId = useUserStore((state) => state.userInfo.id);
  const isEmpty = () => editor.store.getState().objects.size === 0;

  const load = (material: MaterialData) => {
    editor.loadMaterial(material);
    setEdited(material);
  };
  useHandOver((material) => (isEmpty() ? load(material) : setWaiting(material)));

  const handleUpdate = async () => {
    if (isEmpty()) return appToast.warning('lightSync.editor.addShapeFirst');
    if (!edited) return;
    if (!userId) return appToast.error('toast.pleaseLogin');
    const { getMaterial, addMaterial, updateMaterial } = useMaterialStore.getState();
    const { objects, timeline } = editor.serialize();
    try {
      // A material that the store lacks would count as updated.
      if (!getMaterial(edited.id)) {
        if (edited.userId !== userId) throw new Error('The material belongs to somebody else');
        addMaterial(edited);
      }
      await updateMaterial(edited.id, { objects: [...objects], timeline });
      appToast.success('lightSync.editor.materialUpdated');
    } catch (error) {
      console.error('更新素材失败:', error);
      appToast.error('lightSync.editor.materialUpdateFailed');
    }
  };

  /** Whether it was saved; the canvas then shows the new material. */
  const saveAsNew = async (name: string): Promise<boolean> => {
    if (!userId) {
      appToast.error('toast.pleaseLogin');
      return false;
    }
    try {
      const material = await editor.saveAsMaterial(name, userId);
      if (!material) return false;
      setEdited(material);
      appToast.success('lightSync.editor.materialSaved');
      return true;
    } catch (error) {
      const description = error instanceof Error && error.message ? error.message : undefined;
      appToast.error('lightSync.editor.materialSaveFailed', undefined, { description });
      return false;
    }
  };

  const name = (edited && (currentName ?? edited.name)) || '';
  return {
    isEditing: edited !== null,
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
    clear: () => {
      editor.clearCanvas();
      setEdited(null);
      appToast.info('lightSync.editor.canvasCleared');
    },
  };
}

export type MaterialEditing = ReturnType<typeof useMaterialEditing>;
