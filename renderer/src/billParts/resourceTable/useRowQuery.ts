import { useEffect, useState } from 'react';
import type { DimensionFilter } from '#common/billRecords.ts';
import type { Page } from './Pager.tsx';

export interface TableSort {
  by: string;
  desc: boolean;
}

/** What of an account's rows is on show. */
export interface RowQuery {
  onlyFree: boolean;
  search: string;
  sort: TableSort;
  dimensions: DimensionFilter[];
  tag: DimensionFilter | undefined;
}

const FIRST: RowQuery = {
  onlyFree: false,
  search: '',
  sort: { by: 'lastMonth', desc: true },
  dimensions: [],
  tag: undefined,
};
const NOTHING: ReadonlySet<string> = new Set();
const SEARCH_DELAY = 300;

/**
 * What an editor of rows keeps itself. `scope` is what the address adds: another month or cost centre. Whatever changes
 * the rows leads back to the first page; whatever changes the page drops the selection.
 */
export function useRowQuery(scope: string, onlyFree = false) {
  const [query, setQuery] = useState<RowQuery>(() => ({ ...FIRST, onlyFree }));
  const [searchInput, setSearchInput] = useState('');
  const [paged, setPaged] = useState<Page & { of: string }>({ pageIndex: 0, pageSize: 20, of: '' });
  const [picked, setPicked] = useState({ of: '', ids: NOTHING, all: false });

  const rowsOf = JSON.stringify([scope, query]);
  const page = paged.of === rowsOf ? paged : { ...paged, of: rowsOf, pageIndex: 0 };
  if (page !== paged) setPaged(page);
  const pageOf = `${rowsOf}${page.pageIndex}/${page.pageSize}`;
  const selection = picked.of === pageOf ? picked : { of: pageOf, ids: NOTHING, all: false };

  useEffect(() => {
    const search = searchInput.trim();
    const timer = setTimeout(() => {
      setQuery(current => (current.search === search ? current : { ...current, search }));
    }, SEARCH_DELAY);
    return () => clearTimeout(timer);
  }, [searchInput]);

  const change = (part: Partial<RowQuery>) => setQuery(current => ({ ...current, ...part }));
  return {
    query,
    change,
    /** Once more by the same turns the order round. */
    sortBy: (by: string) =>
      change({ sort: { by, desc: query.sort.by === by ? !query.sort.desc : by === FIRST.sort.by } }),
    searchInput,
    setSearchInput,
    page,
    setPage: (next: Page) => setPaged({ ...next, of: rowsOf }),
    /**
     * Of the rows on show: one that has left them meanwhile isn't selected any more, and whoever chose all that match has
     * those that came, too.
     */
    selectedOf: (shown: readonly string[]): ReadonlySet<string> =>
      selection.all ? new Set(shown) : selection.ids.intersection(new Set(shown)),
    selectAll: selection.all,
    select: (ids: ReadonlySet<string>, all = false) => setPicked({ of: pageOf, ids, all }),
    clearSelection: () => setPicked({ of: pageOf, ids: NOTHING, all: false }),
  };
}

export type RowState = ReturnType<typeof useRowQuery>;
