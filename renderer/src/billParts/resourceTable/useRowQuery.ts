import { useMemo, useState } from 'react';
import type { DimensionFilter } from '#common/billRecords.ts';
import { useKeyedState } from '#page/components/useKeyedState.ts';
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

type Choices = Omit<RowQuery, 'search' | 'sort'>;

const FIRST: Choices = {
  onlyFree: false,
  dimensions: [],
  tag: undefined,
};
const FIRST_SORT: TableSort = { by: 'lastMonth', desc: true };
const NOTHING = { ids: new Set() as ReadonlySet<string>, all: false };

/**
 * What an editor of rows keeps itself. `scope` is what the address adds: another month or cost centre. Whatever changes
 * the rows leads back to the first page; whatever changes the page drops the selection for good. `columnsOf` is what the
 * columns follow: nobody can ask for an order by one that has gone.
 */
export function useRowQuery(scope: string, { onlyFree = false, columnsOf = '' } = {}) {
  const [choices, setChoices] = useState<Choices>(() => ({ ...FIRST, onlyFree }));
  const [sorted, setSorted] = useState({ sort: FIRST_SORT, of: columnsOf });
  const sort = sorted.of === columnsOf ? sorted.sort : FIRST_SORT;
  const [searchInput, setSearchInput] = useState('');
  const search = useTyped(searchInput.trim());
  const query = useMemo((): RowQuery => ({ ...choices, sort, search }), [choices, sort, search]);
  const [paged, setPaged] = useState<Page & { of: string }>({ pageIndex: 0, pageSize: 20, of: '' });

  const rowsOf = JSON.stringify([scope, query]);
  const page = paged.of === rowsOf ? paged : { ...paged, of: rowsOf, pageIndex: 0 };
  if (page !== paged) setPaged(page);
  const [selection, setSelection] = useKeyedState(`${rowsOf}${page.pageIndex}/${page.pageSize}`, NOTHING);

  const change = (part: Partial<Choices>) => setChoices(current => ({ ...current, ...part }));
  return {
    query,
    change,
    /** Once more by the same turns the order round. */
    sortBy: (by: string) =>
      setSorted({ sort: { by, desc: sort.by === by ? !sort.desc : by === FIRST_SORT.by }, of: columnsOf }),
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
    select: (ids: ReadonlySet<string>, all = false) => setSelection({ ids, all }),
    clearSelection: () => setSelection(NOTHING),
  };
}

export type RowState = ReturnType<typeof useRowQuery>;
