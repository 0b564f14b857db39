import { byTimestamp } from '#common/byTimestamp.ts';
import type { ABill, BillGroup, BillMoney, List, Metric, PBill, UBill } from '#common/billRecords.ts';
import { childUnits } from '#common/childUnits.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { EPSILON } from '#common/money.ts';
import { round } from '#common/round.ts';
import { providerName } from '#page/config/providers.ts';
import type { PanelChartModel } from './PanelChartModel.ts';

/** What one bill gives to one series. */
interface Part {
  key: string;
  /** Without data nobody knows yet what it cost. */
  bill: Partial<BillMoney> & { noData?: boolean | undefined };
}

interface PeriodBill extends BillMoney {
  timestamp: string;
  noData?: boolean;
}

/** Money is rounded where it is shown: converted amounts that were cut to cents day by day would miss the bill's total. */
export function amountOf({ invoice, payment }: Partial<BillMoney>, metric: Metric = 'payment'): number {
  return (metric === 'invoice' ? invoice : payment)?.curr?.total ?? 0;
}

/** Bills over time, divided into their parts. `partsOf` is absent for the undivided total. */
export function billModel<Bill extends PeriodBill>(
  bills: readonly Bill[],
  metric: Metric | undefined,
  currency: string,
  partsOf?: (bill: Bill) => Part[],
): PanelChartModel {
  const money = { unit: '', currency, usageMode: false };
  const posted = inOrder(bills).filter(({ noData }) => !noData);
  if (!partsOf) {
    const rows = posted.map(bill => ({ timestamp: bill.timestamp, values: [amountOf(bill, metric)] }));
    return { ...money, rows, series: rows.length ? ['total'] : [] };
  }

  const totals = new Map<string, number>();
  const periods = posted.map(bill => {
    const amounts = new Map<string, number | undefined>();
    for (const { key, bill: part } of partsOf(bill)) {
      const known = amounts.get(key);
      const amount = amountOf(part, metric);
      amounts.set(key, part.noData ? known : round((known ?? 0) + amount, 6));
      totals.set(key, (totals.get(key) ?? 0) + amount);
    }
    return { timestamp: bill.timestamp, amounts };
  });
  const series = [...totals]
    .filter(([, total]) => Math.abs(total) >= EPSILON)
    .sort(([, one], [, other]) => other - one)
    .map(([key]) => key);
  const rows = periods.map(({ timestamp, amounts }) => ({
    timestamp,
    values: series.map(key => (amounts.has(key) ? amounts.get(key) : 0)),
  }));
  return { ...money, rows, series };
}

export function inOrder<Bill extends { timestamp: string }>(bills: readonly Bill[]): Bill[] {
  return bills.toSorted(byTimestamp);
}

const groupParts = (groups?: List<BillGroup>): Part[] =>
  (groups ?? []).map(group => ({ key: groupKeyLabel(group.groupKey), bill: group }));

export const accountParts = ({ groups }: ABill): Part[] => groupParts(groups);

export function allAccountsParts({ vIzoze }: PBill, groupBy?: string): Part[] {
  const accounts = vIzoze ?? [];
  if (groupBy === 'account') return accounts.map(bill => ({ key: bill.name || bill.id, bill }));
  if (groupBy === 'provider') return accounts.map(bill => ({ key: providerName(bill.type), bill }));
  return accounts.flatMap(accountParts);
}

export function organisationParts(unit: UBill, groupBy?: string): Part[] {
  if (groupBy === 'unit') {
    return childUnits(unit).map(bill => ({ key: bill.shortName || bill.fullName || bill.id, bill }));
  }
  const accounts = unit.billByAccount ?? [];
  if (groupBy === 'account') return accounts.map(bill => ({ key: bill.accountName || bill.accountId || '—', bill }));
  return accounts.flatMap(({ groups }) => groupParts(groups));
}
