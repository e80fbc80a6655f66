import type { NavigateFunction } from 'react-router';
import { ServiceError, SessionEnded } from '@/apis/service';
import { isPreset, type LibraryItem } from '@/components/materials';
import { NetWorkMaterialStatus, PREVIEW_PATH, type PreviewRouteState } from '@/data/materials';
import { translate } from '@/locales';
import { appToast } from '@/locales/appToast';
import { useMaterialStore } from '@/store/materials';
import { type UserPreset, useUserImperativePresetsStore } from '@/store/presets';
import { askToSignIn, useUserStore } from '@/store/user';
import { texts } from '../texts';
import { refetch } from './fetching';
import { type Library, type LibraryDialog, toggleMaterialSelection } from './library';
import { saveTextAsFile } from './saveTextAsFile';

const EDITOR_PATH = '/light-sync/editor';

const presets = () => useUserImperativePresetsStore.getState();
const materials = () => useMaterialStore.getState();

/** What somebody who was signed out meanwhile has read already. */
export const isTold = (error: unknown) => error instanceof SessionEnded;

/** What a toast says under its message. Only a service that is away gives no reason. */
export const reasonOf = (error: unknown) => (error instanceof Error && error.message) || texts.serviceAway;

/** All that a user can do with the items of the library. Each act takes the item, so that cards need none of their own. */
export function createActs(library: Library, navigate: NavigateFunction) {
  const open = (dialog: LibraryDialog) => library.setState({ dialog });
  const submitting = new Set<string>();

  /** False after a word about it when nobody is signed in. */
  const isSignedIn = (): boolean => {
    if (useUserStore.getState().isLogin) return true;
    askToSignIn(navigate);
    return false;
  };

  /** Nobody is taken away from another page. */
  const navigateToPreview = (state: PreviewRouteState) => {
    if (!library.getState().isShown) return;
    library.setState({ isOpeningPreview: true });
    // The second frame begins when the first, with the cover, has been drawn.
    requestAnimationFrame(() => requestAnimationFrame(() => void navigate(PREVIEW_PATH, { state })));
  };

  const handleUploadUserPreset = async (preset: UserPreset) => {
    if (submitting.has(preset.id)) return;
    submitting.add(preset.id);
    try {
      if (await presets().uploadUserPreset(preset, useUserStore.getState().userInfo)) {
        const action = {
          label: translate('common.myUploads'),
          onClick: () => void navigate('/uploads', { state: { status: NetWorkMaterialStatus.Pending.value } }),
        };
        appToast.success('toast.presetUploaded', { name: preset.name }, { action });
      } else appToast.error('toast.uploadFailed');
      void refetch(library);
    } catch (error) {
      if (isTold(error)) return;
      if (error instanceof Error && error.message) appToast.raw('error', error.message);
      else appToast.error('toast.uploadFailed');
    } finally {
      submitting.delete(preset.id);
    }
  };

  /** A copy that the service did not keep is none. */
  const tellCopy = (copy: { id: string; name: string } | null, text: 'toast.presetCopied' | 'toast.materialCopied') => {
    void refetch(library);
    if (copy?.id) appToast.success(text, { name: copy.name });
    else appToast.error('toast.copyFailed');
  };

  /** Copies an item once at a time, however often somebody presses until the copy is there. */
  const copying = (copy: (item: LibraryItem) => Promise<void>) => async (item: LibraryItem) => {
    const { copying: others } = library.getState();
    if (others.has(item.id)) return;
    library.setState({ copying: new Set(others).add(item.id) });
    await copy(item).finally(() =>
      library.setState((now) => ({ copying: new Set([...now.copying].filter((id) => id !== item.id)) }))
    );
  };

  const handleCopyMaterial = async (material: LibraryItem) => {
    const copy = await materials().duplicateMaterial(material.id).catch((error) => {
      console.error('复制素材失败:', error);
      // Whatever the service answered was shown already.
      return error instanceof ServiceError ? null : undefined;
    });
    if (copy !== undefined) tellCopy(copy, 'toast.materialCopied');
  };

  const openDeleteDialog = (item: LibraryItem) => open({ kind: 'delete', ids: [item.id], item });

  const common = { onSelect: (item: LibraryItem) => toggleMaterialSelection(library, item) };
  const preset = {
    ...common,
    onClick: ({ id }: LibraryItem) => navigateToPreview({ presetId: id, source: 'preset', scope: 'user' }),
    onEdit: ({ id }: LibraryItem) => {
      const record = presets().getStoredRecord(id);
      if (!record) return appToast.error('toast.presetCodeNotFound');
      open({ kind: 'edit', presetId: id, code: record.code, backGround: record.backGround?.trim() || '' });
    },
    onCopy: copying(async ({ id }) => tellCopy(await presets().duplicateUserPreset(id), 'toast.presetCopied')),
    onDelete: openDeleteDialog,
  };
  const systemMaterial = {
    ...common,
    onClick: ({ id }: LibraryItem) => navigateToPreview({ materialId: id, source: 'material', scope: 'user' }),
  };
  const material = {
    ...systemMaterial,
    onEdit: ({ id }: LibraryItem) => void navigate(EDITOR_PATH, { state: { materialId: id, action: 'edit' } }),
    onCopy: copying(handleCopyMaterial),
    onAttribute: (item: LibraryItem) =>
      open({ kind: 'rename', materialId: item.id, name: item.name ?? '', backGround: item.backGround?.trim() || '' }),
    onExport: ({ id, name }: LibraryItem) => {
      const text = materials().exportMaterial(id);
      if (text) saveTextAsFile(text, `${(name || texts.card.unnamed).replace(/\s+/g, '_')}.json`, 'application/json');
    },
    onDelete: openDeleteDialog,
  };
  return {
    isSignedIn,
    navigateToPreview,
    createMaterial: () => void (isSignedIn() && navigate(EDITOR_PATH, { state: { action: 'create' } })),
    importMaterial: () => void (isSignedIn() && open({ kind: 'import' })),
    writeFeedback: () => void (isSignedIn() && open({ kind: 'feedback' })),
    deleteSelected: () => {
      const ids = [...library.getState().selection];
      if (ids.length) open({ kind: 'delete', ids });
    },
    /** What can be done with each kind of item. */
    cards: {
      preset,
      sharablePreset: {
        ...preset,
        onUpload: (item: LibraryItem) => void (isPreset(item) && handleUploadUserPreset(item)),
      },
      material,
      systemMaterial,
      networkPreset: {
        onClick: ({ id }: LibraryItem) => navigateToPreview({ presetId: id, source: 'preset', scope: 'network' }),
      },
    },
  };
}

export type LibraryActs = ReturnType<typeof createActs>;
