/*
 * Looks for cost anomalies, in detail for one account that the caller may read, or as counts for a
 * month over the caller's own accounts. Both routes take the database and the current day from the
 * engine and hand them to anomaliesOf; the summary then reduces each answer to daily counts and
 * their sum.
 */
import { z } from 'zod';
import { ownAccounts, readableAccount } from '../access.ts';
import { anomaliesOf, dailyCounts } from '../bills/anomalies.ts';
import { lastDayOf } from '../days.ts';
import { billsMonthsOnly } from '../providers.ts';
import { route, type Route } from '../router.ts';
import { billQuery, flag } from './inputs.ts';

/** Days that cost more than the days before them. */
export const anomalies: Route[] = [
  route(
    'POST',
    '/v1/qan/prov/account/:accountId/bills/anomaly',
    { body: billQuery.extend({ skipGroups: flag }) },
    async call => {
      const account = await readableAccount(call, call.params.accountId);
      const { database, today } = await call.engine.ready();
      // The narrowing comes after the body, so that nothing in the request replaces the part that
      // the reader is limited to.
      return { dataPlane: await anomaliesOf(database, account, today, { ...call.body, narrowing: account.narrowing }) };
    },
  ),

  route('GET', '/v1/qan/anomaly/summary', { query: z.object({ month: z.string().default('') }) }, async call => {
    const { database, today } = await call.engine.ready();
    // Without a month the running one is meant: year and month are the first seven characters of
    // today.
    const month = call.query.month || today.slice(0, 7);
    // Where bills come by month only, there are no days to compare.
    const accounts = (await ownAccounts(call)).filter(({ data }) => !billsMonthsOnly(data.type));
    const at = new Date().toISOString();
    const list = await Promise.all(
      accounts.map(async account => {
        const timePeriod = { start: `${month}-01`, end: lastDayOf(month) };
        // Groups are skipped because only each account's total is counted.
        const query = { granularity: 'daily', groupBy: 'total', timePeriod, toCurrency: '', skipGroups: true } as const;
        const counts = dailyCounts(await anomaliesOf(database, account, today, query));
        const count = counts.reduce((sum, day) => sum + day.count, 0);
        return { accountId: account.id, month, at, currency: account.data.currency, count, dailyCounts: counts };
      }),
    );
    return { list };
  }),
];
