import { multiSelectFilterFn } from './multiSelectFilterFn.ts';
import { rangeFilterFn } from './rangeFilterFn.ts';

type FilteredRow = Parameters<typeof rangeFilterFn>[0];
type Range = [number | null, number | null];

const isBound = (value: unknown) => value === null || typeof value === 'number';

/** Whether a column is filtered by what lies between two numbers. */
export const isRange = (value: unknown): value is Range =>
  Array.isArray(value) && value.length === 2 && value.every(isBound);

/**
 * What a column that names no filter function is filtered by: whatever the filter menu can set. The engine's own choice
 * would take a part of the text for the whole, so that "Azure" also finds "Azure China".
 */
export function menuFilterFn(row: FilteredRow, columnId: string, value: unknown): boolean {
  if (!Array.isArray(value)) return String(row.getValue(columnId)) === String(value);
  return isRange(value) ? rangeFilterFn(row, columnId, value) : multiSelectFilterFn(row, columnId, value as string[]);
}
