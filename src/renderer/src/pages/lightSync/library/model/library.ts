import { createStore } from 'zustand';
import type { PageParams } from '@/apis/service';
import { type LibraryItem, type MaterialTypeFilter } from '@/components/materials';
import { NetworkMaterialSortType } from '@/data/materials';
import { isSystemBuiltinPreset } from '@/pages/lightSync/data/imperativePresets';
import { appToast } from '@/locales/appToast';
import { useMaterialStore } from '@/store/materials';
import { useUserImperativePresetsStore } from '@/store/presets';

/** What stands open over the page. */
export type LibraryDialog =
  | { kind: 'import' }
  | { kind: 'importJson'; json: string }
  | { kind: 'edit'; presetId: string; code: string; backGround: string }
  | { kind: 'rename'; materialId: string; name: string; backGround: string }
  | { kind: 'delete'; ids: readonly string[]; item?: LibraryItem }
  | { kind: 'feedback' };

export interface LibraryState {
  sourceTab: 'my' | 'network';
  typeFilter: MaterialTypeFilter;
  filterSource: 'all' | 'network';
  networkSourceFilter: 'all' | 'official' | 'user';
  networkSortType: NetworkMaterialSortType;
  myPaging: PageParams;
  networkPaging: PageParams;
  /** What the service counted at the last fetch. */
  myTotal: number;
  networkTotal: number;
  /** The newest question about each list, until it is answered. */
  myQuestion: symbol | null;
  networkQuestion: symbol | null;
  /** Why its newest answer is missing. */
  myFailure: unknown;
  networkFailure: unknown;
  /** Items of which the service is making a copy. */
  copying: ReadonlySet<string>;
  isBatchMode: boolean;
  selection: ReadonlySet<string>;
  dialog: LibraryDialog | null;
  /** Another page may have taken its place. */
  isShown: boolean;
  /** Covers the window until the preview is there. */
  isOpeningPreview: boolean;
}

export const firstPage: PageParams = { current: 1, size: 50 };
const none: ReadonlySet<string> = new Set();

/** What the page shows and how. It lasts as long as the page, also while another one is shown. */
export const createLibrary = () => createStore<LibraryState>(() => ({
  sourceTab: 'my',
  typeFilter: 'all',
  filterSource: 'all',
  networkSourceFilter: 'all',
  networkSortType: NetworkMaterialSortType.latest,
  myPaging: firstPage,
  networkPaging: firstPage,
  myTotal: 0,
  networkTotal: 0,
  myQuestion: Symbol(),
  networkQuestion: Symbol(),
  myFailure: null,
  networkFailure: null,
  copying: none,
  isBatchMode: false,
  selection: none,
  dialog: null,
  isShown: false,
  isOpeningPreview: false,
}));

export type Library = ReturnType<typeof createLibrary>;

/** The user's own list as it is held now. */
export const ownItems = (): LibraryItem[] => [
  ...useUserImperativePresetsStore.getState().userPresets,
  ...useMaterialStore.getState().materials,
];

export const selectable = (items: readonly LibraryItem[]) => items.filter(({ id }) => !isSystemBuiltinPreset(id));

export const endBatchMode = (library: Library) => library.setState({ isBatchMode: false, selection: none });

/** Only the user's own items can be managed together. */
export function toggleBatchMode(library: Library): void {
  const { isBatchMode, sourceTab } = library.getState();
  if (isBatchMode) endBatchMode(library);
  else if (sourceTab === 'network') appToast.error('toast.networkMaterialNoBatch');
  else library.setState({ isBatchMode: true });
}

export const toggleMaterialSelection = (library: Library, { id }: LibraryItem) => library.setState(({ selection }) => {
  const next = new Set(selection);
  if (!next.delete(id)) next.add(id);
  return { selection: next };
});

export const selectAllMaterials = (library: Library, isOn = true) =>
  library.setState({ selection: isOn ? new Set(selectable(ownItems()).map(({ id }) => id)) : none });

/** What has left the list cannot stay selected, and nobody is asked about it any more. */
export function followList(library: Library, items: readonly LibraryItem[]): void {
  const { dialog, isBatchMode, selection } = library.getState();
  if (dialog?.kind === 'delete' && !items.some(({ id }) => dialog.ids.includes(id))) closeDialog(library, dialog);
  if (!items.length && isBatchMode) return endBatchMode(library);
  const left = items.filter(({ id }) => selection.has(id));
  if (left.length < selection.size) library.setState({ selection: new Set(left.map(({ id }) => id)) });
}

/** Closes this one and none that was opened after it. */
export const closeDialog = (library: Library, dialog: LibraryDialog) =>
  library.setState((now) => (now.dialog === dialog ? { dialog: null } : now));
