/*
 * Shows a resource's bills, ten to a page, with the period and the amounts of each. A bill with
 * charge items can be unfolded, which renders a compact RBillChargeItemTable below its row.
 * Loading, error and retry are handed on to DataTable.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Granularity, RBill } from '#common/billRecords.ts';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { expandColumn } from '#page/components/table/expandColumn.tsx';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { moneyColumns } from '#page/components/table/moneyColumns.tsx';
import { RBillChargeItemTable } from './RBillChargeItemTable.tsx';
import { RBillInvoiceEstCell } from './RBillInvoiceEstCell.tsx';

interface RBillHistoryTableProps {
  history: RBill[];
  /** Of rows that name none. */
  currency: string;
  /**
   * Decides how much of the timestamp is shown and how its column is headed: 2026-11-03 by day,
   * 2026-11 by month.
   */
  view: Granularity;
  loading?: boolean;
  error?: string | null | undefined;
  onRetry?: (() => unknown) | undefined;
  emptyMessage?: string;
}

const column = tableColumns<RBill>();

/** A resource's bills, each of which unfolds into its charge items. */
export function RBillHistoryTable({
  history,
  currency,
  view,
  loading = false,
  error,
  onRetry,
  emptyMessage,
}: RBillHistoryTableProps) {
  const { t } = useTranslation('bills');
  const columns = useMemo<TableColumnDef<RBill>[]>(
    () => [
      expandColumn<RBill>(),
      column.accessor(({ timestamp }) => timestamp.slice(0, view === 'daily' ? 10 : 7), {
        id: 'period',
        header: t(view === 'daily' ? 'detail.billingDay' : 'detail.billingCycle'),
        meta: { cellClassName: 'tnum' },
      }),
      ...moneyColumns<RBill>({
        t,
        currency,
        // The bill carries its amounts itself, unlike a charge item line, which holds them under
        // bill.
        moneyOf: row => row,
        withChange: false,
        // Replaces the invoice cell alone; the other money cells stay as moneyColumns made them.
        wrap: (id, cell, row) => (id === 'invoice' ? <RBillInvoiceEstCell row={row} currency={currency} /> : cell),
      }),
    ],
    [t, currency, view],
  );
  const table = useTableModel<RBill>({
    data: history,
    columns,
    enableSorting: false,
    initialState: { pagination: { pageIndex: 0, pageSize: 10 } },
    // Ties an unfolded row to its bill rather than to its position, so it stays with that bill
    // when the history changes. This needs timestamps that differ within one history.
    getRowId: ({ timestamp }) => timestamp,
    // Neither a missing nor an empty list can be unfolded, so the details don't open on an empty
    // table.
    getRowCanExpand: ({ original }) => Boolean(original.chargeItems?.length),
  });
  // In the details the bill's own currency comes first, and the table's steps in where that is
  // missing or empty.
  return (
    <div className="min-w-0 overflow-clip rounded-card border border-border bg-card">
      <DataTable
        table={table}
        loading={loading}
        error={error}
        onRetry={onRetry}
        emptyMessage={emptyMessage ?? t('detail.noHistory')}
        renderDetailPanel={({ row: { original } }) => (
          <div className="px-4 pb-3">
            <RBillChargeItemTable compact items={original.chargeItems ?? []} currency={original.currency || currency} />
          </div>
        )}
        footer={<DataTablePagination table={table} />}
      />
    </div>
  );
}
