/*
 * Answers questions on one account's bill in four ways: usage by charge item, dearest resources,
 * unusual days and prepaid balance. Each callback takes the parsed input, builds a query for the
 * engine and turns the answer into a plain object. The first two go through the same steps: raw
 * records become facts with a name, a period and a value, a table arranges these into rows, and
 * nothingFound gets the names of the rows that came out. The callbacks share no state, so they can
 * run in any order.
 */
import { z } from 'zod';
import type { AnomalyAnswer, List, ResourceBillSummary, UsageBucket, UsageGroup } from '#common/billRecords.ts';
import { modelInput } from '#common/modelInput.ts';
import { parsePeriod, previousOf } from '#common/period.ts';
import { round } from '#common/round.ts';
import {
  accessId,
  accountId,
  amount,
  currency,
  dataTool,
  daysOf,
  factOf,
  framesOf,
  granularity,
  isEstimated,
  month,
  nothingFound,
  ofAccount,
  periodsOf,
  readFrames,
} from './dataTool.ts';
import { type Fact, tableOf } from './table.ts';

/** Such as "i-0ab12 (web-1), Amazon EC2, EC2 instance, Frankfurt". */
const resourceName = (resource: ResourceBillSummary) =>
  [
    resource.alias ? `${resource.resourceId} (${resource.alias})` : resource.resourceId,
    resource.serviceName,
    resource.resourceTypeName,
    resource.regionName,
  ]
    .filter(Boolean)
    .join(', ');

/**
 * Serves both as row name and as lookup key: usedOf finds an item's quantities again by comparing
 * this string, so costs and quantities must both be named through it.
 */
const itemName = ({ serviceName, chargeItemName }: UsageGroup) => `${serviceName}: ${chargeItemName}`;

