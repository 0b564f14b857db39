/*
 * Flattens charge items into lines and shows them in a paged table that can't be sorted. The lines
 * and the columns are memoized and go into one table model, which the table and its pagination
 * share. RBillHistoryTable uses the compact form for the details of an unfolded bill.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ChargeItem } from '#common/billRecords.ts';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { type ChargeItemLine, flattenChargeItemElements } from './flattenChargeItemElements.ts';
import { moneyColumns } from '#page/components/table/moneyColumns.tsx';
import { PINNED_LAST } from '#page/components/table/pinned.ts';
import { UnitStack } from '#page/components/table/UnitStack.tsx';
import { TwoLines } from '#page/components/table/TwoLines.tsx';

interface RBillChargeItemTableProps {
  items: readonly ChargeItem[];
  /** Of lines that name none. */
  currency: string;
  /** Shorter pages, for a row's details. */
  compact?: boolean;
}

const COMPACT_SIZE = 5;
/**
 * Holds both page sizes the table can start with, 5 when compact and 10 otherwise.
 */
const PAGE_SIZES = [5, 10, 20];
const column = tableColumns<ChargeItemLine>();

/** What a resource was charged for, with prices, quantities and amounts. */
export function RBillChargeItemTable({ items, currency, compact = false }: RBillChargeItemTableProps) {
  const { t } = useTranslation('bills');
  // Keeps the same array between renders as long as items is the same, so a caller that builds a
  // new array each time has the lines flattened again each time.
  const data = useMemo(() => flattenChargeItemElements(items), [items]);
  const columns = useMemo<TableColumnDef<ChargeItemLine>[]>(
    () => [
      column.accessor('name', {
        id: 'chargeItem',
        header: t('detail.chargeItem'),
        cell: ({ row: { original } }) => <TwoLines first={original.name} second={original.chargeType} />,
        meta: { cellClassName: 'min-w-52' },
      }),
      column.display({
        id: 'attr',
        header: t('usage.attributes'),
        cell: ({ row: { original } }) => {
          // Empty parts go before the two are placed, so a line without a region shows its spec on
          // the first row instead of leaving a gap.
          const [first, second] = [original.regionName, original.spec].filter(Boolean);
          return first && <TwoLines first={first} second={second} />;
        },
        meta: { cellClassName: 'max-w-56' },
      }),
      column.display({
        id: 'price',
        header: t('detail.price'),
        cell: ({ row: { original } }) => <UnitStack units={original.priceByUnit ?? []} />,
        meta: { align: 'right' },
      }),
      column.display({
        id: 'usage',
        header: t('usage.usage'),
        cell: ({ row: { original } }) => {
          // The length is checked because an empty list is truthy and would otherwise hide the
          // running period.
          const used = original.usageByUnit?.length ? original.usageByUnit : original.runningPeriodByUnit;
          return <UnitStack units={used ?? []} withDelta />;
        },
        meta: { align: 'right' },
      }),
      ...moneyColumns<ChargeItemLine>({ t, currency, moneyOf: line => line.bill, meta: { payment: PINNED_LAST } }),
    ],
    [t, currency],
  );
  const table = useTableModel<ChargeItemLine>({
    data,
    columns,
    enableSorting: false,
    initialState: { pagination: { pageIndex: 0, pageSize: compact ? COMPACT_SIZE : 10 } },
  });

  // Has to come after the hooks, which must run in the same order on every render, with or without
  // lines.
  if (!data.length) return <p className="py-2 text-muted-foreground">{t('usage.empty')}</p>;
  // A compact table with 5 lines fits on one page and has no footer; with 6 it gets one. The full
  // table has it at any length, so the page size can be changed there.
  const paged = !compact || data.length > COMPACT_SIZE;
  return (
    <div className="min-w-0 overflow-clip rounded-card border border-border bg-card">
      <DataTable table={table} footer={paged && <DataTablePagination table={table} pageSizeOptions={PAGE_SIZES} />} />
    </div>
  );
}
