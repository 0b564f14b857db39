import type { TFunction } from 'i18next';
import type { ResourceBillSummary } from '#common/billRecords.ts';
import type { GroupDimension } from '#page/api/accountBillCalls.ts';
import { type TableColumnDef, tableColumns } from '#page/components/table/useTableModel.ts';
import { dimensionColumns } from '#page/components/table/dimensionColumns.tsx';
import { TwoLines } from '#page/components/table/TwoLines.tsx';

interface ResourceColumnsOptions {
  /** Looks up the namespace "bills". */
  t: TFunction<'bills'>;
  /** The first of them names the dimensions. */
  summaries: readonly ResourceBillSummary[];
  /** The values to filter by; without resources also the dimensions. */
  dimensions: readonly GroupDimension[];
  /** By default each line's own. */
  accountType?: string | undefined;
}

const column = tableColumns<ResourceBillSummary>();

/** What tells resources apart in a table: their id and their dimensions. */
export function resourceColumns({
  t,
  summaries,
  dimensions,
  accountType,
}: ResourceColumnsOptions): TableColumnDef<ResourceBillSummary>[] {
  const own = summaries[0]?.dimList;
  const dims = own?.length ? own : dimensions;
  return [
    column.accessor(({ resourceId, alias }) => `${resourceId} ${alias}`, {
      id: 'resourceId',
      header: t('bills:detail.resourceId'),
      enableSorting: false,
      enableHiding: false,
      cell: ({ row: { original } }) => <TwoLines identifier first={original.resourceId} second={original.alias} />,
      meta: { cellClassName: 'min-w-52' },
    }),
    ...dimensionColumns<ResourceBillSummary>({
      names: dims.map(({ groupBy }) => groupBy),
      cellClassName: 'max-w-[max(6.5rem,16cqw_-_83px)]',
      dimsOf: row => row.dimList,
      accountTypeOf: row => accountType || row.accountType,
      valuesOf: name => (dimensions.find(({ groupBy }) => groupBy === name)?.groups ?? []).map(({ key }) => key),
    }),
  ];
}
