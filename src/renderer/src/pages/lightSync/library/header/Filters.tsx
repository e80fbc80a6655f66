/*
 * Draws the filter rows of the two tabs, one for the own items and one for the network list. Both
 * are controlled by the library store: they show its fields and write each choice straight back,
 * and ask the service for nothing themselves.
 */
import { useStore } from 'zustand';
import { families } from '@/components/materials';
import { Segment, Select } from '@/components/ui';
import { firstPage, type Library } from '../model/library';
import { texts } from '../texts';

export function OwnFilters({ library }: { library: Library }) {
  const { typeFilter, filterSource } = useStore(library);
  // Under 'all' the segment gets no colour class; any other typeFilter is looked up in families,
  // whose color ends the class name.
  return (
    <div className="filters">
      <span>{texts.type}</span>
      <Segment
        name={texts.type}
        value={typeFilter}
        options={texts.types}
        className={typeFilter === 'all' ? undefined : `is-${families[typeFilter].color}`}
        onValueChange={(next) => library.setState({ typeFilter: next })}
      />
      <Select
        name={texts.source}
        value={filterSource}
        options={texts.sources}
        onValueChange={(next) => library.setState({ filterSource: next })}
      />
    </div>
  );
}

export function NetworkFilters({ library }: { library: Library }) {
  const { networkSortType, networkSourceFilter } = useStore(library);
  // A click on the sort also puts networkPaging back to firstPage, beside the new networkSortType;
  // the source select writes its own field alone.
  return (
    <div className="filters">
      <span>{texts.sort}</span>
      <Segment
        name={texts.sort}
        value={networkSortType}
        options={texts.sorts}
        onValueChange={(next) => library.setState({ networkSortType: next })}
        onClick={() => library.setState({ networkPaging: firstPage })}
      />
      <Select
        name={texts.source}
        value={networkSourceFilter}
        options={texts.networkSources}
        onValueChange={(next) => library.setState({ networkSourceFilter: next })}
      />
    </div>
  );
}
