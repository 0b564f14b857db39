import { tagKeyOf } from '#common/billFilters.ts';
import type { Dimension, List } from '#common/billRecords.ts';
import { groupLabel } from '#page/api/groupLabel.ts';
import { displayKey } from '../displayKey.ts';
import { GroupDimCell } from './GroupDimCell.tsx';
import { type TableColumnDef, tableColumns } from './useTableModel.ts';

interface DimensionColumnsOptions<Row> {
  /** The dimensions, in order. */
  names: readonly string[];
  /** Stands before a dimension in the column's id. */
  prefix?: string;
  dimsOf: (row: Row) => List<Dimension> | undefined;
  accountTypeOf: (row: Row) => string;
  /** The values to choose from; absent: those of the loaded rows. */
  valuesOf?: ((name: string) => readonly string[] | undefined) | undefined;
  sortable?: boolean;
  /** Where it sets a greatest width, the amounts beside long values find room. */
  cellClassName?: string;
}

/** One column for each dimension of the rows. */
export function dimensionColumns<Row extends object>({
  names,
  prefix = '',
  dimsOf,
  accountTypeOf,
  valuesOf,
  sortable = true,
  cellClassName,
}: DimensionColumnsOptions<Row>): TableColumnDef<Row>[] {
  const column = tableColumns<Row>();
  return names.map(name => {
    const dimOf = (row: Row) => dimsOf(row)?.find(({ groupBy }) => groupBy === name);
    const values = valuesOf?.(name);
    return column.accessor(row => dimOf(row)?.groupKey?.key ?? '', {
      id: prefix + name,
      header: tagKeyOf(name) === undefined ? groupLabel(name) : name,
      enableSorting: sortable,
      cell: ({ row: { original } }) => <GroupDimCell dim={dimOf(original)} accountType={accountTypeOf(original)} />,
      meta: {
        filterVariant: 'multiSelect',
        filterOptions: values?.map(value => ({ value, label: displayKey(name, value) || '—' })),
        // Capitals would make another key of a tag's.
        headerClassName: name.includes('::') ? 'normal-case [&_button]:normal-case' : undefined,
        cellClassName,
      },
    });
  });
}
