import { createContext, useContext } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import { appToast } from '@/locales/appToast';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardStore } from '@/store/device';
import { edit, Refusal, tell } from '@/store/edits';
import {
  deleteAdvancedKey,
  isPhysicalSlotBlockedForAdvancedPick,
  saveAdvancedKey,
  type SeenAdvancedKey,
  SLOT_BLOCKED_TOAST_KEY,
} from '@/store/keymap';
import {
  type AdvancedMode,
  decodeAdvancedKey,
  KeyType,
  resolveKeyCodeFromTripletStart,
  slotFromTripletStart,
  slotsOfRecord,
  tripletStartFromSlot,
} from '@shared/keyboard';
import {
  type BoardPick,
  type Editor,
  isPair,
  missingIn,
  newEditor,
  toAdvancedKey,
  withBoardKey,
  withoutKey,
  withStored,
} from './editor';

interface PageState {
  editor: Editor | null;
  /** As it was when it was opened. */
  opened: Editor | null;
  /** The key of the board that was clicked last, if no editor has taken it. */
  selected?: BoardPick;
  /** A new mod-tap begins with the time that the last one had. */
  mtTime: number;
  isSaving: boolean;
  /** Changes of the keyboard that this page has started. */
  underWay: number;
}

const initialState: PageState = {
  editor: null,
  opened: null,
  mtTime: 100,
  isSaving: false,
  underWay: 0,
};

const isMemoryFull = (error: unknown) => error instanceof Refusal && error.text === 'toast.advancedKeySizeExceeded';

/** Whether a key has a function that the open editor must leave alone: a pair may take its own keys again. */
function isTaken(editor: Editor | null, tripletStart: number) {
  const opened = editor && isPair(editor) ? editor.opened : undefined;
  const own = opened ? slotsOfRecord(opened.record, opened.slot) : [];
  return isPhysicalSlotBlockedForAdvancedPick({
    tripletStart,
    currentKeyRect: useKeyboardStore.getState().currentKeyRect,
    isDrawerEdit: opened !== undefined,
    allowedTripletStarts: new Set(own.map(tripletStartFromSlot)),
  });
}

/**
 * The key with the name of what it types, as a pair settles between that. One of the opened pair types what its record
 * says; one that types nothing goes by what is printed on it.
 */
function withTyped({ opened }: Editor, { index, code }: BoardPick): BoardPick {
  const stored = opened && decodeAdvancedKey(opened.record);
  const own = stored && 'pair' in stored && stored.pair.find(({ slot }) => tripletStartFromSlot(slot) === index);
  const { currentKeyRect: table } = useKeyboardStore.getState();
  const typed = table[index] === KeyType.KB_BASIC ? resolveKeyCodeFromTripletStart(index, table) : undefined;
  return { index, code: (own ? own.key : typed) || code };
}

/** What the page holds as long as its keyboard is connected, and all that can be done with it. */
export function createPage() {
  const store = createStore<PageState>(() => initialState);
  const { getState: get, setState: set } = store;
  let openings = 0;

  function newEditorOf(mode: AdvancedMode) {
    const time = { tgl: 100, mt: get().mtTime, end: 50, socd: 0, rs: 0, dks: 0 }[mode];
    return newEditor(++openings, mode, time);
  }

  /** A click on the board, which the open editor may take. A pair may do so later, when an empty slot is chosen. */
  function select(key: BoardPick) {
    const { editor } = get();
    const next = editor && withBoardKey(editor, withTyped(editor, key));
    if (next && isTaken(editor, key.index)) {
      appToast.error(SLOT_BLOCKED_TOAST_KEY);
      set({ selected: undefined });
    } else if (next) set({ editor: next, selected: undefined });
    else if (editor?.physical === undefined) set({ selected: key });
  }

  function close() {
    const { editor } = get();
    if (editor?.mode === 'mt') set({ mtTime: editor.time });
    set({ editor: null, selected: undefined });
  }

  /** The list waits until a change is made, or taken back: in between, records and keys don't fit together. */
  function during<T>(change: Promise<T>): Promise<T> {
    const end = () => set(({ underWay }) => ({ underWay: underWay - 1 }));
    set(({ underWay }) => ({ underWay: underWay + 1 }));
    change.then(end, () => edit([], async () => {}).then(end, end));
    return change;
  }

  return {
    ...store,
    during,
    close,
    select,
    isTaken: (tripletStart: number) => isTaken(get().editor, tripletStart),

    /** An editor for a new key. */
    open(mode: AdvancedMode) {
      const editor = newEditorOf(mode);
      set({ editor, opened: editor, selected: undefined });
    },

    edit(mode: AdvancedMode, seen: SeenAdvancedKey) {
      const unit = useDeviceInfoStore.getState().deviceInfoData;
      const editor = withStored(newEditorOf(mode), seen, decodeAdvancedKey(seen.record), unit);
      set({ editor, opened: editor, selected: undefined });
    },

    /** Changes the open editor. */
    change: (next: (editor: Editor) => Editor) => set(({ editor }) => ({ editor: editor && next(editor) })),

    /** The next key goes into this slot. */
    choose(target: number) {
      set(({ editor }) => ({ editor: editor && { ...editor, target } }));
      const { selected } = get();
      if (selected) select(selected);
    },

    clear: (at: number) => set(({ editor }) => ({ editor: editor && withoutKey(editor, at), selected: undefined })),

    /** Closes the editor that it saves, and no other that was opened meanwhile. */
    async save() {
      const { editor, isSaving } = get();
      if (!editor || isSaving || missingIn(editor)) return;
      set({ isSaving: true });
      const key = toAdvancedKey(editor, useDeviceInfoStore.getState().deviceInfoData);
      const slot = slotFromTripletStart(editor.physical ?? editor.places[0]!);
      const saving = during(saveAdvancedKey(key, slot, editor.opened));
      if (await tell(saving, { log: '[AdvancedKey] 保存失败:', isQuiet: true })) {
        if (get().editor?.id === editor.id) close();
      }
      set({ isSaving: false });
    },

    /** True when there is nothing left to ask. */
    async remove(seen: SeenAdvancedKey): Promise<boolean> {
      const removing = during(deleteAdvancedKey(seen));
      await tell(removing, {
        log: '[AdvancedKey] 删除失败:',
        failure: 'toast.deleteFailedRetry',
        success: { text: 'toast.advancedKeyDeleted' },
      });
      // A full memory has been told of, and another try would end the same.
      return removing.then(() => true, isMemoryFull);
    },
  };
}

type AdvancedKeyPageModel = ReturnType<typeof createPage>;

export const AdvancedKeyContext = createContext<AdvancedKeyPageModel | null>(null);

export function useAdvancedKeyPage(): AdvancedKeyPageModel {
  const page = useContext(AdvancedKeyContext);
  if (!page) throw new Error('useAdvancedKeyPage must be used within AdvancedKeyContext');
  return page;
}

/** A part of what the page holds. Redraws only when that part changes. */
export const useAdvancedKeyState = <T>(part: (state: PageState) => T): T =>
  useStore(useAdvancedKeyPage() as StoreApi<PageState>, part);

/** Whether leaving the editor loses something. Which slot is filled next is no work. */
export const isUnsaved = ({ editor, opened, isSaving }: PageState): boolean =>
  !isSaving && JSON.stringify({ ...editor, target: 0 }) !== JSON.stringify({ ...opened, target: 0 });

/** A part of the open editor, for the components inside it. */
export const useEditor = <T>(part: (editor: Editor) => T): T => useAdvancedKeyState(({ editor }) => part(editor!));
