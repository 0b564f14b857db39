/*
 * Reports the days on which an account's costs stand out, explains such a day by service, and
 * saves the parameters of the judgement. The verdicts come from `anomaliesOf`; a cause is built by
 * taking the verdict on one day from `dayOf` and combining it with that day's usage by service.
 * The monthly summary of all own accounts is costly, so its promises are kept per database, for as
 * long as the database's snapshot stays the same.
 */
import { z } from 'zod';
import { ownAccount, ownAccounts, readableAccount, type ReadableAccount } from '../access.ts';
import { anomaliesOf, dailyCounts } from '../bills/anomalies.ts';
import { getOrAdd } from '../bills/accountBills.ts';
import { accountScope, groupOf, saveParams } from '../bills/anomalyParams.ts';
import { Cause, htmlReport } from '../bills/causes.ts';
import type { ChargeType } from '../bills/judge.ts';
import { readUsage } from '../bills/usage.ts';
import type { Database } from '../database.ts';
import type { Engine } from '../engine.ts';
import { billsMonthsOnly } from '../providers.ts';
import type { Stored } from '../records.ts';
import { invalid, route, type Route } from '../router.ts';
import { sql } from '../sql.ts';
import { refuseToSend } from '../channels.ts';
import { billQuery, flag, groupBy, includes, metric, text, timePeriod, toCurrency } from './inputs.ts';

export const algoParams = z.object({
  groupBy,
  groupKey: text,
  includes,
  params: z.record(z.string(), z.union([z.number(), z.boolean(), z.null()])),
  applyToAll: flag,
});

const dayQuery = z.object({
  webhookId: text,
  groupBy,
  groupKey: text,
  billType: metric,
  timePeriod,
  includes,
  toCurrency,
});

/** This account's engine was never updated: it explains its days in pages of its own. */
const olderEngine = 'acc-tencent-mini';

/**
 * Both charge types are saved in the same way and differ only in path and type. Saving asks for an
 * account of the caller's own, while the routes that show anomalies accept one that is merely
 * shared.
 */
const saveRoute = (path: string, chargeType: ChargeType): Route =>
  route('POST', `/v1/qan/prov/account/:accountId/bill/anomaly/params/${path}`, { body: algoParams }, async call => {
    const account = await ownAccount(call, call.params['accountId']);
    const { groupBy: by, groupKey, includes: filters, params, applyToAll } = call.body;
    const change = { group: groupOf(groupKey), chargeType, params, applyToAll };
    await saveParams(call.engine.database, accountScope(account.id, by, filters), change);
  });

/** Days of an account that stand out from the days before them. */
export const anomalies: Route[] = [
  route(
    'POST',
    '/v1/qan/prov/account/:accountId/bills/anomaly',
    { body: billQuery.extend({ skipGroups: flag }) },
    async call => {
      const account = await readableAccount(call, call.params.accountId);
      const { database, today } = await call.engine.ready();
      return { dataPlane: await anomaliesOf(database, account, today, { ...call.body, narrowing: account.narrowing }) };
    },
  ),

  route('POST', '/v1/qan/prov/account/:accountId/bills/anomaly/cause', { body: dayQuery }, async call =>
    causeOf(call.engine, await readableAccount(call, call.params.accountId), call.body),
  ),

  route('POST', '/v1/qan/prov/account/:accountId/bills/anomaly/notify', { body: dayQuery }, call =>
    refuseToSend(call, call.body.webhookId),
  ),

  saveRoute('ondemand', 'onDemand'),
  saveRoute('subscription', 'subscription'),

  route('GET', '/v1/qan/anomaly/summary', { query: z.object({ month: z.string().default('') }) }, async call => {
    const { database, today } = await call.engine.ready();
    const month = call.query.month || today.slice(0, 7);
    const accounts = (await ownAccounts(call)).filter(({ data }) => !billsMonthsOnly(data.type));
    const saved = await savedSummaries(database);
    // The promise is stored rather than its result, so requests that arrive together wait for one
    // calculation. Today is part of the key because a new day can change the verdicts while the
    // database stays unchanged.
    const list = accounts.map(account =>
      getOrAdd(saved, `${account.id} ${month} ${today}`, () => summaryOf(database, account, month, today)),
    );
    try {
      return { list: await Promise.all(list) };
    } catch (error) {
      // A failed promise would stay in the map and fail each later request until the snapshot
      // changes. Dropping the entry lets the next request start afresh.
      summaries.delete(database);
      throw error;
    }
  }),
];

