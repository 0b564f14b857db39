/*
 * Keeps page, order, filters and search text in state and turns them into one request for one page
 * of rows. The page is tied to a key of the filters, the sent search and the external filter, so
 * that a page number never outlives the rows it counted.
 */
import { hashKey } from '@tanstack/react-query';
import {
  type ColumnFiltersState,
  functionalUpdate,
  type PaginationState,
  type SortingState,
} from '@tanstack/react-table';
import { useState } from 'react';
import type { InventoryProduct } from '#common/inventoryRecords.ts';
import { useInventoryList } from '#page/api/useInventory.ts';
import { useTyped } from '#page/components/useTyped.ts';
import type { WorkspaceFilter } from '../workspace/productContracts.ts';
import { mergeExternalFilter } from './listRequest.ts';

const PAGE_SIZE = 20;

/** What the user has asked of a product's list, and the engine's answer: it pages, sorts, searches and filters. */
export function useProductList<Product extends InventoryProduct>(
  product: Product,
  externalFilter: WorkspaceFilter | null,
) {
  const [sorting, setSorting] = useState<SortingState>([]);
  const [columnFilters, setColumnFilters] = useState<ColumnFiltersState>([]);
  const [search, setSearch] = useState('');
  const sentSearch = useTyped(search);
  const [turned, setTurned] = useState({ of: '', pageIndex: 0, pageSize: PAGE_SIZE });

  // Other rows start at their first page, before anything of them is asked for; another order doesn't make them others.
  const of = hashKey([columnFilters, sentSearch, externalFilter]);
  // On page index 2, a new filter changes the key, and this same render already asks for page 1;
  // the page size stays.
  const page = turned.of === of ? turned : { ...turned, of, pageIndex: 0 };
  // React renders again at once; then the keys agree, page is turned itself, and the loop ends.
  if (page !== turned) setTurned(page);

  const [sort] = sorting;
  const answer = useInventoryList(product, {
    paginator: { page: page.pageIndex + 1, pageSize: page.pageSize },
    ...(sort && { sort: { column: sort.id, desc: sort.desc } }),
    globalFilter: sentSearch,
    columnFilters: mergeExternalFilter(columnFilters, externalFilter),
  });
  return {
    rows: answer.data?.rows ?? NO_ROWS,
    total: answer.data?.total ?? 0,
    loading: answer.loading,
    refreshing: answer.refreshing,
    error: answer.cause,
    refresh: answer.refresh,
    search,
    setSearch,
    /** For the table's model. */
    options: {
      state: { pagination: page, sorting, columnFilters },
      // Spreading over the last state keeps its key; without it the next render would go back to
      // the first page.
      onPaginationChange: (change: PaginationState | ((last: PaginationState) => PaginationState)) =>
        setTurned(last => ({ ...last, ...functionalUpdate<PaginationState>(change, last) })),
      onSortingChange: setSorting,
      onColumnFiltersChange: setColumnFilters,
    },
  };
}

/**
 * One shared array, so that memos that depend on the rows hold while there is no answer.
 */
const NO_ROWS: never[] = [];

export type ProductList<Product extends InventoryProduct> = ReturnType<typeof useProductList<Product>>;
