/*
 * Tells whether a column's filter value holds anything; a list does when one entry is set, so
 * [null, null] doesn't count but [0, null] does.
 */
import type { RowData } from '@tanstack/react-table';
import type { TableColumn } from './useTableModel.ts';

const isSet = (value: unknown) => value !== null && value !== undefined && value !== '';

export function isFilterActive<Data extends RowData>(column: Pick<TableColumn<Data>, 'getFilterValue'>): boolean {
  const value = column.getFilterValue();
  return Array.isArray(value) ? value.some(isSet) : isSet(value);
}
