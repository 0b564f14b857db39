import type { RowData } from '@tanstack/react-table';
import { isFilterActive } from './isFilterActive.ts';
import type { TableColumn } from './useTableModel.ts';

/** How a column is filtered. One whose choices come from the rows has none without rows, but may still be filtered. */
export function filterVariantOf<Data extends RowData>(
  column: Pick<TableColumn<Data>, 'columnDef' | 'getFilterValue'>,
): 'select' | 'multiSelect' | 'range' | undefined {
  return column.columnDef.meta?.filterVariant ?? (isFilterActive(column) ? 'multiSelect' : undefined);
}
