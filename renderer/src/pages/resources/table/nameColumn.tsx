import type { InventoryResource } from '#common/inventoryRecords.ts';
import { tableColumns } from '#page/components/table/useTableModel.ts';

interface NameColumn<Row> {
  id: string;
  header: string;
  title: (row: Row) => string;
  /** Under the title, usually the provider's id. */
  sub: (row: Row) => string | undefined;
  /** In pixels. */
  size: number;
  /** In pixels; longer names are cut off. */
  maxWidth?: number;
}

/** Which resource a row is about: every product's first column. */
export const nameColumn = <Row extends InventoryResource>({
  id,
  header,
  title,
  sub,
  size,
  maxWidth = 200,
}: NameColumn<Row>) =>
  tableColumns<Row>().accessor(title, {
    id,
    header,
    size,
    enableSorting: false,
    enableHiding: false,
    cell: ({ row: { original: row } }) => (
      <span className="flex min-w-0 flex-col leading-4">
        <span className="truncate font-medium" style={{ maxWidth }} title={title(row)}>
          {title(row)}
        </span>
        {sub(row) && (
          <span className="truncate text-[11px] text-muted-foreground" style={{ maxWidth }} title={sub(row)}>
            {sub(row)}
          </span>
        )}
      </span>
    ),
  });
