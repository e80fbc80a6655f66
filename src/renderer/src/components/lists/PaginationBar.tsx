/*
 * Shows the total, the current page and a choice of page size, and reports what the user picks. It
 * holds no state: the parent owns the page and the size, and the bar changes only when new props
 * arrive.
 */
import { useTranslation } from 'react-i18next';
import { Button, cn, InLanguage, Select } from '@/components/ui';
import './paginationBar.css';

interface PaginationBarProps {
  /** How many things there are on all pages. */
  total: number;
  /** From 1. Beyond the last page it is shown as it is. */
  current: number;
  pageSize: number;
  onCurrentChange(page: number): void;
  /** Called before `onCurrentChange`, which then gets the first page. */
  onPageSizeChange(size: number): void;
  pageSizeOptions?: readonly number[];
  className?: string;
}

export function PaginationBar(props: PaginationBarProps) {
  const { total, current, pageSize, onCurrentChange, onPageSizeChange, pageSizeOptions = [20, 50], className } = props;
  const { t, i18n } = useTranslation();
  // An empty list still counts as one page, though a dash is shown for it and both buttons are
  // disabled. For example, 41 things at 20 a page make 3 pages.
  const pages = Math.max(1, Math.ceil(total / pageSize));
  const sizes = pageSizeOptions.map((count) => ({ value: count, label: t('common.pagination.perPage', { count }) }));
  const changeSize = (size: number) => {
    // The old page may not exist at the new size: of 100 things, page 5 exists at 20 a page, but
    // at 50 there are only 2 pages. Hence the return to page 1.
    onPageSizeChange(size);
    onCurrentChange(1);
  };
  return (
    <InLanguage lang={i18n.language}>
      <nav aria-label={t('common.pagination.ariaLabel')} className={cn('pagination-bar', className)}>
        <span>{t('common.pagination.total', { count: total })}</span>
        <Button
          look="ghost"
          size="sm"
          disabled={!total || current <= 1}
          onClick={() => onCurrentChange(Math.max(1, current - 1))}
        >
          {t('common.pagination.prev')}
        </Button>
        <span className="now">{total ? `${current} / ${pages}` : '—'}</span>
        <Button
          look="ghost"
          size="sm"
          disabled={!total || current >= pages}
          onClick={() => onCurrentChange(current + 1)}
        >
          {t('common.pagination.next')}
        </Button>
        <Select
          size="sm"
          name={t('common.pagination.perPage', { count: pageSize })}
          value={pageSize}
          onValueChange={changeSize}
          options={sizes}
        />
      </nav>
    </InLanguage>
  );
}
