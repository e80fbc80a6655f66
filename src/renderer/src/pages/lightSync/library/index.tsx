/*
 * Renders the library as two tabs: the user's own presets joined with the materials, and the
 * network presets. LibraryOfUser makes one library store and the acts on it, and hands both down,
 * so that header, filters, pagers and dialogs share state without passing values up. The items
 * live in stores of their own; the library store keeps the filters and, for each list, its paging,
 * total, running question and failure. Where a list has nothing to show, Empty chooses between the
 * failure, the waiting and the content it was given.
 */
import { Layers, Plus } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { useNavigate } from 'react-router';
import { useStore } from 'zustand';
import type { PageParams } from '@/apis/service';
import { ListFailed, PaginationBar, SignIn, useAskingAgain } from '@/components/lists';
import { useDrawnMaterials } from '@/components/materials';
import { CyberRouteLoading } from '@/components/shell';
import { Button, EmptyState, InLanguage, TabPanel, Tabs } from '@/components/ui';
import { useUserKey } from '@/hooks/useUserKey';
import { useNetworkImperativePresetsStore, useUserImperativePresetsStore } from '@/store/presets';
import { useUserStore } from '@/store/user';
import { NetworkGrid, OwnGrid } from './cards/CardGrid';
import { Dialogs } from './dialogs/Dialogs';
import { OpeningPreview } from './dialogs/OpeningPreview';
import { NetworkFilters, OwnFilters } from './header/Filters';
import { LibraryHeader } from './header/LibraryHeader';
import type { StatusBarDescription } from './header/StatusBar';
import { createActs, type LibraryActs } from './model/acts';
import { refetch, useFetching } from './model/fetching';
import { createLibrary, endBatchMode, followList, type Library, selectable } from './model/library';
import { texts } from './texts';
import './library.css';

/** The list can hold more than the service has counted: it may not have answered yet. */
function Pager({ library, list, held }: { library: Library; list: 'my' | 'network'; held: number }) {
  const total = useStore(library, (state) => state[`${list}Total`]);
  const paging = useStore(library, (state) => state[`${list}Paging`]);
  // Merges into the paging as it stands at the call, so a new current keeps the size. A new size
  // goes back to page 1, since page 7 of small pages may not exist with larger ones.
  const change = (changes: Partial<PageParams>) =>
    library.setState((now) => ({ [`${list}Paging`]: { ...now[`${list}Paging`], ...changes } }));
  return (
    <PaginationBar
      total={Math.max(total, held)}
      current={paging.current}
      pageSize={paging.size}
      onCurrentChange={(current) => change({ current })}
      onPageSizeChange={(size) => change({ current: 1, size })}
    />
  );
}

/** Until the answer is there, nobody knows that a list is empty. */
function Empty({ library, list, children }: { library: Library; list: 'my' | 'network'; children: ReactNode }) {
  const isAsking = useStore(library, (state) => state[`${list}Question`] !== null);
  const failure = useStore(library, (state) => state[`${list}Failure`]);
  const ask = () => void refetch(library, list);
  // One that answers slowly would be asked anew for ever
  const look = () => isAsking || ask();
  // Clears the failure first, so that ListFailed gives way to the loading view or the content, and
  // then asks without regard to a running question, unlike look.
  const retry = () => {
    library.setState({ [`${list}Failure`]: null });
    ask();
  };
  // The failure comes before the waiting: while it is set, ListFailed stays on screen even if a
  // new question is under way.
  if (failure) return <ListFailed error={failure} ask={look} onRetry={retry} />;
  return isAsking ? <CyberRouteLoading /> : children;
}

function NoneOfOwn({ library, acts }: { library: Library; acts: LibraryActs }) {
  // One filter away from 'all' is enough: the list may then be empty only because nothing matches,
  // so the way out is to show all, not to create.
  const isFiltered = useStore(library, (state) => state.typeFilter !== 'all' || state.filterSource !== 'all');
  const showAll = () => library.setState({ typeFilter: 'all', filterSource: 'all' });
  const { title, about } = texts.empty;
  return isFiltered
    ? (
      <EmptyState
        icon={<Layers />}
        title={texts.noMatch.title}
        actions={<Button size="lg" onClick={showAll}>{texts.noMatch.showAll}</Button>}
      />
    )
    : (
      <EmptyState
        icon={<Layers />}
        title={title}
        about={about}
        actions={
          <Button look="primary" size="lg" onClick={acts.createMaterial}>
            <Plus />
            {texts.create}
          </Button>
        }
      />
    );
}

