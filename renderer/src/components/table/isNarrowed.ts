import type { RowData } from '@tanstack/react-table';
import { isFilterActive } from './isFilterActive.ts';
import type { TableModel } from './useTableModel.ts';

/** Whether the user searches or filters: without a row there is then no match, which says nothing about the data. */
export function isNarrowed<Data extends RowData>(table: TableModel<Data>, search?: string): boolean {
  const wanted = search ?? String(table.state.globalFilter ?? '');
  return wanted.trim() !== '' || table.getAllLeafColumns().some(isFilterActive);
}
