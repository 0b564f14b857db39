import type { ABill, BillMoney } from '#common/billRecords.ts';
import type { ServiceRow } from '#page/billParts/aggregate/billRows.ts';
import { distinctNames } from '#common/distinctNames.ts';
import type { DrillAccount } from '#page/billParts/slice/DrillAccount.ts';

interface DrilledBill {
  bill: Pick<ABill, 'id' | 'name' | 'type' | 'noData'>;
  rows: DrillAccount['rows'];
  /** That of its bill, or of what the drill covers of it. */
  money: Pick<BillMoney, 'invoice' | 'payment'>;
}

/** Accounts as a drill over several takes them. One without a bill would seem to have cost nothing. */
export function drillAccounts(bills: readonly DrilledBill[]): DrillAccount[] {
  const names = distinctNames(bills.map(({ bill }) => bill));
  const billed = bills.filter(({ bill }) => !bill.noData);
  return billed.map(({ bill, rows, money: { invoice, payment } }) => ({
    accountId: bill.id,
    accountName: names.get(bill.id)!,
    accountType: bill.type,
    rows,
    invoice: invoice.curr.total,
    payment: payment.curr.total,
  }));
}

/** The accounts that share a service. */
export const drillParts = (parts: ServiceRow['parts']): DrillAccount[] =>
  drillAccounts(parts.map(({ bill, group }) => ({ bill, rows: group.rows ?? [], money: group })));
