import type { TFunction } from 'i18next';
import type { ResourceBillSummary } from '#common/billRecords.ts';
import type { ResourceSummaryAnswer } from '#page/api/accountBillCalls.ts';
import { type TableColumnDef, tableColumns } from '#page/components/table/useTableModel.ts';
import { dimensionColumns } from './dimensionColumns.tsx';
import { TwoLines } from './TwoLines.tsx';

interface ResourceColumnsOptions {
  /** Looks up the namespace "bills". */
  t: TFunction<'bills'>;
  /** Names the dimensions and their values. */
  answer: Pick<ResourceSummaryAnswer, 'summaries' | 'dimList'>;
  /** By default each line's own. */
  accountType?: string | undefined;
}

const column = tableColumns<ResourceBillSummary>();

/** What tells resources apart in a table: their id and their dimensions. */
export function resourceColumns({
  t,
  answer: { summaries, dimList },
  accountType,
}: ResourceColumnsOptions): TableColumnDef<ResourceBillSummary>[] {
  const own = summaries?.[0]?.dimList;
  const dims = own?.length ? own : (dimList ?? []);
  return [
    column.accessor(({ resourceId, alias }) => `${resourceId} ${alias}`, {
      id: 'resourceId',
      header: t('detail.resourceId'),
      enableSorting: false,
      enableHiding: false,
      cell: ({ row: { original } }) => <TwoLines first={original.resourceId} second={original.alias} />,
    }),
    ...dimensionColumns<ResourceBillSummary>({
      names: dims.map(({ groupBy }) => groupBy),
      dimsOf: row => row.dimList,
      accountTypeOf: row => accountType || row.accountType,
      valuesOf: name => (dimList?.find(({ groupBy }) => groupBy === name)?.groups ?? []).map(({ key }) => key),
    }),
  ];
}
