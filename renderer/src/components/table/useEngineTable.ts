import { hashKey } from '@tanstack/react-query';
import {
  type ColumnFiltersState,
  functionalUpdate,
  type PaginationState,
  type SortingState,
} from '@tanstack/react-table';
import { useState } from 'react';
import type { TableQueryScope } from '#common/billRequests.ts';
import { useKeyedState } from '../useKeyedState.ts';
import type { TableModelOptions } from './useTableModel.ts';

export interface EngineTable {
  page: PaginationState;
  sorting: SortingState;
  columnFilters: ColumnFiltersState;
  search: string;
  setSearch: (search: string) => void;
  /** For the table's model. */
  options: Pick<
    TableModelOptions<object>,
    'state' | 'onPaginationChange' | 'onSortingChange' | 'onColumnFiltersChange' | 'autoResetPageIndex'
  >;
}

const PAGE_SIZE = 10;
const NO_FILTERS: ColumnFiltersState = [];

/**
 * What the user has asked of a table whose rows the engine pages, sorts, searches and filters. `list` is all else that
 * the request holds. The first sort is descending. Filters are the account's: another one may lack their columns, so that
 * nobody would see what keeps its rows away.
 */
export function useEngineTable(
  accountKey: string,
  list: unknown,
  firstSort: string,
  pageSize = PAGE_SIZE,
): EngineTable {
  const [sorting, setSorting] = useState<SortingState>([{ id: firstSort, desc: true }]);
  const [columnFilters, setColumnFilters] = useKeyedState(accountKey, NO_FILTERS);
  const [search, setSearch] = useState('');
  const [turned, setTurned] = useState({ of: '', pageIndex: 0, pageSize });

  // Another list starts at its first page, before anything of it is asked for.
  const of = hashKey([list, sorting, columnFilters, search]);
  const page = turned.of === of ? turned : { ...turned, of, pageIndex: 0 };
  if (page !== turned) setTurned(page);

  return {
    page,
    sorting,
    columnFilters,
    search,
    setSearch,
    options: {
      state: { pagination: page, sorting, columnFilters },
      onPaginationChange: change =>
        setTurned(last => ({ ...last, ...functionalUpdate<PaginationState>(change, last) })),
      onSortingChange: setSorting,
      onColumnFiltersChange: setColumnFilters,
      // The page must survive the moments without rows while the next ones load.
      autoResetPageIndex: false,
    },
  };
}

/** The same as the engine's lists of resources read it. Without a sort they come by `defaultSort`, largest first. */
export function tableQueryScope(
  { page, sorting: [sort], columnFilters, search }: EngineTable,
  defaultSort: string,
): TableQueryScope {
  return {
    paginator: { page: page.pageIndex + 1, pageSize: page.pageSize },
    sort: sort ? { column: sort.id, desc: sort.desc } : { column: defaultSort, desc: true },
    globalFilter: { query: search.trim() },
    columnFilters: JSON.stringify(columnFilters),
  };
}