interface LibraryProps {
  /** For a frame that knows of a preview behind it. */
  statusBar?: StatusBarDescription;
}

function LibraryOfUser({ statusBar }: LibraryProps) {
  const navigate = useNavigate();
  // createLibrary is passed, not called, so React runs it for the first render and keeps that one
  // store for as long as the component is mounted.
  const [library] = useState(createLibrary);
  // Kept across renders because createActs holds the set of presets being submitted. Acts made
  // anew would start with an empty set and let a second upload of the same preset through.
  const acts = useMemo(() => createActs(library, navigate), [library, navigate]);
  const sourceTab = useStore(library, (state) => state.sourceTab);
  const isAnswered = useStore(library, (state) => state.myQuestion === null && state.myFailure === null);
  const isLogin = useUserStore((user) => user.isLogin);
  const userPresets = useUserImperativePresetsStore((state) => state.userPresets);
  const materials = useDrawnMaterials();
  const networkPresets = useNetworkImperativePresetsStore((state) => state.networkPresets);
  /** What is held was asked for with another filter or page. The own list as a whole is worth showing all the same. */
  const isOutdated = useStore(
    library,
    ({ sourceTab, myFailure, networkFailure, typeFilter, filterSource, myPaging }) =>
      sourceTab === 'network'
        ? networkFailure !== null
        : myFailure !== null && (typeFilter !== 'all' || filterSource !== 'all' || myPaging.current > 1),
  );
  /** What does not show cannot be managed either. */
  const own = useMemo(() => (isOutdated ? [] : [...userPresets, ...materials]), [isOutdated, userPresets, materials]);
  useFetching(library);
  // Runs again for each new own array, which is why own is memoized: an array built on every
  // render would set this off every time.
  useEffect(() => followList(library, own), [library, own]);
  /** What was stored shows meanwhile: it may be a part of the list. */
  const failure = useStore(library, (state) => state.myFailure);
  // With no own items null is passed, as Empty then hands the failure to ListFailed, which has its
  // own way of asking. A question that is already running is returned instead of starting another.
  useAskingAgain(own.length ? failure : null, () => library.getState().myQuestion ?? void refetch(library));

  // A failed fetch under a filter empties own as well, but isAnswered is false then, so a list
  // that merely failed to come does not pass for an empty one.
  const isEmpty = sourceTab === 'my' && own.length === 0 && isAnswered;

  // Used in two places below: directly when there are presets to show, and as the content of
  // Empty, which draws it once an answer without presets is there.
  const network = <NetworkGrid items={networkPresets} acts={acts.cards} library={library} />;

  const choose = (tab: 'my' | 'network') => {
    // The header shows the batch tools by isBatchMode alone, whatever the tab, so they would stay
    // over the network list if the mode did not end here.
    if (tab === 'network') endBatchMode(library);
    library.setState({ sourceTab: tab });
  };
  return (
    <InLanguage lang="zh-CN">
      <Tabs value={sourceTab} onValueChange={choose} className="material-library">
        <LibraryHeader
          library={library}
          acts={acts}
          count={own.length}
          selectableCount={selectable(own).length}
          isEmpty={isEmpty}
          statusBar={statusBar}
        />
        <TabPanel value="my">
          <OwnFilters library={library} />
          {own.length
            ? <OwnGrid items={own} acts={acts.cards} library={library} />
            : (
              <Empty library={library} list="my">
                {isLogin ? <NoneOfOwn library={library} acts={acts} /> : <SignIn />}
              </Empty>
            )}
          {isLogin && <Pager library={library} list="my" held={own.length} />}
        </TabPanel>
        <TabPanel value="network">
          <NetworkFilters library={library} />
          {networkPresets.length && !isOutdated ? network : <Empty library={library} list="network">{network}</Empty>}
          <Pager library={library} list="network" held={networkPresets.length} />
        </TabPanel>
        <Dialogs library={library} acts={acts} />
        <OpeningPreview library={library} />
      </Tabs>
    </InLanguage>
  );
}

/** The user's own effects and those that others share. */
export default function MaterialLibrary(props: LibraryProps) {
  // A changed key makes React drop LibraryOfUser and mount a new one. Its library store goes with
  // it, so selection, filters, paging and open dialogs do not pass from one key to the next.
  const [key] = useUserKey();
  return <LibraryOfUser key={key} {...props} />;
}
