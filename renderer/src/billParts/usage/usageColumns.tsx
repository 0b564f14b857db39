/*
 * Builds the columns of a charge item table: the item, its dimensions, price and usage, then
 * money. Rows and periods come from one model, whose facets and ranges also fill the column
 * filters. Quantity and money cells share one hover that shows their value in single periods, and
 * the finished list passes through closeColumns for its spacing.
 */
import type { TFunction } from 'i18next';
import type { ReactNode } from 'react';
import type { Granularity, UsageGroup, UsagePeriod } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { PeriodHover } from '#page/components/charts/PeriodHover.tsx';
import { multiSelectFilterFn } from '#page/components/table/multiSelectFilterFn.ts';
import { type TableColumnDef, tableColumns } from '#page/components/table/useTableModel.ts';
import { dimensionColumns } from '#page/components/table/dimensionColumns.tsx';
import { moneyColumns } from '#page/components/table/moneyColumns.tsx';
import { PINNED_LAST } from '#page/components/table/pinned.ts';
import { TwoLines } from '#page/components/table/TwoLines.tsx';
import { closeColumns } from './closeColumns.ts';
import { normalizeTs } from './normalizeTs.ts';
import { quantityColumns } from './quantityColumns.tsx';
import type { UsageDetailModel } from './UsageDetailModel.ts';
import { usagePoints } from './usagePoints.ts';

interface UsageColumnsOptions {
  /** Looks up the namespace "bills". */
  t: TFunction<'bills'>;
  /** Names the dimensions by its first row, and the values to filter by. */
  model: UsageDetailModel;
  /**
   * Unit of the range filters, and the fallback for hover amounts where a row's bill names no
   * currency.
   */
  currency: string;
  accountType: string;
  /**
   * Cuts the hover's labels and is handed to the points of a row as well, so both must get the
   * same one.
   */
  granularity: Granularity;
  /** With the period before. */
  compared: boolean;
}

const column = tableColumns<UsageGroup>();

/** The columns of a table of charge items. */
export function usageColumns({
  t,
  model: { rows, periods, facets, ranges },
  currency,
  accountType,
  granularity,
  compared,
}: UsageColumnsOptions): TableColumnDef<UsageGroup>[] {
  // A single period leaves this empty. Timestamps that fall on the same point give one label: by
  // month, 2024-01-01 and 2024-01-15 both become 2024-01.
  const labels = periods.length > 1 ? [...new Set(periods.map(period => normalizeTs(period, granularity)))] : [];
  const hover = (row: UsageGroup, cell: ReactNode, valueOf: (point: UsagePeriod) => string) => (
    <PeriodHover
      periods={labels}
      entries={usagePoints(row, granularity).map(point => ({ month: point.timestamp, value: valueOf(point) }))}
    >
      {cell}
    </PeriodHover>
  );
  // Undefined where the model has no facets for the column, as when whole lists were loaded
  // instead of a page. An empty value keeps itself as the value and only its label is a dash.
  const options = (id: string) => facets?.[id]?.map(value => ({ value, label: value || '—' }));
  const range = (id: string) => ({
    filterVariant: 'range' as const,
    filterUnit: currency,
    filterRange: ranges?.[id],
  });
  // Wraps the complete list, because the spacing depends on the alignment that each column has
  // already set in its meta.
  return closeColumns([
    column.accessor(row => row.chargeItemName || row.chargeItemCode || '', {
      id: 'chargeItem',
      header: t('bills:detail.chargeItem'),
      filterFn: multiSelectFilterFn,
      cell: ({ row: { original } }) => <TwoLines first={original.chargeItemName} second={original.chargeItemCode} />,
      meta: { filterVariant: 'multiSelect', filterOptions: options('chargeItem') },
    }),
    ...dimensionColumns<UsageGroup>({
      names: (rows[0]?.dimList ?? []).map(({ groupBy }) => groupBy),
      prefix: 'dim-',
      cellClassName: 'max-w-[max(5.75rem,16cqw_-_95px)]',
      // Without rows there is no first row to name dimensions, and so no such columns.
      dimsOf: row => row.dimList,
      accountTypeOf: () => accountType,
      valuesOf: name => facets?.[`dim-${name}`],
      sortable: false,
    }),
    ...quantityColumns<UsageGroup>({ t, quantitiesOf: row => row, withDelta: compared, wrap: hover }),
    ...moneyColumns<UsageGroup>({
      t,
      currency,
      moneyOf: row => row.bill,
      withChange: compared,
      meta: { invoice: range('invoice'), payment: { ...range('payment'), ...PINNED_LAST } },
      // The column's id doubles as the field to read from a period, so each id that gets here must
      // be a field of UsagePeriod. Coupon cells stay without a hover.
      wrap: (id, cell, row) =>
        id === 'coupon' ? cell : hover(row, cell, point => formatCurrency(point[id], row.bill?.currency || currency)),
    }),
  ]);
}
