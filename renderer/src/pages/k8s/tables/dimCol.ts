import { multiSelectFilterFn } from '#page/components/table/multiSelectFilterFn.ts';
import { type TableColumnDef, tableColumns } from '#page/components/table/useTableModel.ts';

/** A column that shows one of a row's texts and filters by it. Muted where something else names the row. */
export function dimCol<Id extends string, Row extends Record<Id, string>>(
  id: Id,
  header: string,
  { muted = true } = {},
): TableColumnDef<Row> {
  return tableColumns<Row>().accessor(row => row[id], {
    id,
    header,
    filterFn: multiSelectFilterFn,
    meta: { filterVariant: 'multiSelect', ...(muted && { cellClassName: 'text-muted-foreground' }) },
  });
}
