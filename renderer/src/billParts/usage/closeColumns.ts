import type { RowData } from '@tanstack/react-table';
import { cn } from '#page/components/classNames.ts';
import type { TableColumnDef } from '#page/components/table/useTableModel.ts';

const TEXT = 'px-2 first:pl-3 last:pr-6';
/** The sort mark needs its place behind the heading. */
const FIGURES = 'pr-3 pl-1 last:pr-6';

/** Has the columns of a table with many of them stand closer together, so that more of them are in sight. */
export function closeColumns<Row extends RowData>(columns: readonly TableColumnDef<Row>[]): TableColumnDef<Row>[] {
  return columns.map(column => {
    const space = column.meta?.align === 'right' ? FIGURES : TEXT;
    return {
      ...column,
      meta: {
        ...column.meta,
        headerClassName: cn(space, column.meta?.headerClassName),
        cellClassName: cn(space, column.meta?.cellClassName),
      },
    };
  });
}
