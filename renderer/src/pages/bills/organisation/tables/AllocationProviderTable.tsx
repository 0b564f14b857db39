import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { UBillAccount } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { providerName } from '#page/config/providers.ts';

interface AllocationProviderTableProps {
  accounts: readonly UBillAccount[];
  currency: string;
  /** In the table's head. */
  leading?: ReactNode;
}

interface ProviderSum {
  type: string;
  invoice: number;
  payment: number;
}

const column = tableColumns<ProviderSum>();

/** What the accounts of each provider cost together, the dearest first. */
export function AllocationProviderTable({ accounts, currency, leading }: AllocationProviderTableProps) {
  const { t } = useTranslation('bills');
  const data = useMemo(() => providerSums(accounts), [accounts]);
  const columns = useMemo<TableColumnDef<ProviderSum>[]>(
    () => [
      column.accessor('type', {
        header: t('pbill.provider'),
        cell: ({ row: { original } }) => (
          <span className="flex items-center gap-2.5">
            <ProviderLogo type={original.type} />
            {providerName(original.type) || original.type}
          </span>
        ),
      }),
      column.accessor('invoice', {
        header: t('charts.invoice'),
        size: 170,
        meta: { align: 'right' },
        cell: ({ row: { original } }) => formatCurrency(original.invoice, currency),
      }),
      column.accessor('payment', {
        header: t('charts.payment'),
        size: 170,
        meta: { align: 'right' },
        cell: ({ row: { original } }) => (
          <span className="font-semibold">{formatCurrency(original.payment, currency)}</span>
        ),
      }),
    ],
    [t, currency],
  );
  const table = useTableModel({
    data,
    columns,
    enableSorting: false,
    manualPagination: true,
    getRowId: ({ type }) => type,
  });
  return (
    <DataTable
      table={table}
      toolbar
      toolbarLeading={leading}
      enableSearch={false}
      enableColumnVisibility={false}
      emptyMessage={t('allocation.noAccounts')}
    />
  );
}

const providerSums = (accounts: readonly UBillAccount[]): ProviderSum[] =>
  Array.from(
    Map.groupBy(
      accounts.filter(({ noData }) => !noData),
      ({ accountType }) => accountType,
    ),
    ([type, found]) => ({
      type,
      invoice: found.reduce((sum, { invoice }) => sum + (invoice?.curr?.total ?? 0), 0),
      payment: found.reduce((sum, { payment }) => sum + (payment?.curr?.total ?? 0), 0),
    }),
  ).toSorted((one, other) => other.payment - one.payment);