type Summary = Awaited<ReturnType<typeof summaryOf>>;

/**
 * The keys are held weakly, so the summaries of a database go when the database itself is no
 * longer used.
 */
const summaries = new WeakMap<Database, { snapshot: string; saved: Map<string, Promise<Summary>> }>();

/** What was worked out since anything last changed in the database: transactions that only read leave its snapshot alike. */
async function savedSummaries(database: Database): Promise<Map<string, Promise<Summary>>> {
  const row = await database.row<{ snapshot: string }>(sql`select pg_current_snapshot()::text as snapshot`);
  const { snapshot } = row!;
  const known = summaries.get(database);
  // The snapshot is read before any summary is worked out. If data changes in between, the next
  // request sees another snapshot and replaces the whole map, so outdated summaries are neither
  // served nor piled up.
  if (known?.snapshot === snapshot) return known.saved;
  const saved = new Map<string, Promise<Summary>>();
  summaries.set(database, { snapshot, saved });
  return saved;
}

async function summaryOf(database: Database, account: Stored<'account'>, month: string, today: string) {
  const query = {
    granularity: 'daily',
    groupBy: 'total',
    timePeriod: { start: month, end: month },
    toCurrency: '',
    skipGroups: true,
  } as const;
  const counts = dailyCounts(await anomaliesOf(database, account, today, query));
  const count = counts.reduce((sum, day) => sum + day.count, 0);
  // This is the time of the calculation; requests answered from the saved summaries repeat it.
  const at = new Date().toISOString();
  return { accountId: account.id, month, at, currency: account.data.currency, count, dailyCounts: counts };
}

type DayQuery = z.infer<typeof dayQuery>;

/** The verdict on the day that a request is about, of one group or of the whole account. */
async function dayOf(engine: Engine, { narrowing, ...account }: ReadableAccount, body: DayQuery) {
  const { database, today } = await engine.ready();
  const group = groupOf(body.groupKey);
  // Groups are only worked out when one was asked for. An empty group means the whole account,
  // whose verdict is the answer itself.
  const query = { ...body, narrowing, granularity: 'daily', skipGroups: group === '' } as const;
  const answer = await anomaliesOf(database, account, today, query);
  const found = group ? answer.groups?.find(({ groupKey }) => groupKey.key === group) : answer;
  // Only the first day of the period is judged, even if the request spans more. A group that is
  // not found ends in the same refusal as a day without costs.
  const day = found?.anomalies?.[0];
  if (!day) throw invalid(`There are no costs on ${body.timePeriod.start}`);
  return { day, group };
}

async function causeOf(engine: Engine, account: ReadableAccount, body: DayQuery) {
  const { database, today } = await engine.ready();
  const { day, group } = await dayOf(engine, account, body);
  const { billType, groupBy: by } = body;
  // The group becomes one more filter beside those of the request, so that the services add up to
  // the costs of that group alone.
  const inGroup = group ? [{ key: by, values: [group] }] : [];
  // The fields after `...body` must stay behind it: they replace the grouping and the filters of
  // the request, since a cause is always told by service.
  const [bucket] = await readUsage(database, account, today, {
    ...body,
    narrowing: account.narrowing,
    granularity: 'daily',
    includes: { ...body.includes, dimensions: [...body.includes.dimensions, ...inGroup] },
    groupBy: 'service',
    skipDetail: true,
  });
  // Each charge type gets a `Cause` of its own from the same usage. Without a bucket it works on
  // an empty list.
  const section = (chargeType: ChargeType) => {
    const cause = new Cause(day.anomaly, { billType, chargeType, currency: day.currency });
    return cause.section(cause.byService(bucket?.byGroup ?? []));
  };
  // This answer has one text for on-demand costs only, in place of the structured report with both
  // charge types.
  if (account.id === olderEngine) return { markdown: htmlReport(day.timestamp, day.name, section('onDemand')) };
  return {
    report: {
      timestamp: day.timestamp,
      accountName: day.name,
      accountType: day.type,
      groupKey: group || `All Groups(${by})`,
      currency: day.currency,
      onDemand: section('onDemand'),
      subscription: section('subscription'),
    },
  };
}
