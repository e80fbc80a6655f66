/*
 * Draws a search field and a type switch over the state that `useCustomKeyFilter` holds. Both
 * controls show that state and write back through its setters; the matching items are worked out
 * there, not here.
 */
import { useTranslation } from 'react-i18next';
import { SearchField, Segment } from '@/components/ui';
import { Steady } from '@/components/ui/Steady';
import type { CustomKeyFilter, TypeFilter } from './useCustomKeyFilter';

/**
 * Also the order of the segments, and each value ends the key of its text.
 */
const types: readonly TypeFilter[] = ['all', 'url', 'app'];

interface CustomKeyFiltersProps {
  filter: CustomKeyFilter;
  /** Where its texts stand. */
  texts: 'keyboardDriver.customKey' | 'keyboardDriver.pressKey.customKeysPanel';
}

/** Looks for custom keys by text and by what they open. */
export function CustomKeyFilters(
  { filter: { items, search, setSearch, type, setType }, texts }: CustomKeyFiltersProps,
) {
  const { t } = useTranslation();
  // Counts among all items, not the found ones, so the numbers stand still while the user types:
  // two `url` items and one `app` item read 3, 2 and 1.
  const countOf = (kind: TypeFilter) => (kind === 'all' ? items : items.filter((item) => item.type === kind)).length;
  const options = types.map((value) => ({
    value,
    label: (
      <>
        <Steady>{t(`${texts}.filters.${value}`)}</Steady>
        <span className="opacity-70">{countOf(value)}</span>
      </>
    ),
  }));
  return (
    <>
      <SearchField
        className="w-80"
        value={search}
        onValueChange={setSearch}
        name={t(`${texts}.filters.searchAriaLabel`)}
        placeholder={t(`${texts}.filters.searchPlaceholder`)}
        clearName={t(`${texts}.filters.clearSearch`)}
      />
      <Segment
        name={t('keyboardDriver.customKey.drawer.bindType.section')}
        options={options}
        value={type}
        onValueChange={setType}
      />
    </>
  );
}
