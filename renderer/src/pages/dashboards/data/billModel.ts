import { byTimestamp } from '#common/byTimestamp.ts';
import type { ABill, BillGroup, BillMoney, List, Metric, PBill, UBill } from '#common/billRecords.ts';
import { childUnits } from '#common/childUnits.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { EPSILON } from '#common/money.ts';
import { round } from '#common/round.ts';
import { providerName } from '#page/config/providers.ts';
import type { PanelChartModel } from './PanelChartModel.ts';

/** What one bill gives to one series. */
interface Part {
  key: string;
  /** By default its key. Parts of one name stay apart. */
  name?: string;
  bill: Partial<BillMoney>;
}

/** The bill of an account or a cost centre within the bill that a panel shows. */
interface Share {
  id: string;
  /** Nothing is posted for it yet: that is no cost of nothing. */
  noData?: boolean | undefined;
  parts: Part[];
}

interface PeriodBill extends BillMoney {
  timestamp: string;
  noData?: boolean;
}

/** Money is rounded where it is shown: converted amounts that were cut to cents day by day would miss the bill's total. */
export function amountOf({ invoice, payment }: Partial<BillMoney>, metric: Metric = 'payment'): number {
  return (metric === 'invoice' ? invoice : payment)?.curr?.total ?? 0;
}

export const isUndivided = (groupBy?: string) => !groupBy || groupBy === 'total';

/** Bills over time, divided into their parts. `sharesOf` is absent for the undivided total. */
export function billModel<Bill extends PeriodBill>(
  bills: readonly Bill[],
  metric: Metric | undefined,
  currency: string,
  sharesOf?: (bill: Bill) => Share[],
): PanelChartModel {
  const money = { unit: '', currency, usageMode: false };
  const ordered = inOrder(bills);
  if (!sharesOf) {
    const rows = ordered.map(bill => ({
      timestamp: bill.timestamp,
      values: [bill.noData ? undefined : amountOf(bill, metric)],
    }));
    return { ...money, rows, series: ordered.every(({ noData }) => noData) ? [] : ['total'] };
  }

  const totals = new Map<string, number>();
  const names = new Map<string, string>();
  /** By part: whose bills it has been in. */
  const sources = new Map<string, Set<string>>();
  const periods = ordered.map(bill => {
    const amounts = new Map<string, number>();
    const posted = new Set<string>();
    for (const { id, noData, parts } of sharesOf(bill)) {
      if (noData) continue;
      posted.add(id);
      for (const { key, name = key, bill: part } of parts) {
        const amount = amountOf(part, metric);
        amounts.set(key, round((amounts.get(key) ?? 0) + amount, 6));
        totals.set(key, (totals.get(key) ?? 0) + amount);
        names.set(key, name);
        sources.set(key, (sources.get(key) ?? new Set()).add(id));
      }
    }
    return { timestamp: bill.timestamp, amounts, posted };
  });
  const keys = [...totals]
    .filter(([, total]) => Math.abs(total) >= EPSILON)
    .sort(([, one], [, other]) => other - one)
    .map(([key]) => key);
  const rows = periods.map(({ timestamp, amounts, posted }) => ({
    timestamp,
    values: keys.map(key => amounts.get(key) ?? (posted.isDisjointFrom(sources.get(key)!) ? undefined : 0)),
  }));
  const labels = distinctNames(keys.map(id => ({ id, name: names.get(id)! })));
  return { ...money, rows, series: keys.map(key => labels.get(key)!) };
}

export function inOrder<Bill extends { timestamp: string }>(bills: readonly Bill[]): Bill[] {
  return bills.toSorted(byTimestamp);
}

const groupParts = (groups?: List<BillGroup>): Part[] =>
  (groups ?? []).map(group => ({ key: groupKeyLabel(group.groupKey), bill: group }));

export const accountShares = ({ id, noData, groups }: ABill): Share[] => [{ id, noData, parts: groupParts(groups) }];

export function allAccountsShares({ vIzoze }: PBill, groupBy?: string): Share[] {
  const accounts = vIzoze ?? [];
  if (groupBy === 'account') {
    return accounts.map(bill => {
      const { id, name, noData } = bill;
      return { id, noData, parts: [{ key: id, name: name || id, bill }] };
    });
  }
  if (groupBy === 'provider') {
    // Its name is looked up once, not for each of hundreds of accounts and each day.
    return Map.groupBy(accounts, ({ type }) => type)
      .entries()
      .flatMap(([type, bills]) => {
        const key = providerName(type);
        return bills.map(bill => ({ id: bill.id, noData: bill.noData, parts: [{ key, bill }] }));
      })
      .toArray();
  }
  return accounts.flatMap(accountShares);
}

export function organisationShares(unit: UBill, groupBy?: string): Share[] {
  if (groupBy === 'unit') {
    return childUnits(unit).map(bill => {
      const { id, shortName, fullName, noData } = bill;
      return { id, noData, parts: [{ key: id, name: shortName || fullName || id, bill }] };
    });
  }
  return (unit.billByAccount ?? []).map(bill => {
    const { accountId: id, accountName, noData, groups } = bill;
    if (groupBy === 'account') return { id, noData, parts: [{ key: id, name: accountName || id || '—', bill }] };
    return { id, noData, parts: groupParts(groups) };
  });
}
