/*
 * Lets the user pick a program from a searchable list in a popover, or by browsing for a file.
 * Opening the popover starts a scan, whose programs and loading state come from useApps. Both ways
 * end in the same function, which hands the program to onChange without its list id and closes the
 * popover. Browsing runs inside read, which is given the texts for a failure.
 */
import { Check, ChevronDown, FolderOpen, Search } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, type SyntheticEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { searchable } from '@/components/customKeys';
import { Button, Popover, SearchField } from '@/components/ui';
import type { AppEntry } from '@shared/channels';
import type { ChosenApp, Read } from './draft';
import { browseForApp, useApps } from './useApps';
import { useLastChoice } from './useLastChoice';

const AppIcon = ({ icon }: Pick<ChosenApp, 'icon'>) => (icon ? <img src={icon} alt="" loading="lazy" /> : <i />);

/**
 * Name and path are searched as one text. The control character between them is there against a
 * match that runs from the end of the name into the start of the path.
 */
const matches = ({ name, targetPath }: AppEntry, keyword: string) =>
  searchable(`${name}\u0001${targetPath}`).includes(searchable(keyword));

/** Arrows lead from the search to the programs and back. */
function moveFocus(event: KeyboardEvent) {
  // Other keys find no step and go on to the field or button that has the focus.
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (!step) return;
  event.preventDefault();
  const stops = [...event.currentTarget.querySelectorAll<HTMLElement>('input, li > button')];
  // The stops are read anew at each press, so they follow the filtered list. With the focus on the
  // search at place 0, down leads to place 1, the first program, while up asks for place -1, finds
  // nothing and leaves the focus alone. The same holds after the last program.
  stops[stops.indexOf(document.activeElement as HTMLElement) + step]?.focus();
}

/** The drawer below would take the wheel for itself. */
const keepHere = (event: SyntheticEvent) => event.stopPropagation();

interface AppListProps {
  apps: readonly AppEntry[];
  /**
   * Matters only while nothing is found: programs that are already there are listed even if a scan
   * still runs.
   */
  loading: boolean;
  value?: ChosenApp;
  onPick: (app: AppEntry) => void;
  /** The way on when nothing is found. */
  instead: ReactNode;
}

function AppList({ apps, loading, value, onPick, instead }: AppListProps) {
  const { t } = useTranslation();
  const [search, setSearch] = useState('');
  const found = apps.filter((app) => matches(app, search));
  const searchLabel = t('keyboardDriver.customKey.drawer.bindType.appPickerSearch');
  return (
    <div className="app-list" onKeyDown={moveFocus} onWheel={keepHere} onTouchMove={keepHere}>
      <SearchField
        value={search}
        onValueChange={setSearch}
        name={searchLabel}
        placeholder={searchLabel}
        clearName={t('keyboardDriver.customKey.filters.clearSearch')}
      />
      {found.length === 0
        ? (
          <>
            <p>{t(`keyboardDriver.customKey.drawer.bindType.${loading ? 'appPickerLoading' : 'appPickerEmpty'}`)}</p>
            {!loading && instead}
          </>
        )
        : (
          <>
            <h4>{t('keyboardDriver.customKey.drawer.bindType.appPickerHeading', { count: apps.length })}</h4>
            <ul>
              {found.map((app) => {
                // Compared by path, since a chosen program has no id. One that was found by
                // browsing is therefore marked too, if the list has it.
                const isChosen = app.targetPath === value?.targetPath;
                return (
                  <li key={app.id}>
                    <button type="button" aria-current={isChosen || undefined} onClick={() => onPick(app)}>
                      <AppIcon icon={app.icon} />
                      <span>{app.name}</span>
                      {isChosen && <Check size={14} />}
                    </button>
                  </li>
                );
              })}
            </ul>
          </>
        )}
    </div>
  );
}

interface AppPickerComboboxProps {
  value?: ChosenApp;
  onChange: (app: ChosenApp) => void;
  read: Read;
}

/** Chooses a program: from the system's menu, or any file. */
export function AppPickerCombobox({ value, onChange, read }: AppPickerComboboxProps) {
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);
  const { apps, loading, scan } = useApps();

  const choose = useLastChoice(({ id: _, ...app }: AppEntry) => {
    onChange(app);
    setOpen(false);
  });
  const changeOpen = (next: boolean) => {
    setOpen(next);
    // Nobody waits for the scan, so the popover opens at once, with the programs known so far or
    // the loading text.
    if (next) void scan();
  };
  const browse = async () => {
    // Taken before the wait, so that it belongs to the moment the user asked and not to the moment
    // the answer came.
    const pick = choose();
    const entry = await browseForApp();
    // Without an entry the earlier choice stays, and so does the popover.
    if (entry) pick(entry);
  };
  const placeholder = t('keyboardDriver.customKey.drawer.bindType.appPickerPlaceholder');
  // Used twice: always beside the trigger, and inside the list when a finished search has nothing
  // to show.
  const browseButton = (
    <Button onClick={() => read(browse(), { log: '[customKey] 选择应用失败:', failure: 'toast.unknownError' })}>
      <FolderOpen />
      {t('keyboardDriver.customKey.drawer.bindType.appBrowse')}
    </Button>
  );
  return (
    <div className="app-picker">
      <Popover
        open={open}
        onOpenChange={changeOpen}
        name={placeholder}
        className="app-popover"
        trigger={
          <Button className="ui-select" aria-describedby="custom-key-target-error">
            {value?.icon ? <AppIcon icon={value.icon} /> : <Search size={14} />}
            <span>{value?.name ?? placeholder}</span>
            <ChevronDown size={14} />
          </Button>
        }
      >
        <AppList apps={apps} loading={loading} value={value} onPick={(app) => choose()(app)} instead={browseButton} />
      </Popover>
      {browseButton}
    </div>
  );
}
