/*
 * Answers what an organisation, or one of its cost centres, bears: bills by period, the accounts
 * behind a bill, usage and single resources. The handlers get from scopeOf the part of the
 * organisation that the request is about, hand it with the body to the allocation functions, and
 * wrap the result in the shape of the answer. The two resource lists do more: they sort and cut
 * the allocated resources here, and shown turns what remains into summaries.
 */
import { z } from 'zod';
import type { Caller } from '../access.ts';
import { organisationBills as billsOf } from '../allocation/bills.ts';
import { accountRows, allocatedResources, allocatedUsage, type BorneResource } from '../allocation/details.ts';
import { readableScope } from '../allocation/domains.ts';
import { bucketsOf } from '../bills/periods.ts';
import type { Item } from '../bills/items.ts';
import { daysBefore, dimensionValues, summaryOf } from '../bills/resources.ts';
import { route, type Route } from '../router.ts';
import { granularity, scope, text, timePeriod, toCurrency } from './inputs.ts';
import { daysIn, readFilters, searched } from './resources.ts';
import { pageOf } from './tables.ts';

/**
 * The other bodies all grow from this one, so scopeOf finds a rulesetId in whichever request it
 * gets.
 */
const inRuleset = z.object({ rulesetId: text, toCurrency });
const billsBody = inRuleset.extend({ granularity, timePeriod });
const bucket = inRuleset.extend({ granularity, timestamp: z.string() });
const rowsBody = bucket.extend({ accountId: z.string(), mountPointId: text });
const usageBody = bucket.extend({ accountId: z.string(), groupKey: text, chargeType: text });
const resourcesBody = bucket.extend({ accountId: z.string(), groupKey: text, scope });
/**
 * A missing limit becomes 100. Zero, fractions, null and numbers above 1000 are refused.
 */
const rangeBody = inRuleset.extend({
  accountId: z.string(),
  groupKey: text,
  timePeriod,
  limit: z.number().int().min(1).max(1000).default(100),
});

/** What organisations and their cost centres bear. The organisation's own id stands for all of it. */
export const organisationBills: Route[] = [
  route('POST', '/v1/qan/domain/:domainId/bills', { body: billsBody }, call => bills(call)),
  route('POST', '/v1/qan/domain/:domainId/unit/:unitId/bills', { body: billsBody }, call => bills(call)),

  route('POST', '/v1/qan/domain/:domainId/bill/rows', { body: rowsBody }, call => rows(call)),
  route('POST', '/v1/qan/domain/:domainId/unit/:unitId/bill/rows', { body: rowsBody }, call => rows(call)),

  route('POST', '/v1/qan/domain/:domainId/unit/:unitId/usage', { body: usageBody }, call => usage(call, call.body)),
  route('POST', '/v1/qan/domain/:domainId/unit/:unitId/usage/all', { body: bucket }, call =>
    usage(call, { ...call.body, accountId: '' }),
  ),

  route(
    'POST',
    '/v1/qan/domain/:domainId/unit/:unitId/list-resource-bill-summary',
    { body: resourcesBody },
    async call => {
      // The page's search, sort and filters stay out of the query, because they apply to the
      // finished list and not to the allocation.
      const { timestamp, scope: page, ...query } = call.body;
      // Start and end are the same timestamp, so this is about a single bucket; the one before it
      // serves as the comparison.
      const buckets = bucketsOf(query.granularity, { start: timestamp, end: timestamp });
      const daysOf = (each: string) => ({ start: buckets.firstDay(each), end: buckets.lastDay(each) });
      const filters = readFilters(page.columnFilters);
      // The charge type is handed in as a test on single items, while searched below looks only at
      // the first item of a resource. A resource with several items can thus be narrowed to those
      // that fit.
      const all = await allocatedResources(
        await call.engine.ready(),
        await scopeOf(call),
        { ...query, timePeriod: daysOf(timestamp), comparison: daysOf(buckets.before) },
        chargeTypeChoice(filters.find(({ id }) => id === 'chargeType')?.value ?? []),
      );
      // The charge type has been dealt with above. Left in, it would be compared a second time, by
      // its exact words and with the first item alone.
      const columnFilters = JSON.stringify(filters.filter(({ id }) => id !== 'chargeType'));
      // The cast holds because searched filters and sorts the same objects without rebuilding
      // them, so each still has its account and coverage.
      const found = searched(all, { ...page, columnFilters }) as BorneResource[];
      // The total is counted before the page is cut. The dimension values come from the list
      // before searched, so a search or another column's filter doesn't take choices away, whereas
      // the charge type can.
      return {
        summaries: pageOf(found, page).map(resource => shown(resource, call.body, timestamp)),
        total: found.length,
        dimList: dimensionValues(all),
      };
    },
  ),

  route(
    'POST',
    '/v1/qan/domain/:domainId/unit/:unitId/list-resource-bill-range-summary',
    { body: rangeBody },
    async call => {
      const { limit, ...query } = call.body;
      // Whole months become days first, as both the allocation and daysBefore get the period in
      // this form.
      const period = daysIn(query.timePeriod);
      const all = await allocatedResources(await call.engine.ready(), await scopeOf(call), {
        ...query,
        timePeriod: period,
        comparison: daysBefore(period),
      });
      const paid = ({ curr: { payment } }: BorneResource) => payment.onDemand + payment.subscription;
      // The sort has to come before the cut, so that the limit drops the resources with the lowest
      // payment. The total still counts them.
      all.sort((one, other) => paid(other) - paid(one));
      return {
        summaries: all.slice(0, limit).map(resource => shown(resource, call.body, query.timePeriod.start)),
        total: all.length,
      };
    },
  ),
];

