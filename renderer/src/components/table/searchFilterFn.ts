import { normalizeSearchQuery } from '../normalizeSearchQuery.ts';

const search = { resolveFilterValue: (query: unknown) => normalizeSearchQuery(String(query)) };

/** An amount is shown rounded, with its currency's sign and with commas. */
const digitsOf = (query: string) => query.replace(/[\p{Sc},]/gu, '');
const AMOUNT = /^-?\p{Sc}?\d[\d,]*(\.\d*)?$/u;

/** The search of a table whose rows are found by a text of their own, not by what their columns show. */
export function searchFilterFn<Row>(textOf: (row: Row) => string) {
  const matches = (row: { original: Row }, _columnId: string, query: string) => {
    const text = textOf(row.original).toLowerCase();
    return text.includes(query) || (AMOUNT.test(query) && text.includes(digitsOf(query)));
  };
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
    const digits = digitsOf(query);
    return digits !== '' && value.toFixed(2).includes(digits);
  },
  search,
);
