interface FilteredRow {
  getValue: (columnId: string) => unknown;
}

/** Keeps the rows whose value is one of those chosen; none chosen keeps all. */
export function multiSelectFilterFn(row: FilteredRow, columnId: string, chosen?: readonly string[]): boolean {
  return !chosen?.length || chosen.includes(String(row.getValue(columnId)));
}

/** For cells of several values, a list or a text with commas: one of them is enough. */
export function multiSelectListFilterFn(row: FilteredRow, columnId: string, chosen?: readonly string[]): boolean {
  if (!chosen?.length) return true;
  const value = row.getValue(columnId);
  const values = Array.isArray(value) ? value.map(String) : String(value).split(',');
  return values.some(one => chosen.includes(one));
}