/**
 * The unit is optional because the same handlers serve the paths with and without one.
 */
type ScopedCall<Body extends { rulesetId: string }> = Caller & {
  params: { domainId: string; unitId?: string };
  body: Body;
};

const scopeOf = (call: ScopedCall<{ rulesetId: string }>) =>
  readableScope(call, {
    domainId: call.params.domainId,
    unitId: call.params.unitId ?? '',
    rulesetId: call.body.rulesetId,
  });

async function bills(call: ScopedCall<z.infer<typeof billsBody>>) {
  const scoped = await scopeOf(call);
  return { dataPlane: { bills: await billsOf(await call.engine.ready(), scoped, call.body) } };
}

async function rows(call: ScopedCall<z.infer<typeof rowsBody>>) {
  const scoped = await scopeOf(call);
  return { dataPlane: { list: await accountRows(await call.engine.ready(), scoped, call.body) } };
}

/**
 * Serves two routes. The one for all usage passes '' as the account and leaves the group and the
 * charge type undefined.
 */
async function usage(
  call: ScopedCall<z.infer<typeof bucket>>,
  query: z.infer<typeof bucket> & { accountId: string; groupKey?: string; chargeType?: string },
) {
  const scoped = await scopeOf(call);
  return { dataPlane: { usage: { usageList: await allocatedUsage(await call.engine.ready(), scoped, query) } } };
}

/** Each provider has words of its own for what is paid in advance. */
const subscriptions = ['Subscription', 'subscription', '包年包月', 'prepay', 'prepaid', 'Month', 'Year'];

/**
 * No values accept every item. With ["prepaid"], an item passes when it is marked as a
 * subscription, whatever its own order type says, or when its order type is exactly "prepaid". A
 * value that isn't among the subscription words is compared with the order type alone.
 */
function chargeTypeChoice(values: readonly string[]): (item: Item) => boolean {
  if (values.length === 0) return () => true;
  const inAdvance = values.some(value => subscriptions.includes(value));
  return item => (inAdvance && item.subscription) || values.includes(item.orderType);
}

/**
 * Without a wanted currency each resource is shown in that of its own account, so one list can
 * hold several currencies. The parts of the coverage are added only when there are at least two.
 */
function shown(resource: BorneResource, { toCurrency: wanted }: { toCurrency: string }, timestamp: string) {
  const { account, coverage, coverageParts } = resource;
  return {
    ...summaryOf(resource, account, { timestamp, currency: wanted || account.data.currency, brief: false }),
    accountId: account.id,
    accountName: account.data.name,
    coverage,
    ...(coverageParts.length > 1 ? { coverageParts } : {}),
  };
}
