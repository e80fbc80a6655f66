/*
 * Draws the top of the library: the tabs, then either the tools of batch mode or the usual
 * buttons, as isBatchMode in the store decides. The buttons call the acts or change the store, and
 * the header follows the store's fields by subscribing to them. The counts and isEmpty come from
 * the page instead, because the list itself is joined there.
 */
import { Import, Plus, UserRound } from 'lucide-react';
import { useNavigate } from 'react-router';
import { useStore } from 'zustand';
import { Button, Checkbox, Tab, TabList } from '@/components/ui';
import { useUserStore } from '@/store/user';
import type { LibraryActs } from '../model/acts';
import { endBatchMode, type Library, selectAllMaterials, toggleBatchMode } from '../model/library';
import { texts } from '../texts';
import { StatusBar, type StatusBarDescription } from './StatusBar';

interface LibraryHeaderProps {
  library: Library;
  acts: LibraryActs;
  /** How many of the own items are there, and how many of them can be selected. */
  count: number;
  selectableCount: number;
  /** The page itself offers to make the first one. */
  isEmpty: boolean;
  statusBar?: StatusBarDescription;
}

const t = texts.batch;

function Selection({ library, acts, selectableCount }: LibraryHeaderProps) {
  const selected = useStore(library, (state) => state.selection.size);
  // Without the first test an empty list would count as fully selected, as 0 equals 0. With 5
  // selectable items, 2 selected give the mixed state and 5 the tick.
  const isAll = selectableCount > 0 && selected === selectableCount;
  // The delete button removes nothing yet: deleteSelected opens the delete dialog with the ids of
  // the selection. At 0 selected it is disabled.
  return (
    <>
      <label>
        <Checkbox
          name={t.selectAll}
          checked={isAll}
          mixed={selected > 0 && !isAll}
          onCheckedChange={(isOn) => selectAllMaterials(library, isOn)}
        />
        {t.selected(selected, selectableCount)}
      </label>
      <Button onClick={() => selectAllMaterials(library)}>{t.selectAll}</Button>
      <Button look="danger" disabled={!selected} onClick={acts.deleteSelected}>{t.remove(selected)}</Button>
      <i />
      <Button onClick={() => endBatchMode(library)}>{texts.cancel}</Button>
      <Button look="primary" onClick={() => endBatchMode(library)}>{t.done}</Button>
    </>
  );
}

/** The way to the account, and from there to what was submitted. */
function Account() {
  const navigate = useNavigate();
  // Somebody signed in without a name sees texts.account. Signed out it is '', which the return
  // below hands to React, and nothing is drawn.
  const name = useUserStore(({ isLogin, userInfo }) => (isLogin ? userInfo.name || texts.account : ''));
  return name && (
    <Button look="ghost" className="account" title={texts.account} onClick={() => void navigate('/profile')}>
      <UserRound />
      <span>{name}</span>
    </Button>
  );
}

export function LibraryHeader(props: LibraryHeaderProps) {
  const { library, acts, count, isEmpty, statusBar } = props;
  const sourceTab = useStore(library, (state) => state.sourceTab);
  const isBatchMode = useStore(library, (state) => state.isBatchMode);
  // Batch mode can be started only from the own tab and with at least one item there: the acts for
  // network presets have no onSelect.
  return (
    <header>
      <h1 className="sr-only">{texts.tabs.name}</h1>
      <TabList name={texts.tabs.name}>
        <Tab value="my">{texts.tabs.my}</Tab>
        <Tab value="network">{texts.tabs.network}</Tab>
      </TabList>
      {isBatchMode ? <Selection {...props} /> : (
        <>
          {statusBar && <StatusBar {...statusBar} />}
          <Account />
          {sourceTab === 'my' && count > 0 && (
            <Button look="ghost" onClick={() => toggleBatchMode(library)}>{t.start}</Button>
          )}
          <Button look="ghost" onClick={acts.writeFeedback}>{texts.feedback}</Button>
          <Button onClick={acts.importMaterial}>
            <Import />
            {texts.importMaterial}
          </Button>
          <Button look={isEmpty ? 'card' : 'primary'} onClick={acts.createMaterial}>
            <Plus />
            {texts.create}
          </Button>
        </>
      )}
    </header>
  );
}
