interface FilteredRow {
  getValue: (columnId: string) => unknown;
}

/** Keeps the numbers between two bounds, both included; null is an open end. */
export function rangeFilterFn(
  row: FilteredRow,
  columnId: string,
  [min, max]: readonly [number | null, number | null] = [null, null],
): boolean {
  if (min === null && max === null) return true;
  const value = Number(row.getValue(columnId));
  if (Number.isNaN(value)) return false;
  return (min === null || value >= min) && (max === null || value <= max);
}
