import type { InventoryResource } from '#common/inventoryRecords.ts';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { NoFact } from '../cells/NoFact.tsx';

interface FactColumn<Row> {
  id: string;
  header: string;
  /** Nothing where the row doesn't say. */
  text: (row: Row) => string | undefined;
  /** In pixels. */
  size?: number;
  /** In pixels; longer texts are cut off. */
  maxWidth?: number;
  align?: 'right';
  sortable?: boolean;
}

/** A column with one plain fact of a resource. */
export function factColumn<Row extends InventoryResource>({
  id,
  header,
  text,
  size = 95,
  maxWidth,
  align,
  sortable = false,
}: FactColumn<Row>) {
  return tableColumns<Row>().accessor(text, {
    id,
    header,
    size,
    enableSorting: sortable,
    // These are numbers written out: like the table's other amounts, the largest come first.
    ...(align && { sortDescFirst: true }),
    ...(align && { meta: { align } }),
    cell: ({ row }) => {
      const fact = text(row.original);
      if (!fact) return <NoFact />;
      return maxWidth ? (
        <span className="block truncate" style={{ maxWidth }} title={fact}>
          {fact}
        </span>
      ) : (
        fact
      );
    },
  });
}
