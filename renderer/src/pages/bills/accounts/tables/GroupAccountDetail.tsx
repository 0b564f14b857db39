import { useState } from 'react';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { billTotals } from '#page/components/table/billTotals.ts';
import type { ServiceRow } from '../../aggregate/billRows.ts';
import { BillAccountSelector } from '../../controls/BillAccountSelector.tsx';
import { BillScopeBar } from '../../controls/BillScopeBar.tsx';
import { ABillGroupDetailPanel } from '../../slice/ABillGroupDetailPanel.tsx';

interface GroupAccountDetailProps extends Pick<ServiceRow, 'parts'> {
  currency: string;
  /** The drill covers the picked account alone. */
  singleDrill?: boolean;
}

/** One group of several accounts' bills, from all sides for one of them. */
export function GroupAccountDetail({ parts, currency, singleDrill = false }: GroupAccountDetailProps) {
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
      {...(!singleDrill && {
        drillAccounts: parts.map(part => ({
          accountId: part.bill.id,
          accountName: part.bill.name || part.bill.id,
          accountType: part.bill.type,
          rows: part.group.rows ?? [],
          invoice: part.group.invoice.curr.total,
          payment: part.group.payment.curr.total,
        })),
      })}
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
