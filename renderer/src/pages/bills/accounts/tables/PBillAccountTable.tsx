import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ABill } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';
import { ABillMonthDetailPanel } from '../../history/ABillMonthDetailPanel.tsx';
import { type BillsTableProps, BillRowsTable } from '../../aggregate/BillRowsTable.tsx';

/** The accounts of a bill. */
export function PBillAccountTable({
  accounts,
  currency,
  toolbar = true,
  ...refresh
}: BillsTableProps<ABill> & { toolbar?: boolean }) {
  const { t } = useTranslation('bills');
  const rows = useMemo(
    () =>
      accounts.map(bill => ({
        id: bill.id,
        type: bill.type,
        name: bill.name,
        sub: bill.id,
        money: bill,
        canExpand: bill.payment.curr.total > EPSILON,
        bill,
      })),
    [accounts],
  );
  return (
    <BillRowsTable
      {...refresh}
      rows={rows}
      toolbar={toolbar}
      heading={t('pbill.account')}
      currency={currency}
      searchPlaceholder={t('pbill.searchAccounts')}
      empty={t('pbill.noAccounts')}
      renderDetail={({ bill }) => (
        <ABillMonthDetailPanel
          account={bill}
          groupBy={bill.groupBy || 'service'}
          abill={bill}
          currency={currency}
          isExpanded
          filterDimensions={[]}
        />
      )}
    />
  );
}
