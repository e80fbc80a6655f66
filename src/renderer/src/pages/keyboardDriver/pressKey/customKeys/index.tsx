/*
 * Lists the custom keys of the active device's model as tiles, and sends the user to another route
 * to make or change them. The product id picks the items, the filter narrows them to `found`, and
 * each found item becomes a `CustomKeyButton`. Nothing is drawn until both the id and the items
 * are there; an empty list and a filter that leaves nothing get messages of their own.
 */
import { AppWindow, Plus } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { CustomKeyFilters, useCustomKeyFilter } from '@/components/customKeys';
import { Badge, Button, EmptyState } from '@/components/ui';
import { useCustomKeys } from '@/hooks/useCustomKeys';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { TileRow } from '../palettes/TileRow';
import { CustomKeyButton } from './CustomKeyButton';
import './customKeys.css';

/** The custom keys of this keyboard model. They are made on a page of their own. */
export default function CustomKeys() {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const productId = useDeviceInfoStore((state) => state.deviceInfoData._productId);
  const items = useCustomKeys(productId);
  // Runs before the early returns below, as hooks must, so it also gets `items` while they are
  // missing.
  const filter = useCustomKeyFilter(items);
  const { found, isActive } = filter;
  const manage = () => void navigate('/keyboard-driver/customKey');

  // Missing is not the same as empty: only a list that exists and has no items leads to the
  // invitation to create one.
  if (!productId || !items) return null;
  if (!items.length) {
    return (
      <EmptyState
        icon={<AppWindow />}
        title={t('keyboardDriver.pressKey.customKeysPanel.empty.title')}
        about={t('keyboardDriver.pressKey.customKeysPanel.empty.description')}
        actions={
          <Button look="primary" size="lg" onClick={manage}>
            <Plus />
            {t('keyboardDriver.pressKey.customKeysPanel.empty.createButton')}
          </Button>
        }
      />
    );
  }
  // While a filter is active the badge shows both counts, such as 3 / 12, and otherwise just the
  // total, 12.
  return (
    <section className="custom-keys-panel">
      <header>
        <div>
          <h2>
            {t('keyboardDriver.pressKey.customKeysPanel.header.title')}
            <Badge>{isActive ? `${found.length} / ${items.length}` : items.length}</Badge>
          </h2>
          <p>{t('keyboardDriver.pressKey.customKeysPanel.header.description')}</p>
        </div>
        <Button onClick={manage}>
          <Plus />
          {t('keyboardDriver.pressKey.customKeysPanel.header.manageButton')}
        </Button>
      </header>
      <div className="flex gap-2">
        <CustomKeyFilters filter={filter} texts="keyboardDriver.pressKey.customKeysPanel" />
      </div>
      {found.length
        ? <TileRow>{found.map((item) => <CustomKeyButton key={item.key} item={item} />)}</TileRow>
        : (
          <p className="none">
            {t('keyboardDriver.pressKey.customKeysPanel.filteredEmpty.message')}
            <Button onClick={filter.clear}>
              {t('keyboardDriver.pressKey.customKeysPanel.filteredEmpty.clearFilters')}
            </Button>
          </p>
        )}
    </section>
  );
}
