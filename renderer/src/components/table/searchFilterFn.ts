import { normalizeSearchQuery } from '../normalizeSearchQuery.ts';

const search = { resolveFilterValue: (query: unknown) => normalizeSearchQuery(String(query)) };

/** The search of a table whose rows are found by a text of their own, not by what their columns show. */
export function searchFilterFn<Row>(textOf: (row: Row) => string) {
  const matches = (row: { original: Row }, _columnId: string, query: string) =>
    textOf(row.original).toLowerCase().includes(query);
  return Object.assign(matches, search);
}

/** The search of any other table: one column that holds the text is enough. */
export const cellSearchFilterFn = Object.assign(
  (row: { getValue: (columnId: string) => unknown }, columnId: string, query: string) => {
    // The engine leaves columns out that hold neither.
    const value = row.getValue(columnId) as string | number | null | undefined;
    const text = String(value ?? '').toLowerCase();
    if (text.includes(query)) return true;
    if (typeof value !== 'number') return false;
    // An amount is shown rounded, with its currency's sign and with commas.
    const digits = query.replace(/[\p{Sc},]/gu, '');
    return digits !== '' && value.toFixed(2).includes(digits);
  },
  search,
);
