import { normalizeSearchQuery } from '../normalizeSearchQuery.ts';

const search = { resolveFilterValue: (query: unknown) => normalizeSearchQuery(String(query)) };

/** Some currencies have letters in their signs: "chf 12.50" and "r$12.50" are amounts, "vm 12" is a name. */
const LETTERS = /^(-?)(?:\p{L}{1,3}\s|\p{L}{1,2}(?=\p{Sc}))(?=[\p{Sc}\d,]+\.\d\d$)/u;
/** An amount is shown rounded, with its currency's sign and with commas. Input methods of East Asia write all that in wide signs. */
const digitsOf = (query: string) =>
  query
    .normalize('NFKC')
    .replace(LETTERS, '$1')
    .replace(/[\p{Sc},]/gu, '');
const AMOUNT = /^-?\d+(\.\d*)?$/;

/** The search of a table whose rows are found by a text of their own, not by what their columns show. */
export function searchFilterFn<Row>(textOf: (row: Row) => string) {
  const matches = (row: { original: Row }, _columnId: string, query: string) => {
    const text = textOf(row.original).toLowerCase();
    const digits = digitsOf(query);
    return text.includes(query) || (AMOUNT.test(digits) && text.includes(digits));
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
