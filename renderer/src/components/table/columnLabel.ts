import type { RowData } from '@tanstack/react-table';
import type { TableColumn } from './useTableModel.ts';

/** A column's name in menus and for screen readers. */
export function columnLabel<Data extends RowData>({ columnDef, id }: TableColumn<Data>): string {
  if (columnDef.meta?.label) return columnDef.meta.label;
  return typeof columnDef.header === 'string' && columnDef.header ? columnDef.header : id;
}
