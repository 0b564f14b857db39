import { useMemo, useState } from 'react';
import type { DimensionFilter } from '#common/billRecords.ts';
import { useTyped } from '#page/components/useTyped.ts';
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

type Choices = Omit<RowQuery, 'search'>;

const FIRST: Choices = {
  onlyFree: false,
  sort: { by: 'lastMonth', desc: true },
  dimensions: [],
  tag: undefined,
};
const NOTHING: ReadonlySet<string> = new Set();

/**
 * What an editor of rows keeps itself. `scope` is what the address adds: another month or cost centre. Whatever changes
 * the rows leads back to the first page; whatever changes the page drops the selection.
 */
export function useRowQuery(scope: string, onlyFree = false) {
  const [choices, setChoices] = useState<Choices>(() => ({ ...FIRST, onlyFree }));
  const [searchInput, setSearchInput] = useState('');
  const search = useTyped(searchInput.trim());
  const query = useMemo((): RowQuery => ({ ...choices, search }), [choices, search]);
  const [paged, setPaged] = useState<Page & { of: string }>({ pageIndex: 0, pageSize: 20, of: '' });
  const [picked, setPicked] = useState({ of: '', ids: NOTHING, all: false });

  const rowsOf = JSON.stringify([scope, query]);
  const page = paged.of === rowsOf ? paged : { ...paged, of: rowsOf, pageIndex: 0 };
  if (page !== paged) setPaged(page);
  const pageOf = `${rowsOf}${page.pageIndex}/${page.pageSize}`;
  const selection = picked.of === pageOf ? picked : { of: pageOf, ids: NOTHING, all: false };

  const change = (part: Partial<Choices>) => setChoices(current => ({ ...current, ...part }));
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
