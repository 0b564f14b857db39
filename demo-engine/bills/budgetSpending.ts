import type { BillIncludes, DimensionFilter } from '#common/billRecords.ts';
import { type Caller, readableAccount } from '../access.ts';
import { organisationBills } from '../allocation/bills.ts';
import { readableScope } from '../allocation/domains.ts';
import { accountBills } from '../bills/accountBills.ts';
import type { Engine } from '../engine.ts';
import type { BudgetPeriodRecord, BudgetRecord } from '../records.ts';

/** Both ends of a period belong to it. Its days are those where it was made, wherever the engine stands. */
export const currentPeriodOf = (
  { budgetPeriods }: BudgetRecord,
  { settings, today }: Pick<Engine, 'settings' | 'today'>,
): BudgetPeriodRecord | undefined =>
  budgetPeriods.find(({ startDate, endDate }) => {
    const zone = /[+-]\d\d:\d\d$/.exec(startDate)?.[0];
    const day = zone && !settings.today ? todayIn(zone) : today();
    return startDate.slice(0, 10) <= day && endDate.slice(0, 10) >= day;
  });

/** The day at an offset from UTC, such as "+08:00". */
const todayIn = (zone: string) =>
  new Date(Date.now() - Date.parse(`1970-01-01T00:00${zone}`)).toISOString().slice(0, 10);

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** What a budget's target cost in a period, in the period's currency: the same figure as its bill gives. */
async function budgetSpending(
  call: Caller,
  { targetType, targetId, rbacAccessId, attributes }: BudgetRecord,
  { startDate, currency }: BudgetPeriodRecord,
): Promise<number> {
  const source = await call.engine.ready();
  const month = startDate.slice(0, 7);
  const query = { granularity: 'monthly', timePeriod: { start: month, end: month }, toCurrency: currency } as const;
  const caller = { ...call, accessId: rbacAccessId || undefined };
  if (targetType === 'unit') {
    const scope = await readableScope(caller, {
      domainId: textOf(attributes.domainId),
      rulesetId: textOf(attributes.rulesetId),
      unitId: targetId,
    });
    const [bill] = await organisationBills(source, scope, query);
    return bill?.payment.curr.total ?? 0;
  }
  const { narrowing, ...account } = await readableAccount(caller, targetId);
  const includes: BillIncludes = {
    dimensions: (attributes.dimensions as DimensionFilter[] | undefined) ?? [],
    tag: (attributes.tags as DimensionFilter | undefined) ?? null,
  };
  const bills = await accountBills(source.database, account, source.today, {
    ...query,
    groupBy: 'total',
    includes,
    narrowing,
    skipRows: true,
  });
  return bills[0]?.payment.curr.total ?? 0;
}

/** The same, or null where nobody can tell: the target is gone, or no longer shared. */
export const knownSpending = (...budget: Parameters<typeof budgetSpending>): Promise<number | null> =>
  budgetSpending(...budget).catch(() => null);
