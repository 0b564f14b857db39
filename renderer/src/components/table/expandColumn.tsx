import type { RowData } from '@tanstack/react-table';
import { DataTableExpandButton } from './DataTableExpandButton.tsx';
import { type TableColumnDef, tableColumns } from './useTableModel.ts';

/** The first column of a table whose rows open into their details. */
export function expandColumn<Row extends RowData>(): TableColumnDef<Row> {
  return tableColumns<Row>().display({
    id: 'expand',
    size: 40,
    enableHiding: false,
    cell: ({ row }) => row.getCanExpand() && <DataTableExpandButton row={row} />,
  });
}
