import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ABill } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';
import { providerName } from '#page/config/providers.ts';
import { providerRows } from '../../aggregate/billRows.ts';
import { type BillsTableProps, BillRowsTable } from '../../aggregate/BillRowsTable.tsx';
import { PBillAccountTable } from './PBillAccountTable.tsx';

/** The cloud providers of a bill, each with its accounts. */
export function PBillProviderTable({ accounts, currency, ...refresh }: BillsTableProps<ABill>) {
  const { t } = useTranslation('bills');
  const rows = useMemo(
    () =>
      providerRows(accounts).map(({ type, bills, money }) => ({
        id: type,
        type,
        name: providerName(type),
        sub: t('pbill.fleetAccountCount', { count: bills.length }),
        money,
        canExpand: money.payment.curr.total > EPSILON,
        bills,
      })),
    [accounts, t],
  );
  return (
    <BillRowsTable
      {...refresh}
      rows={rows}
      heading={t('pbill.provider')}
      currency={currency}
      empty={t('pbill.noAccounts')}
      renderDetail={({ bills }) => <PBillAccountTable toolbar={false} accounts={bills} currency={currency} />}
    />
  );
}
