/*
 * Draws a single button under a dividing line; clicking it sets the filter value to undefined,
 * which the table engine takes as having no filter.
 */
import type { RowData } from '@tanstack/react-table';
import { menuEntry } from './menuEntry.ts';
import type { TableColumn } from './useTableModel.ts';

/** Takes a column's filter away. */
export function ClearRow<Data extends RowData>({ column, label }: { column: TableColumn<Data>; label: string }) {
  return (
    <div className="border-t border-rule p-1">
      <button type="button" className={menuEntry('justify-center')} onClick={() => column.setFilterValue(undefined)}>
        {label}
      </button>
    </div>
  );
}
