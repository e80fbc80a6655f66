/*
 * Puts the keyboard on the stage and, below it, either the overview or the editor, depending on
 * whether the shared state holds an open editor. AdvancedKeyPage makes the page object and
 * provides it by context; the frame beneath it reads that context, so the two cannot be merged
 * into one component. One drag frame surrounds everything, so the board's keys can be dropped on
 * the slots of the open editor.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BoardKeyDragPreview, DevicePage, DragFrame, type DropTarget } from '@/components/keyboard';
import type { BoardKeyItem } from '@/data/paletteKeys';
import type { AdvancedMode } from '@shared/keyboard';
import { AdvancedKeyConfigDrawerChrome } from './editor/AdvancedKeyConfigDrawerChrome';
import { DKSContent } from './editor/DKSContent';
import { PairContent } from './editor/PairContent';
import { TimedContent } from './editor/TimedContent';
import { AdvancedKeyKeyboard } from './keyboard/AdvancedKeyKeyboard';
import { AdvancedKeyConfiguredList } from './overview/AdvancedKeyConfiguredList';
import { AdvancedKeyModePicker } from './overview/AdvancedKeyModePicker';
import { withDroppedKey } from './state/editor';
import { AdvancedKeyContext, createPage, useAdvancedKeyPage, useAdvancedKeyState } from './state/page';
import { useEndOfOpenedKey, useFreshRecords } from './state/useAdvancedKeys';
import { useFocusOnOpening } from './useFocusOnOpening';
import './advancedKey.css';

/**
 * Relies on each drag source in this frame carrying a board item; the cast does not check it.
 */
const itemOf = (source: unknown) => (source as { item: BoardKeyItem }).item;

/**
 * The default branch is left with the modes that depend on time, which is what TimedContent
 * accepts. A new mode needs its own case or an entry in timedModes to pass the type check.
 */
function Editor({ mode }: { mode: AdvancedMode }) {
  switch (mode) {
    case 'dks':
      return (
        <div className="advanced-panes">
          <DKSContent />
        </div>
      );
    case 'socd':
    case 'rs':
      return (
        <div className="advanced-panes">
          <PairContent mode={mode} />
        </div>
      );
    default:
      return (
        <div className="advanced-panes is-timed">
          <TimedContent mode={mode} />
        </div>
      );
  }
}

const Overview = () => (
  <div className="advanced-panes">
    <AdvancedKeyModePicker />
    <AdvancedKeyConfiguredList />
  </div>
);

function AdvancedKeyFrame() {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  const mode = useAdvancedKeyState((state) => state.editor?.mode);
  // Used as the React key of the editor, so a different id mounts it afresh even if the mode is
  // the same.
  const id = useAdvancedKeyState((state) => state.editor?.id);
  useFreshRecords();
  useEndOfOpenedKey();
  useFocusOnOpening();
  // The data of a drop target is the index of its slot: a key dropped on the click slot of mt
  // arrives with 1.
  const drop = (source: unknown, { data }: DropTarget) =>
    page.change((editor) => withDroppedKey(editor, data as number, itemOf(source).code));
  return (
    <DragFrame picture={(source) => <BoardKeyDragPreview item={itemOf(source)} />} onDrop={drop}>
      <DevicePage
        label={t('keyboardDriver.advancedKey.paramsAriaLabel')}
        stage={<AdvancedKeyKeyboard />}
        head={mode && <AdvancedKeyConfigDrawerChrome />}
      >
        {mode ? <Editor key={id} mode={mode} /> : <Overview />}
      </DevicePage>
    </DragFrame>
  );
}

/** Where one key learns to do more: by depth, by time, or together with another one. */
export default function AdvancedKeyPage() {
  // Passes the function itself, so the page object is kept across renders instead of being made
  // anew by each one.
  const [page] = useState(createPage);
  return (
    <AdvancedKeyContext value={page}>
      <AdvancedKeyFrame />
    </AdvancedKeyContext>
  );
}
