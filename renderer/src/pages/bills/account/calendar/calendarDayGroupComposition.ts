import type { ABill, GroupKey, Metric } from '#common/billRecords.ts';

export interface CalendarDayGroups {
  rows: { groupKey: GroupKey; amount: number }[];
  /** The number of rows. */
  total: number;
  /** What shares are taken of. */
  totalAmount: number;
  /** "" without a bill. */
  currency: string;
}

const byText = (a: string, b: string) => (a < b ? -1 : Number(a > b));

/** What each group of a day's bill cost, or is expected to cost; the dearest first. */
export function calendarDayGroupComposition(
  bill: ABill | null | undefined,
  metric: Metric,
  forecast = false,
  component: 'onDemand' | 'subscription' = 'onDemand',
): CalendarDayGroups {
  const currency = bill?.currency ?? '';
  if (!bill || (!forecast && bill.noData)) return { rows: [], total: 0, totalAmount: 0, currency };

  const amountOf = (record: Pick<ABill, Metric>) =>
    forecast ? record[metric]?.est?.[component] : record[metric]?.curr?.onDemand;
  const rows = (bill.groups ?? [])
    .map(group => ({ groupKey: group.groupKey, amount: amountOf(group) ?? 0 }))
    .filter(({ amount }) => Number.isFinite(amount) && amount !== 0)
    .sort(
      (a, b) =>
        b.amount - a.amount || byText(a.groupKey.key, b.groupKey.key) || byText(a.groupKey.desc, b.groupKey.desc),
    );
  const whole = amountOf(bill);
  return { rows, total: rows.length, totalAmount: Number.isFinite(whole) ? whole! : 0, currency };
}
