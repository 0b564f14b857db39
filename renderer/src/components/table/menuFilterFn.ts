import { multiSelectFilterFn } from './multiSelectFilterFn.ts';
import { rangeFilterFn } from './rangeFilterFn.ts';

type FilteredRow = Parameters<typeof rangeFilterFn>[0];
type Range = [number | null, number | null];

const isBound = (value: unknown) => value === null || typeof value === 'number';

/**
 * What a column that names no filter function is filtered by: whatever the filter menu can set. The engine's own choice
 * would take a part of the text for the whole, so that "Azure" also finds "Azure China".
 */
export function menuFilterFn(row: FilteredRow, columnId: string, value: unknown): boolean {
  if (!Array.isArray(value)) return String(row.getValue(columnId)) === String(value);
  return value.length === 2 && value.every(isBound)
    ? rangeFilterFn(row, columnId, value as Range)
    : multiSelectFilterFn(row, columnId, value as string[]);
}
