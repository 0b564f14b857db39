/*
 * Draws the bar under a table that chooses the page size and turns the pages. Page index and size
 * are read from the table's state and each change goes back through the table's own methods, so
 * nothing is kept here. The total serves the range text alone; the page count and whether a step
 * is possible come from the table. On narrow screens the size picker, the range, the two outer
 * buttons and the captions are hidden by CSS, which leaves previous, next and the position.
 */
import type { RowData } from '@tanstack/react-table';
import { ChevronLeft, ChevronRight, ChevronsLeft, ChevronsRight } from 'lucide-react';
import { memo, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../Button.tsx';
import { cn } from '../classNames.ts';
import { Select } from '../Select.tsx';
import type { TableModel } from './useTableModel.ts';

interface DataTablePaginationProps<Data extends RowData> {
  table: TableModel<Data>;
  pageSizeOptions?: readonly number[];
  /** Rows over all pages; the table knows it unless it is given one page at a time. */
  total?: number | undefined;
  showRange?: boolean;
}

/**
 * Kept outside the component so that the default is the same array on each render; a literal in
 * the parameter list would be a new prop each time and defeat the memo on PageSize.
 */
const PAGE_SIZES = [10, 20, 50];

export function DataTablePagination<Data extends RowData>({
  table,
  pageSizeOptions = PAGE_SIZES,
  total = table.getFilteredRowModel().rows.length,
  showRange = true,
}: DataTablePaginationProps<Data>) {
  const { t } = useTranslation('common');
  // The index counts from zero. With index 2, size 20 and a total of 47 the range reads 41–47 /
  // 47, since the upper end is capped by the total.
  const { pageIndex, pageSize } = table.state.pagination;
  // Zero pages is shown as 0 / 0, not 1 / 0.
  const pageCount = table.getPageCount();
  const hasPrevious = table.getCanPreviousPage();
  const hasNext = table.getCanNextPage();

  return (
    <div className="tnum flex flex-wrap items-center justify-center gap-2 text-caption text-muted-foreground sm:justify-between">
      <div className="hidden items-center gap-3 sm:flex">
        {t('table.perPage')}
        <PageSize label={t('table.perPage')} value={pageSize} options={pageSizeOptions} onChange={table.setPageSize} />
        {showRange && total > 0 && (
          <span>{`${pageIndex * pageSize + 1}–${Math.min((pageIndex + 1) * pageSize, total)} / ${total}`}</span>
        )}
      </div>
      <div className="flex flex-wrap items-center justify-end sm:ml-auto">
        <PagerButton
          label={t('table.first')}
          before={<ChevronsLeft aria-hidden />}
          className="max-sm:hidden"
          disabled={!hasPrevious}
          onClick={() => table.setPageIndex(0)}
        />
        <PagerButton
          label={t('table.prev')}
          before={<ChevronLeft aria-hidden />}
          disabled={!hasPrevious}
          onClick={() => table.previousPage()}
        />
        <span className="px-2">{`${pageCount === 0 ? 0 : pageIndex + 1} / ${pageCount}`}</span>
        <PagerButton
          label={t('table.next')}
          after={<ChevronRight aria-hidden />}
          disabled={!hasNext}
          onClick={() => table.nextPage()}
        />
        <PagerButton
          label={t('table.last')}
          after={<ChevronsRight aria-hidden />}
          className="max-sm:hidden"
          disabled={!hasNext}
          onClick={() => table.setPageIndex(pageCount - 1)}
        />
      </div>
    </div>
  );
}

interface PageSizeProps {
  label: string;
  value: number;
  options: readonly number[];
  /**
   * The table's setter is handed over unwrapped for this, because an arrow function made on each
   * render would count as a changed prop.
   */
  onChange: (size: number) => void;
}

/** Stays as it is while pages are turned: a select costs as much as many rows. */
const PageSize = memo(function PageSize({ label, value, options, onChange }: PageSizeProps) {
  return (
    <Select
      ariaLabel={label}
      className="h-7 w-auto gap-1.5 px-2.5 text-caption text-muted-on-shell"
      menuClassName="min-w-20"
      value={String(value)}
      options={options.map(size => ({ value: String(size), label: String(size) }))}
      onChange={size => onChange(Number(size))}
    />
  );
});

interface PagerButtonProps {
  /**
   * Also the accessible name and the tooltip, since the visible caption disappears on narrow
   * screens.
   */
  label: string;
  before?: ReactNode;
  after?: ReactNode;
  className?: string;
  disabled: boolean;
  onClick: () => void;
}

function PagerButton({ label, before, after, className, disabled, onClick }: PagerButtonProps) {
  return (
    <Button
      variant="ghost"
      aria-label={label}
      title={label}
      disabled={disabled}
      className={cn('h-7 px-2 text-caption', className)}
      onClick={onClick}
    >
      {before}
      <span className="max-sm:hidden">{label}</span>
      {after}
    </Button>
  );
}
