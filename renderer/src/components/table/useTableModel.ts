import {
  type Column,
  type ColumnDef,
  columnFacetingFeature,
  columnFilteringFeature,
  columnSizingFeature,
  columnVisibilityFeature,
  createColumnHelper,
  createExpandedRowModel,
  createFacetedMinMaxValues,
  createFacetedRowModel,
  createFacetedUniqueValues,
  createFilteredRowModel,
  createPaginatedRowModel,
  createSortedRowModel,
  globalFilteringFeature,
  type Header,
  metaHelper,
  type ReactTable,
  type Row,
  type RowData,
  rowExpandingFeature,
  rowPaginationFeature,
  rowSortingFeature,
  sortFn_alphanumeric,
  sortFn_datetime,
  sortFn_text,
  type TableOptions,
  tableFeatures,
  useTable,
} from '@tanstack/react-table';
import { useEffect } from 'react';
import type { ColumnMeta } from './ColumnMeta.ts';
import { useKeptSettings } from './KeptTables.tsx';
import { menuFilterFn } from './menuFilterFn.ts';
import { cellSearchFilterFn } from './searchFilterFn.ts';
import { useFirstPage } from './useFirstPage.ts';
import { useLastPage } from './useLastPage.ts';
import { useOtherRows } from './useOtherRows.ts';

/** What the engine does for every table of the page. */
const features = tableFeatures({
  columnFilteringFeature,
  globalFilteringFeature,
  columnFacetingFeature,
  columnSizingFeature,
  columnVisibilityFeature,
  rowSortingFeature,
  rowPaginationFeature,
  rowExpandingFeature,
  filteredRowModel: createFilteredRowModel(),
  facetedRowModel: createFacetedRowModel(),
  facetedUniqueValues: createFacetedUniqueValues(),
  facetedMinMaxValues: createFacetedMinMaxValues(),
  sortedRowModel: createSortedRowModel(),
  expandedRowModel: createExpandedRowModel(),
  paginatedRowModel: createPaginatedRowModel(),
  // The names under which the engine looks for the function of a column that names none, by the type of its values.
  filterFns: {
    includesString: menuFilterFn,
    inNumberRange: menuFilterFn,
    equals: menuFilterFn,
    weakEquals: menuFilterFn,
    arrIncludes: menuFilterFn,
    inDateRange: menuFilterFn,
  },
  sortFns: { alphanumeric: sortFn_alphanumeric, text: sortFn_text, datetime: sortFn_datetime },
  columnMeta: metaHelper<ColumnMeta>(),
});

type Features = typeof features;

export type TableModel<Data extends RowData> = ReactTable<Features, Data>;
export type TableRow<Data extends RowData> = Row<Features, Data>;
export type TableHeader<Data extends RowData> = Header<Features, Data>;
export type TableColumn<Data extends RowData> = Column<Features, Data>;
// oxlint-disable-next-line typescript/no-explicit-any -- the columns of one table hold values of different types
export type TableColumnDef<Data extends RowData> = ColumnDef<Features, Data, any>;

export type TableModelOptions<Data extends RowData> = Omit<TableOptions<Features, Data>, 'features'> & {
  /** The name under which search, filters, sorting and columns are kept while the same bill is on show. */
  keptAs?: string | undefined;
  /** What the amounts are in that `keptAs` may have kept a filter by. */
  currency?: string;
};

/** Without a size of its own a column takes what its content needs; the engine would declare 150 px for it. */
const defaultColumn = { size: undefined };

/**
 * The model of a table: sorting, filters, search, pages, hidden columns and open rows.
 * `columns` and `data` must keep their identity between renders, or every render sorts and filters anew.
 */
export function useTableModel<Data extends RowData>({
  keptAs,
  currency,
  ...options
}: TableModelOptions<Data>): TableModel<Data> {
  const [settings, keep] = useKeptSettings(keptAs, currency);
  const table = useTable<Features, Data>({
    // New figures for the same rows must not fold what the user has opened.
    autoResetExpanded: false,
    // Nor lead away from the page that is read: only other rows do.
    autoResetPageIndex: false,
    globalFilterFn: cellSearchFilterFn,
    ...options,
    features,
    initialState: { ...options.initialState, ...settings },
    defaultColumn: { ...defaultColumn, ...options.defaultColumn },
  });
  const { pagination, globalFilter, columnFilters, sorting, columnVisibility } = table.state;
  useEffect(() => keep({ globalFilter, columnFilters, sorting, columnVisibility }));
  const { manualPagination, rowCount } = table.options;
  // On the first page nobody needs the count, nor what it takes to filter the rows.
  const isKnown = pagination.pageIndex > 0 && (!manualPagination || rowCount !== undefined);
  useLastPage(pagination, isKnown ? table.getRowCount() : 0, table.setPageIndex);
  const question = manualPagination ? '' : JSON.stringify([globalFilter, columnFilters, sorting]);
  // What comes later wins: a search leads to the first page, not to the last one that has rows.
  const toFirstPage = () => pagination.pageIndex > 0 && table.setPageIndex(0);
  useFirstPage(question, toFirstPage);
  const keepsPage = manualPagination || options.autoResetPageIndex !== undefined;
  useOtherRows(options, () => !keepsPage && toFirstPage());
  return table;
}

/** Makes column definitions that know the type of their values. */
export function tableColumns<Data extends RowData>() {
  return createColumnHelper<Features, Data>();
}
