import { normalizeSearchQuery } from '../normalizeSearchQuery.ts';
/** The search of a table whose rows are found by a text of their own, not by what their columns show. */
export function searchFilterFn<Row>(textOf: (row: Row) => string) {
  const matches = (row: { original: Row }, _columnId: string, query: string) =>
    textOf(row.original).toLowerCase().includes(query);
  return Object.assign(matches, { resolveFilterValue: (query: unknown) => normalizeSearchQuery(String(query)) });
}
