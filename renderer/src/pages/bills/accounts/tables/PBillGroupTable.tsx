import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ABill } from '#common/billRecords.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { billTotals } from '#page/components/table/billTotals.ts';
import { BillAccountSelector } from '../../controls/BillAccountSelector.tsx';
import { BillScopeBar } from '../../controls/BillScopeBar.tsx';
import { ABillGroupDetailPanel } from '../../slice/ABillGroupDetailPanel.tsx';
import { type ServiceRow, serviceRows } from '../../aggregate/billRows.ts';
import { type BillsTableProps, BillRowsTable } from '../../aggregate/BillRowsTable.tsx';

/** The services of a bill over all accounts. */
export function PBillGroupTable({ accounts, currency }: BillsTableProps<ABill>) {
  const { t } = useTranslation('bills');
  const rows = useMemo(
    () =>
      serviceRows(accounts).map(row => ({
        ...row,
        id: `${row.type} ${row.service}`,
        name: row.service,
        canExpand: true,
      })),
    [accounts],
  );
  return (
    <BillRowsTable
      rows={rows}
      heading={t('pbill.group')}
      currency={currency}
      searchPlaceholder={t('pbill.searchGroups')}
      empty={t('pbill.noGroups')}
      renderDetail={({ parts }) => <GroupAccountDetail parts={parts} currency={currency} />}
    />
  );
}

/** One service: drilled into over all its accounts, and from all sides for one of them. */
function GroupAccountDetail({ parts, currency }: Pick<ServiceRow, 'parts'> & { currency: string }) {
  const [picked, setPicked] = useState('');
  const { bill, group } = parts.find(part => part.bill.id === picked) ?? parts[0]!;
  const { invoice, coupon, payment } = billTotals(group);
  return (
    <ABillGroupDetailPanel
      accountId={bill.id}
      accountType={bill.type}
      groupBy={bill.groupBy || 'service'}
      group={group}
      abill={bill}
      currency={currency}
      isExpanded
      filterDimensions={[]}
      drillAccounts={parts.map(part => ({
        accountId: part.bill.id,
        accountName: part.bill.name || part.bill.id,
        accountType: part.bill.type,
        rows: part.group.rows ?? [],
        invoice: part.group.invoice.curr.total,
        payment: part.group.payment.curr.total,
      }))}
      actions={
        <BillScopeBar currency={currency} metrics={{ invoice: invoice.curr, coupon, payment: payment.curr }}>
          <BillAccountSelector
            value={bill.id}
            onChange={setPicked}
            options={parts.map(part => ({
              value: part.bill.id,
              label: (
                <span className="flex min-w-0 items-center gap-2">
                  <ProviderLogo type={part.bill.type} size="xs" />
                  <span className="truncate">{part.bill.name || part.bill.id}</span>
                </span>
              ),
            }))}
          />
        </BillScopeBar>
      }
    />
  );
}