export const detailTools = [
  dataTool(
    'qan_usage',
    'Lists what an account used and paid for, by charge item: costs and, by their units, quantities. With filters for one service it shows what its bill is made of.',
    modelInput({ ...ofAccount, amount, granularity }),
    async (engine, { accountId: id, start, end, granularity: wanted, amount: of, top, accessId: grant, ...rest }) => {
      const frames = framesOf(start, end, wanted);
      const buckets = await readFrames(frames, async frame => {
        const includes = { dimensions: rest.filters, tag: rest.tag ?? null };
        const all = { groupBy: 'service', chargeType: '', hasLimit: false, skipDetail: true };
        const query = { ...frame, ...all, includes, toCurrency: rest.currency };
        type Usage = { usageList?: List<UsageBucket> };
        return (await engine.query<Usage>(`prov/account/${id}/bill/usage/v2`, query, grant)).usageList;
      });
      // Flattens the buckets, giving each item its bucket's timestamp, which later names the
      // period of its facts. A bucket without groups adds nothing.
      const items = buckets.flatMap(({ timestamp: at, byGroup }) => (byGroup ?? []).map(item => ({ at, item })));
      // The columns come from the frames asked for, not from the buckets that came back.
      const table = tableOf(periodsOf(frames), isEstimated(of));
      const costs = table.rows(
        items.map(({ at, item }) => factOf(itemName(item), at, item.bill, of)),
        top,
      );
      // Quantities are rows of their own, named by unit: an item measured in two units gives two
      // facts for each bucket in which it occurs.
      const usedOf = (name: string) =>
        items
          .filter(({ item }) => itemName(item) === name)
          .flatMap(({ at, item }) =>
            (item.usageByUnit ?? []).map(({ unit, curr, est }): Fact => ({ name: unit, period: at, curr, est })),
          );
      // Quantities are looked up only for the names that the costs table returned. Each item then
      // holds its costs under the name of the chosen amount, with its unit rows beside them.
      return {
        ...nothingFound(rest, Object.keys(costs)),
        currency: items[0]?.item.bill.currency,
        columns: table.columns,
        items: Object.fromEntries(
          Object.entries(costs).map(([name, cells]) => [name, { [of]: cells, ...table.rows(usedOf(name), top) }]),
        ),
      };
    },
  ),

  dataTool(
    'qan_resources',
    "Lists an account's dearest resources in a period, beside what each cost in as long a time before. What has ended before the period isn't listed. Not every provider bills by resource.",
    modelInput({ ...ofAccount, amount: z.enum(['payment', 'invoice']).default('payment') }),
    async (engine, { accountId: id, start, end, amount: of, top, accessId: grant, ...rest }) => {
      const timePeriod = daysOf(start, end);
      const before = previousOf(parsePeriod(`${timePeriod.start}~${timePeriod.end}`));
      // The amount that sorts the resources is also the one read from each summary below, so order
      // and figures agree.
      const query = {
        timePeriod,
        comparisonPeriod: before,
        includes: { dimensions: rest.filters, tag: rest.tag ?? null },
        toCurrency: rest.currency,
        limit: top,
        summaryOnly: true,
        skipTotal: true,
        sortBy: of,
      };
      const path = `prov/account/${id}/list-resource-bill-range-summary`;
      const { summaries } = await engine.query<{ summaries?: List<ResourceBillSummary> }>(path, query, grant);
      // These labels are both the column names and the periods of the facts, so the two uses must
      // stay identical. The cast holds because exactly two periods are mapped.
      const [earlier, asked] = [before, timePeriod].map(days => `${days.start} to ${days.end}`) as [string, string];
      const table = tableOf([earlier, asked], false);
      // Two facts under one name put both periods of a resource side by side. A missing total is
      // passed on as undefined, not as zero.
      const facts = (summaries ?? []).flatMap((resource): Fact[] => {
        const name = resourceName(resource);
        const { curr, prev } = resource[of];
        return [
          { name, period: earlier, curr: prev?.total },
          { name, period: asked, curr: curr?.total },
        ];
      });
      const resources = table.rows(facts, top);
      return {
        ...nothingFound(rest, Object.keys(resources)),
        currency: summaries?.[0]?.currency,
        columns: table.columns,
        resources,
      };
    },
  ),

  dataTool(
    'qan_anomalies',
    'Lists unusual days. Without an account: how many each account has in the month. With one: the days that cost more or less than expected.',
    modelInput({ month, accountId: accountId.optional(), currency, accessId }),
    async (engine, { month: of, accountId: id, currency: toCurrency, accessId: grant }) => {
      // Without an account the month's summary is the whole answer, and an account listed without
      // a count gets 0.
      if (!id) {
        type Summary = { accountId: string; count?: number };
        const path = `anomaly/summary?month=${of}&readOnly=true`;
        const { list } = await engine.read<{ list?: List<Summary> }>(path);
        return { accounts: Object.fromEntries((list ?? []).map(each => [each.accountId, each.count ?? 0])) };
      }
      const query = {
        granularity: 'daily',
        timePeriod: daysOf(of, of),
        groupBy: 'total',
        includes: { dimensions: [] },
        toCurrency,
        skipGroups: true,
      };
      const path = `prov/account/${id}/bills/anomaly`;
      const { dataPlane } = await engine.query<{ dataPlane?: AnomalyAnswer | null }>(path, query, grant);
      // On-demand and subscription costs are judged apart, so one day can give two entries, one or
      // none.
      const days = (dataPlane?.anomalies ?? []).flatMap(({ timestamp: day, currency: paidIn, anomaly }) =>
        (['onDemand', 'subscription'] as const).flatMap(kind => {
          const range = anomaly?.payment?.[kind]?.range;
          // An empty array disappears in flatMap, which drops kinds without a range, with a normal
          // one or with one marked as skipped.
          if (!range?.isAnomaly || range.skipped) return [];
          // The order of the values must match the names on the left. The arrow function keeps map
          // from passing its index to round as a second argument.
          const [payment, expected, from, to] = [range.curr, range.expected, range.lower, range.upper].map(value =>
            round(value),
          );
          return { day, kind, currency: paidIn, payment, expected, usual: [from, to] };
        }),
      );
      return { days };
    },
  ),

  dataTool(
    'qan_balance',
    'Reads what is left on a prepaid account. Not every provider tells it.',
    modelInput({ accountId, currency, accessId }),
    async (engine, { accountId: id, currency: toCurrency, accessId: grant }) => {
      const path = `prov/account/${id}/balance?${new URLSearchParams({ toCurrency }).toString()}`;
      const { balance } = await engine.read<{ balance?: { amount?: number; currency: string } | null }>(path, grant);
      // The default comes before the spread, so a reported amount replaces it: a balance with only
      // a currency reads as 0, while a missing balance gives the sentence instead of a misleading
      // zero.
      return { balance: balance ? { amount: 0, ...balance } : 'This provider does not tell it' };
    },
  ),
];
