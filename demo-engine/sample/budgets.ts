// What the sample company may spend, and how far it has come.
import { accountBills } from '../bills/accountBills.ts';
import type { Queries } from '../database.ts';
import { addMonths, lastDayOf, listMonths } from '../days.ts';
import { addRecord, type BudgetPeriodRecord, findRecord, listRecords } from '../records.ts';
import { sql } from '../sql.ts';
import { sampleAccounts } from './accounts.ts';

/**
 * Turns past spending into budgets, so it needs the accounts and their bills to exist first. The
 * entry function claims its one run through a row in demo_engine, then reads the bills of up to
 * twelve sample accounts and derives monthly amounts from them. The first account also gets alert
 * rules and a few odd budgets, and the first domain and its top units get fixed amounts. Every
 * budget passes through one inner helper that shares a running number, so the order of calls
 * decides the ids.
 */
const period = (month: string, amount: number, currency: string): BudgetPeriodRecord => ({
  id: '',
  budgetId: '',
  startDate: `${month}-01T00:00:00`,
  endDate: `${lastDayOf(month)}T00:00:00`,
  amount,
  currency,
  createdAt: `${month}-01T00:00:00.000Z`,
  updatedAt: `${month}-01T00:00:00.000Z`,
  userId: '',
});

/** Amounts that a person would have chosen. */
const round = (amount: number) => {
  // The step keeps two leading digits: 1234 has its first digit in the thousands, so the step is
  // 100 and the result 1200. Below 100 the step is 1.
  const step = 10 ** Math.max(0, Math.floor(Math.log10(amount || 1)) - 1);
  // An account that spent nothing still gets a budget of 10, never one of zero.
  return Math.max(10, Math.round(amount / step) * step);
};

/** How much of its budget an account uses in a month. */
const shares = [0.93, 0.85, 1.3, 0.31, 0.66, 0.42, 0.55, 0.27];

/** Runs once the charges are there: budgets are made from what was spent. */
export async function addSampleBudgets(queries: Queries, today: string): Promise<void> {
  const month = today.slice(0, 7);
  // Planned a year ahead: the company is still there when this month is over.
  const planned = listMonths(month, addMonths(month, 11));
  // Once for each sample company: nobody's deleted budgets come back, and of several engines one makes them.
  const claimed = await queries.row(sql`
    insert into demo_engine (name, value) select 'budgets', value from demo_engine where name = 'sample'
    on conflict (name) do update set value = excluded.value where demo_engine.value <> excluded.value returning name`);
  // No row comes back if there is no 'sample' entry to copy from, or if 'budgets' already holds
  // the same value. Either way nothing is added.
  if (!claimed) return;
  let number = 0;
  const add = async (
    name: string,
    target: { targetId: string; targetType: 'account' | 'unit'; attributes: Record<string, unknown> },
    periods: BudgetPeriodRecord[],
  ) => {
    const id = `budget-${++number}`;
    // Fills in the ids that the periods were built without: the second period of budget-3 becomes
    // budget-3-1. Each period is copied, not changed.
    const budgetPeriods = periods.map((each, index) => ({ ...each, id: `${id}-${index}`, budgetId: id }));
    const rest = { type: 'standard', rbacAccessId: '', periodType: 'monthly', budgetPeriods };
    await addRecord(queries, 'budget', { name, ...target, ...rest }, { id });
    return id;
  };
  // One after the other: they are numbered in their order.
  for (const [index, sample] of sampleAccounts.slice(0, 12).entries()) {
    const account = await findRecord(queries, 'account', sample.id);
    // A skipped account uses up its index but no budget number, so the others keep their share
    // while the ids stay without gaps.
    if (!account) continue;
    const { name, type, currency } = account.data;
    const span = { start: addMonths(month, -6), end: month };
    const bills = await accountBills(queries, account, today, {
      granularity: 'monthly',
      groupBy: 'total',
      timePeriod: span,
      includes: { dimensions: [] },
      toCurrency: currency,
      skipRows: true,
    });
    const lastMonth = addMonths(month, -1);
    /** The running month, and those to come, are planned after the last one. */
    const spent = (of: string) =>
      bills.find(bill => bill.timestamp === (of < month ? of : lastMonth))?.payment.curr.total ?? 0;
    // The list wraps around: the ninth account, at index 8, gets 0.93 again.
    const share = shares[index % shares.length]!;
    const target = {
      targetId: account.id,
      targetType: 'account',
      attributes: { displayName: name, accountType: type, dimensions: [] as unknown[] },
    } as const;
    // Dividing by the share makes the budget fit the spending: 930 spent at 0.93 gives a budget of
    // 1000, while 1300 at 1.3 gives 1000 too and is overspent.
    const periods = listMonths(span.start, planned.at(-1)!).map(each =>
      period(each, round(spent(each) / share), currency),
    );
    const budgetId = await add(`${name} · monthly`, target, periods);
    if (index === 0) {
      const rule = { webhookType: 'Slack', isEnabled: true, lastAlertedAt: '' };
      await addRecord(queries, 'budgetRule', {
        ...rule,
        budgetId,
        webhookId: 'channel-costs',
        thresholdPercentage: 80,
      });
      // This channel id is not among those that addChannels stores, so the rule points at a
      // channel that isn't there.
      await addRecord(queries, 'budgetRule', {
        ...rule,
        budgetId,
        webhookId: 'channel-gone',
        thresholdPercentage: 100,
      });
      const region = { key: 'region', values: ['eu-central-1'] };
      const narrowed = { ...target, attributes: { ...target.attributes, dimensions: [region] } };
      // The amount comes from the whole account's last month, although the budget covers a single
      // region.
      await add(`${name} · Frankfurt`, narrowed, [period(month, round(spent(month)), currency)]);
      // The month lies before the span of the bills, where the lookup would find 0, hence the
      // fixed amount.
      await add(`${name} · last year`, target, [period(addMonths(month, -12), 1000, currency)]);
      // Both periods cover the same month within one budget; only the index in their ids tells
      // them apart.
      const twice = [period(month, round(spent(month) * 2), currency), period(month, 500, currency)];
      await add(`${name} · overlapping`, target, twice);
      await add(`${name} in euros`, target, [period(month, round(spent(month) * 0.9), 'EUR')]);
    }
  }
  const [domain] = await listRecords(queries, 'domain');
  const [ruleset] = domain ? await listRecords(queries, 'ruleset', { having: { domainId: domain.id } }) : [];
  // The account budgets made so far stay even when there is no domain or ruleset.
  if (!domain || !ruleset) return;
  const units = await listRecords(queries, 'unit', { having: { domainId: domain.id, parentId: '' } });
  // The undefined entry stands for the domain itself, which gets an empty target id and path.
  for (const unit of [undefined, ...units.slice(0, 7)]) {
    const unitPath = unit ? `/${unit.data.name}` : '';
    const attributes = {
      displayName: `${domain.data.name}${unitPath}`,
      domainId: domain.id,
      domainName: domain.data.name,
      unitPath,
      rulesetId: ruleset.id,
      rulesetName: ruleset.data.name,
    };
    const target = { targetId: unit?.id ?? '', targetType: 'unit', attributes } as const;
    // Seven units at 20,000 come to 140,000, which fits within the domain's 150,000. Unlike the
    // accounts' budgets, these start with the running month.
    const periods = planned.map(each => period(each, unit ? 20_000 : 150_000, 'USD'));
    await add(`${unit?.data.name ?? domain.data.name} budget`, target, periods);
  }
}
