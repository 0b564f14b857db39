import { Pencil, Plus } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { ABill } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { shiftMonth } from '#common/period.ts';
import { useABillData } from '#page/api/useABillData.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { RawBillFormModal } from './rawBills/RawBillFormModal.tsx';

/** How many months back amounts are listed, the current one included. */
const MONTHS = 24;
const PAGE_SIZES = [12, 24, 50];
const NO_BILLS: ABill[] = [];

const column = tableColumns<ABill>();
const invoiceOf = ({ invoice }: ABill) => invoice?.curr?.total ?? 0;
const paymentOf = ({ payment }: ABill) => payment?.curr?.total ?? 0;
const search = searchFilterFn<ABill>(bill => [bill.timestamp, invoiceOf(bill), paymentOf(bill)].join('\n'));

/** The monthly amounts of an account whose bills are entered by hand. */
export function CustomBillEditSection({ account }: { account: ProvAccount }) {
  const { t } = useTranslation('bills');
  const end = useCurrentMonth();
  const read = useABillData(account.id, {
    granularity: 'monthly',
    groupBy: 'total',
    timePeriod: { start: shiftMonth(end, 1 - MONTHS).slice(0, 7), end },
    includes: { dimensions: [] },
    toCurrency: '',
  });
  const bills = read.data ?? NO_BILLS;
  /** Without a bill it adds a month. */
  const [form, setForm] = useState<{ bill?: ABill }>();

  const columns = useMemo<TableColumnDef<ABill>[]>(
    () => [
      column.accessor('timestamp', {
        id: 'month',
        header: t('management.billingCycle'),
        meta: { cellClassName: 'tnum' },
      }),
      column.accessor(invoiceOf, {
        id: 'invoice',
        header: t('groupTable.invoice'),
        size: 180,
        meta: { align: 'right', cellClassName: 'text-muted-foreground' },
        cell: ({ getValue, row }) => <MoneyFigures text={formatCurrency(getValue(), row.original.currency)} />,
      }),
      column.accessor(paymentOf, {
        id: 'payment',
        header: t('groupTable.payment'),
        size: 180,
        meta: { align: 'right' },
        cell: ({ getValue, row: { original } }) => (
          <span className={cn('font-medium', original.payment?.curr?.overridden && 'text-warning-ink')}>
            <MoneyFigures text={formatCurrency(getValue(), original.currency)} />
          </span>
        ),
      }),
      column.display({
        id: 'actions',
        header: '',
        enableSorting: false,
        enableHiding: false,
        size: 72,
        meta: { align: 'right' },
        cell: ({ row: { original: bill } }) => (
          <IconButton label={t('management.rawBill.edit')} onClick={() => setForm({ bill })}>
            <Pencil aria-hidden />
          </IconButton>
        ),
      }),
    ],
    [t],
  );
  const table = useTableModel({
    data: bills,
    columns,
    getRowId: ({ timestamp }) => timestamp,
    initialState: {
      pagination: { pageIndex: 0, pageSize: PAGE_SIZES[0]! },
      sorting: [{ id: 'month', desc: true }],
    },
    globalFilterFn: search,
    getColumnCanGlobalFilter: ({ id }) => id === 'month',
    autoResetPageIndex: false,
  });
  return (
    <section className="min-w-0 rounded-card border border-border bg-card">
      <div className="border-b border-rule px-4 py-2.5">
        <h2 className="text-title font-semibold">{t('management.rawBill.title')}</h2>
        <p className="text-caption text-muted-foreground">{t('management.rawBill.desc')}</p>
      </div>
      <DataTable
        table={table}
        toolbar
        enableSorting
        loading={read.loading}
        error={read.cause}
        emptyMessage={t('management.noData')}
        onRefresh={read.refresh}
        refreshing={read.refreshing}
        toolbarExtra={
          <Button size="sm" className="ml-2" onClick={() => setForm({})}>
            <Plus aria-hidden />
            {t('management.rawBill.add')}
          </Button>
        }
        footer={<DataTablePagination table={table} pageSizeOptions={PAGE_SIZES} />}
      />
      {form && (
        <RawBillFormModal
          accountId={account.id}
          bills={bills}
          bill={form.bill}
          onClose={() => setForm(undefined)}
          onSaved={read.refresh}
        />
      )}
    </section>
  );
}
