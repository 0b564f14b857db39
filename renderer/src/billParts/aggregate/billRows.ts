import type { ABill, BillGroup, BillMoney, Metric } from '#common/billRecords.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { sumMoney } from '#common/mergeBills.ts';
import { EPSILON } from '#common/money.ts';

/** Whether there is anything to tell of a bill: credits may have paid all that was invoiced. */
export const hasCosts = (money: Partial<Pick<BillMoney, Metric>>): boolean =>
  [money.payment, money.invoice].some(amounts => Math.abs(amounts?.curr?.total ?? 0) > EPSILON);

/** What the accounts of one provider cost. */
export interface ProviderRow {
  type: string;
  bills: ABill[];
  money: BillMoney;
}

/** What one service of one provider cost, over all accounts that use it. */
export interface ServiceRow {
  type: string;
  service: string;
  /** The dearest account first. */
  parts: { bill: ABill; group: BillGroup }[];
  money: BillMoney;
}

/** Where nothing is posted yet, nobody has paid nothing. */
const isPosted = ({ noData }: ABill) => !noData;

export const providerRows = (accounts: readonly ABill[]): ProviderRow[] =>
  Array.from(
    Map.groupBy(accounts.filter(isPosted), ({ type }) => type || 'unknown'),
    ([type, bills]) => ({ type, bills, money: sumMoney(bills) }),
  );

export function serviceRows(accounts: readonly ABill[]): ServiceRow[] {
  const parts = accounts.filter(isPosted).flatMap(bill => (bill.groups ?? []).map(group => ({ bill, group })));
  const services = Map.groupBy(parts, ({ bill, group }) => `${bill.type} ${groupKeyLabel(group.groupKey)}`);
  return Array.from(services.values(), found => ({
    type: found[0]!.bill.type,
    service: groupKeyLabel(found[0]!.group.groupKey),
    parts: found.toSorted((one, other) => other.group.payment.curr.total - one.group.payment.curr.total),
    money: sumMoney(found.map(({ group }) => group)),
  }));
}
