/*
 * Serves a money-flow chart for one account and subscription charges for one or several accounts.
 * Each handler first resolves which accounts the caller may read, then takes the database and the
 * current day from the engine and hands both to the calculation, together with the account's
 * narrowing. The calendar of one account splits by mode: a summary covers a range of days, while
 * the other modes list a single day through entriesOf. The route for several accounts goes
 * straight to entriesOf, which merges, sorts and pages the charges.
 */
import { z } from 'zod';
import { ownAccounts, readableAccount, type ReadableAccount } from '../access.ts';
import { subscriptionDays, subscriptionEntries, type SubscriptionEntry } from '../bills/calendar.ts';
import { sankeyOf } from '../bills/sankey.ts';
import { addDays } from '../days.ts';
import type { Engine } from '../engine.ts';
import { invalid, route, type Route } from '../router.ts';
import { granularity, groupBy, includes, metric, timePeriod, toCurrency } from './inputs.ts';
import { pageOf } from './tables.ts';

const day = z.iso.date();

/**
 * Nullish inputs end up as concrete values, so the handlers need no fallbacks of their own:
 * sorting by payment, page 1 and 20 entries a page.
 */
const calendarBody = z.object({
  start: day,
  end: day,
  mode: z.enum(['summary', 'resources', 'estimate']).default('summary'),
  date: day.nullish(),
  sortBy: metric.nullish().transform(value => value ?? ('payment' as const)),
  page: z
    .number()
    .int()
    .min(1)
    .nullish()
    .transform(page => page ?? 1),
  pageSize: z
    .number()
    .int()
    .min(1)
    .max(20)
    .nullish()
    .transform(size => size ?? 20),
  groupBy,
  includes,
  toCurrency,
});

type CalendarBody = z.infer<typeof calendarBody>;

const longestCalendar = 93;

/** Where the money goes, and when subscriptions are charged. */
export const costFlow: Route[] = [
  route(
    'POST',
    '/v1/qan/prov/account/:accountId/bills/sankey',
    { body: z.object({ granularity, timePeriod, billType: metric.default('payment'), groupBy, includes, toCurrency }) },
    async call => {
      const account = await readableAccount(call, call.params.accountId);
      const { database, today } = await call.engine.ready();
      return {
        dataPlane: { sankey: await sankeyOf(database, account, today, { ...call.body, narrowing: account.narrowing }) },
      };
    },
  ),

  route('POST', '/v1/qan/prov/account/:accountId/bills/subscription-calendar', { body: calendarBody }, async call => {
    const account = await readableAccount(call, call.params.accountId);
    const { mode, start, end, ...query } = call.body;
    // The other modes leave before the range check, because entriesOf looks at one day only: date,
    // or start when no date is given.
    if (mode !== 'summary') return entriesOf(call.engine, [account], call.body);
    // Both ends count, hence the minus 1: a calendar that starts on 1 January may end at most 92
    // days later, which makes 93 days. ISO days compare correctly as text.
    if (end < start || end > addDays(start, longestCalendar - 1))
      throw invalid(`A calendar has 1 to ${longestCalendar} days`);
    const { database, today } = await call.engine.ready();
    return subscriptionDays(database, account, today, {
      ...query,
      timePeriod: { start, end },
      narrowing: account.narrowing,
    });
  }),

  route(
    'POST',
    '/v1/qan/prov/bills/subscription-calendar',
    { body: calendarBody.extend({ accountIds: z.array(z.string()) }) },
    async call => {
      // Ids outside the caller's own accounts drop out silently, and an empty list gives an empty
      // page rather than an error.
      const accounts = (await ownAccounts(call)).filter(({ id }) => call.body.accountIds.includes(id));
      return entriesOf(call.engine, accounts, call.body);
    },
  ),
];

/** One page of a day's subscription charges. */
async function entriesOf(
  engine: Engine,
  accounts: ReadableAccount[],
  { date, start, sortBy, page, pageSize, ...query }: CalendarBody,
) {
  const { database, today } = await engine.ready();
  const lists = await Promise.all(
    accounts.map(({ narrowing, ...account }) =>
      subscriptionEntries(database, account, today, date ?? start, { ...query, narrowing }),
    ),
  );
  // Sorting follows the merge, so a page ranks the charges of all the accounts together, and total
  // counts them before the page is cut.
  const entries = lists.flat().sort(byAmount(sortBy));
  return {
    entries: pageOf(entries, { page, pageSize }),
    total: entries.length,
    asOf: today,
    dataStatus: entries.length > 0 ? 'ready' : 'no_subscriptions',
    termsAvailable: true,
  };
}

/**
 * Largest amount first. Equal amounts give 0, so the id decides, which keeps entries from changing
 * pages between requests.
 */
const byAmount = (sortBy: 'payment' | 'invoice') => (one: SubscriptionEntry, other: SubscriptionEntry) =>
  other[sortBy] - one[sortBy] || one.id.localeCompare(other.id);
