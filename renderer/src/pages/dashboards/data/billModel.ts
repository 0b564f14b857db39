import { byTimestamp } from '#common/byTimestamp.ts';
import type { ABill, BillGroup, BillMoney, List, Metric, PBill, UBill } from '#common/billRecords.ts';
import { allocatedServices } from '#common/allocatedServices.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { EPSILON } from '#common/money.ts';
import { round } from '#common/round.ts';
import { i18n } from '#page/config/i18n.ts';
import { providerName } from '#page/config/providers.ts';
import type { PanelChartModel } from './PanelChartModel.ts';

/** What one bill gives to one series. */
interface Part {
  key: string;
  /** By default its key. Parts of one name stay apart. */
  name?: string;
  bill: Partial<BillMoney>;
}

interface PeriodBill extends BillMoney {
  timestamp: string;
}

/** Money is rounded where it is shown: converted amounts that were cut to cents day by day would miss the bill's total. */
export function amountOf({ invoice, payment }: Partial<BillMoney>, metric: Metric = 'payment'): number {
  return (metric === 'invoice' ? invoice : payment)?.curr?.total ?? 0;
}

export const isUndivided = (groupBy?: string) => !groupBy || groupBy === 'total';

/** Bills over time, divided into their parts. `partsOf` is absent for the undivided total. */
export function billModel<Bill extends PeriodBill>(
  bills: readonly Bill[],
  metric: Metric | undefined,
  currency: string,
  partsOf?: (bill: Bill) => Part[],
): PanelChartModel {
  const money = { unit: '', currency, usageMode: false };
  const ordered = inOrder(bills);
  if (!partsOf) {
    const rows = ordered.map(bill => ({ timestamp: bill.timestamp, values: [amountOf(bill, metric)] }));
    return { ...money, rows, series: rows.length ? ['total'] : [] };
  }

  const totals = new Map<string, number>();
  const names = new Map<string, string>();
  const periods = ordered.map(bill => {
    const amounts = new Map<string, number>();
    for (const { key, name = key, bill: part } of partsOf(bill)) {
      const amount = amountOf(part, metric);
      amounts.set(key, round((amounts.get(key) ?? 0) + amount, 6));
      totals.set(key, (totals.get(key) ?? 0) + amount);
      names.set(key, name);
    }
    return { timestamp: bill.timestamp, amounts };
  });
  const keys = [...totals]
    .filter(([, total]) => Math.abs(total) >= EPSILON)
    .sort(([, one], [, other]) => other - one)
    .map(([key]) => key);
  const rows = periods.map(({ timestamp, amounts }) => ({
    timestamp,
    values: keys.map(key => amounts.get(key) ?? 0),
  }));
  const labels = distinctNames(keys.map(id => ({ id, name: names.get(id)! })));
  return { ...money, rows, series: keys.map(key => labels.get(key)!) };
}

export function inOrder<Bill extends { timestamp: string }>(bills: readonly Bill[]): Bill[] {
  return bills.toSorted(byTimestamp);
}

const groupParts = (groups?: List<BillGroup>): Part[] =>
  (groups ?? []).map(group => ({ key: groupKeyLabel(group.groupKey), bill: group }));

export const accountParts = ({ groups }: ABill) => groupParts(groups);

export function allAccountsParts({ vIzoze }: PBill, groupBy?: string): Part[] {
  const accounts = vIzoze ?? [];
  if (groupBy === 'account') return accounts.map(bill => ({ key: bill.id, name: bill.name || bill.id, bill }));
  if (groupBy === 'provider') return accounts.map(bill => ({ key: providerName(bill.type), bill }));
  return accounts.flatMap(accountParts);
}

export function organisationParts({ children, billByAccount }: UBill, groupBy?: string): Part[] {
  if (groupBy === 'unit') {
    return (children ?? []).map(bill => ({ key: bill.id, name: bill.shortName || bill.fullName || bill.id, bill }));
  }
  const accounts = billByAccount ?? [];
  if (groupBy === 'account') {
    return accounts.map(bill => ({ key: bill.accountId, name: bill.accountName || bill.accountId || '—', bill }));
  }
  return allocatedServices(accounts).map(({ service, bill }) => ({
    key: service ?? '',
    name: service ?? i18n.t('dashboard:preset.notByService'),
    bill,
  }));
}
