import { z } from 'zod';
import type {
  AnomalyAnswer,
  AnomalyDay,
  List,
  Metric,
  ResourceBillSummary,
  TimePeriod,
  UsageBucket,
  UsageGroup,
} from '#common/billRecords.ts';
import { aggregateUsageGroups } from '#common/aggregateUsage.ts';
import { askEach } from '#common/askEach.ts';
import { lastPostedDay, LATEST_BILLS, supportsDailyCostData } from '#common/estimates.ts';
import { hadBill } from '#common/hadBill.ts';
import { modelInput } from '#common/modelInput.ts';
import { addDays, isWholeMonths, monthEnd, previousOf, sameDayBefore, today } from '#common/period.ts';
import { tellingMetric } from '#common/tellingMetric.ts';
import {
  amountsInLists,
  amountsOf,
  dearest,
  entriesEach,
  joined,
  largestInSum,
  type Listed,
  listed,
  markEntered,
  MOVED,
  movedMost,
  MOST_PERIODS_IN_DETAIL,
  sumsOf,
  toCent,
} from './amounts.ts';
import { billedUpTo, endsAfter, monthsWithout, readTotals, toldUpTo, lacksBillBefore } from './billedUpTo.ts';
import {
  accessId,
  accountId,
  anyId,
  currency,
  dataTool,
  daysOf,
  filters,
  framesOf,
  granularity,
  isFiltered,
  period,
  readFrames,
  reportingCurrency,
  tagFilter,
  top,
  topOf,
} from './dataTool.ts';
import { missedIn } from './dimensions.ts';
import type { EngineClient } from './engineClient.ts';
import { lackingIn } from './lacking.ts';
import { defaultRuleset } from './scopeTools.ts';
import { onlyPart, sharedAccounts, sharedOrganisationsLeftOut } from './sharedTargets.ts';

const detailInput = { accountId, ...period, filters, tag: tagFilter, currency, top, accessId };

/** A thousandth of a terabyte has its price, too. */
const quantity = (value: number) => (Math.abs(value) < 1 ? Number(value.toPrecision(3)) : toCent(value));

/** Some units begin with a number, too: 25 of "10,000 requests" mustn't pass for 25 requests. */
const used = (amount: number, unit: string) => `${quantity(amount)} ${/^\d/.test(unit) ? '× ' : ''}${unit}`;

/** Nothing where it is 0: what has no bill yet would seem unused. */
const usageIn = ({ usageByUnit }: UsageGroup, time: 'curr' | 'prev') =>
  (usageByUnit ?? []).flatMap(({ unit, [time]: amount }) => (amount ? used(amount, unit) : [])).join(', ') || undefined;

/** `isWhole`: a part of a month would seem to use less than the one before. */
const itemsOf = (usage: List<UsageGroup> | undefined, isWhole = false): Listed[] =>
  (usage ?? []).map(item => ({
    key: item.uniqKey || item.dimListId || '',
    money: item.bill,
    name: () => ({
      service: item.serviceName,
      item: item.chargeItemName,
      usage: usageIn(item, 'curr'),
      // Without it a higher price, as after a savings plan, passes for a higher use.
      previousUsage: isWhole ? usageIn(item, 'prev') : undefined,
    }),
  }));

const wasUsed = ({ bill, usageByUnit }: UsageGroup) =>
  [bill.payment?.curr?.total, bill.invoice?.curr?.total, ...(usageByUnit ?? []).map(({ curr }) => curr)].some(Number);

const keyOf = ({ mrn, resourceId }: ResourceBillSummary) => mrn || resourceId;
const wasBilledBefore = ({ payment, invoice }: ResourceBillSummary) => !!(payment?.prev?.total || invoice?.prev?.total);
const isBilled = ({ payment, invoice }: ResourceBillSummary) => !!(payment?.curr?.total || invoice?.curr?.total);
/** A refund that is over is no fall. */
const hasCost = ({ payment, invoice }: ResourceBillSummary) =>
  Math.max(payment?.curr?.total ?? 0, invoice?.curr?.total ?? 0) > 0;

/** In so many days there is a bill of all that is paid by the month. */
const LATELY = 31 + LATEST_BILLS;

/**
 * What a period is compared with. A month, quarter or year so far is beside the same part of the one before: beside as many days up
 * to its end, what is paid on the first would seem to be new, or to have risen.
 */
function daysBefore({ start, end }: TimePeriod): TimePeriod {
  const months = { kind: 'range', start, end: monthEnd(end) } as const;
  return start.endsWith('-01') && !isWholeMonths(start, end)
    ? { start: previousOf(months).start, end: sameDayBefore(months, end) }
    : previousOf({ kind: 'range', start, end });
}

const isBilledByMonth = ({ accountType }: ResourceBillSummary) => !supportsDailyCostData(accountType);
const MORE_RESOURCES =
  'There are more than these, so one that only another list names may be neither new nor gone. qan_bills tells what all cost together';
const MOST_COMPARED = 200;

/** The first weeks of an account have nothing to be compared with: no range is known of their days. */
const isJudged = ({ anomaly }: AnomalyDay) => {
  const range = anomaly?.payment?.onDemand?.range;
  return !range?.skipped || range.upper > 0;
};

interface AskedDays {
  accountId: string;
  month: string;
  currency?: string;
  accessId?: string | undefined;
}

interface AskedUnits extends Omit<AskedDays, 'accountId'> {
  domainId: string;
  /** Absent: the whole organisation. */
  unitId?: string | undefined;
}

/** The days of a month that stand out. */
async function unusualDays(
  engine: EngineClient,
  { accountId: id, month, currency: toCurrency = '', accessId: grant }: AskedDays,
) {
  const { dataPlane } = await engine.query<{ dataPlane?: AnomalyAnswer | null }>(
    `prov/account/${id}/bills/anomaly`,
    {
      granularity: 'daily',
      timePeriod: daysOf(month, month),
      groupBy: 'total',
      includes: { dimensions: [] },
      toCurrency,
      skipGroups: true,
    },
    grant,
  );
  return unusualAmong(dataPlane?.anomalies ?? []);
}

interface JudgedUnit {
  anomalies?: List<AnomalyDay>;
  /** "/" names the organisation itself. */
  children?: List<{ id: string; fullName?: string; anomalies?: List<AnomalyDay> }>;
}

/**
 * A cost centre is judged by what it bears itself: a rise that is small for an account may be large for it, and one in
 * another part of the account isn't its own.
 */
async function unusualDaysOfUnits(
  engine: EngineClient,
  { domainId, unitId, month, currency: toCurrency = '', accessId: grant }: AskedUnits,
) {
  const { dataPlane } = await engine.query<{ dataPlane?: JudgedUnit | null }>(
    `domain/${domainId}/bills/anomaly`,
    {
      domainId,
      ...(unitId && { unitId }),
      groupId: unitId ?? domainId,
      groupBy: 'unit',
      rulesetId: await defaultRuleset(engine, domainId, grant),
      granularity: 'daily',
      timePeriod: daysOf(month, month),
      toCurrency: reportingCurrency(toCurrency),
    },
    grant,
  );
  const below = (dataPlane?.children ?? []).filter(({ id, fullName }) => fullName !== '/' && id !== unitId);
  return {
    ...unusualAmong(dataPlane?.anomalies ?? []),
    units: below.map(({ id, fullName: path, anomalies }) => ({ id, path, ...unusualAmong(anomalies ?? []) })),
  };
}

function unusualAmong(judged: readonly AnomalyDay[]) {
  // Today's bill still grows: that nothing is unusual in it yet says nothing.
  const judgedUpTo = judged.findLast(day => !day.noData && day.timestamp < today() && isJudged(day))?.timestamp;
  if (!judgedUpTo) {
    return {
      neverJudged:
        'Nobody can tell whether a day of this month was unusual: none has costs yet that can be compared with enough days before it',
    };
  }
  const days = judged.flatMap(day => {
    const { timestamp, currency: of, anomaly } = day;
    const metric = tellingMetric([day], 'payment');
    return (['onDemand', 'subscription'] as const).flatMap(kind => {
      const range = anomaly?.[metric]?.[kind]?.range;
      if (!range) return [];
      const { curr, expected, lower, upper, isAnomaly, skipped } = range;
      // The days after a rise have costs beyond the usual, too, where they don't rise further.
      const notAlerted = skipped && upper > 0 && curr > upper;
      if (!notAlerted && (!isAnomaly || skipped)) return [];
      const amounts = {
        [metric]: toCent(curr),
        expected: toCent(expected),
        usualFrom: toCent(lower),
        usualTo: toCent(upper),
      };
      return [{ day: timestamp, kind, currency: of, ...(notAlerted && { notAlerted }), ...amounts }];
    });
  });
  return { judgedUpTo, days };
}

export const detailTools = [
  dataTool(
    'qan_usage',
    'Lists what an account used and paid for in a period, by charge item: quantities with their units, and costs. With filters for one service it shows what its bill is made of. Traffic, licences and backups are also charged within other services, such as servers and databases: asked what all of a kind costs, look for it among the items of every account, as the services of that name in qan_bills are only a part. Quantities add up over the period: what is stored counts anew each hour, day or month, so its sum is not how much there is. Asked that, read the last whole month for GB-Mo or GB/Month and one whole day for GB, and divide GB·h by the hours.',
    modelInput({ ...detailInput, granularity }),
    async (engine, input) => {
      const { accountId: id, start, end, granularity, accessId: grant, ...rest } = input;
      const frames = framesOf(start, end, granularity);
      const part = await onlyPart(engine, id, grant);
      const isPart = isFiltered(rest) || !!part.onlyPart;
      const reads = readFrames(frames, async frame => {
        const query = {
          ...frame,
          groupBy: 'service',
          chargeType: '',
          includes: { dimensions: rest.filters, tag: rest.tag ?? null },
          toCurrency: rest.currency,
          hasLimit: false,
          skipDetail: true,
        };
        type Usage = { usageList?: List<UsageBucket> };
        return (await engine.query<Usage>(`prov/account/${id}/bill/usage/v2`, query, grant)).usageList;
      });
      const [buckets, billed, bills, lacksBefore] = await Promise.all([
        reads,
        billedUpTo(engine, id, daysOf(start, end), grant),
        // What a filter or a share leaves doesn't tell whether there are any.
        isPart ? readTotals(engine, id, frames, grant).catch(() => null) : null,
        isPart ? lacksBillBefore(engine, id, { start, end }, grant) : () => false,
      ]);
      const known =
        bills ??
        buckets.map(({ timestamp, byGroup }) => {
          const { payment, invoice } = joined((byGroup ?? []).map(({ bill }) => bill));
          // What was used before is listed with nothing, too. The money tells whether anything is expected.
          return { timestamp, noData: !isPart && !byGroup?.some(wasUsed), payment, invoice };
        });
      const isLate = (timestamp: string) => endsAfter(timestamp, billed);
      const { gaps, marksOf, marksOfSum, amountsIn } = lackingIn({ start, end }, known, isLate);
      const knownPeriods = buckets.map(
        ({ timestamp }) => known.find(each => each.timestamp === timestamp) ?? { timestamp, noData: true },
      );
      const isDetailed = buckets.length <= MOST_PERIODS_IN_DETAIL;
      const items = buckets.map(({ byGroup }, index) =>
        // What the others used before stands in the period before them.
        itemsOf(byGroup, isDetailed && index === 0 && !marksOf(knownPeriods[index]!).partial),
      );
      const chosen = dearest(items, entriesEach(topOf(rest.top, frames), buckets.length));
      const currencies = buckets.map(({ byGroup }) => byGroup?.[0]?.bill.currency);
      const periods = knownPeriods.map((knownPeriod, index) => {
        const hadAny = isPart ? !lacksBefore(knownPeriod.timestamp) : hadBill(items[index]!.map(({ money }) => money));
        return {
          period: knownPeriod.timestamp,
          ...marksOf(knownPeriod),
          currency: currencies[index],
          items: listed(items[index]!, chosen, amountsInLists(amountsIn(knownPeriod, hadAny), buckets.length)),
        };
      });
      const isEmpty = (of: typeof periods) => of.every(period => period.items.length === 0);
      const days = periods.filter(({ period }) => period.length > 7);
      const nothingPosted =
        days.length > 0
          ? 'Nothing is posted of these days. An account that is billed by the month has its costs in whole months only'
          : 'No charge items are known of this time';
      const missed = marksOfSum.noData ? {} : await missedIn(engine, id, isEmpty(periods) ? [] : periods, input);
      const isUnposted = isEmpty(periods) || (days.length > 0 && isEmpty(days));
      const hint = {
        ...part,
        ...toldUpTo(billed, daysOf(start, end)),
        ...missed,
        ...(isUnposted && !missed.nothingMatches ? { nothingPosted } : {}),
        ...(isPart && !bills ? {} : gaps),
      };
      if (isEmpty(periods)) return hint;
      if (periods.length < 2) return { ...hint, periods };
      const sums = markEntered(itemsOf(aggregateUsageGroups(buckets)), items.flat());
      const total = { currency: currencies.find(Boolean), ...marksOfSum, items: largestInSum(sums, rest.top) };
      return { ...hint, total, periods };
    },
  ),

  dataTool(
    'qan_resources',
    "Lists an account's most expensive resources in a period. Of several accounts the dearest may be in a small one: ask each whose bill is larger than what you have found, all in one currency. What is notBilledSince a day has ended, unless it is paid by the year: don't advise to stop or cancel it. Of the others, too, ask for the last days before you do. To count what there is now, as servers, take those of the last whole day, and of the 31 days up to it those with a subscription: a longer time also lists what has ended within it. What is notNew was there before, though its previousPayment is 0: it is paid by the month, had another tag or none, or a savings plan or reservation covered it. What has begunBefore the period isn't new in it, only beside the days compared with. What is billedOnlyBefore cost something in those days and nothing in the period: name it among what fell. It has ended, unless it is paid by the year. Tags aren't listed, which doesn't mean that there are none: to learn whose a resource is, ask with tag for each value of such a key (qan_bill_dims).",
    modelInput(detailInput),
    async (engine, input) => {
      const { accountId: id, start, end, accessId: grant, ...rest } = input;
      const timePeriod = daysOf(start, end);
      const [billed, part, lacked] = await Promise.all([
        billedUpTo(engine, id, timePeriod, grant),
        onlyPart(engine, id, grant),
        monthsWithout(engine, id, timePeriod, grant),
      ]);
      // Of a period that isn't billed to its end, the one before would be longer.
      const isOver = timePeriod.end < today() && timePeriod.end <= billed;
      const before = daysBefore(timePeriod);
      // What lacks a month is no measure for another period, nor can it be measured by one.
      const isWhole = isOver && lacked?.length === 0;
      const isCompared = isWhole && (await monthsWithout(engine, id, before, grant))?.length === 0;
      const list = async (asked: object) => {
        const { summaries } = await engine.query<{ summaries?: List<ResourceBillSummary> }>(
          `prov/account/${id}/list-resource-bill-range-summary`,
          {
            timePeriod,
            includes: { dimensions: rest.filters, tag: rest.tag ?? null },
            toCurrency: rest.currency,
            summaryOnly: true,
            skipTotal: true,
            ...asked,
          },
          grant,
        );
        return summaries ?? [];
      };
      const dearestBy = (sortBy: Metric) =>
        list({
          // The engine knows the costs before only of the period that it is told.
          ...(isCompared && { comparisonPeriod: before }),
          // One more tells whether these are all. Which of them have moved most is found among more.
          limit: Math.max(rest.top, isCompared ? MOST_COMPARED : 0) + 1,
          sortBy,
        });
      /** Which of these there were in other days, also if they cost nothing then, as what a savings plan covers. */
      const presentIn = async (days: TimePeriod, resources: readonly ResourceBillSummary[]) => {
        const values = resources.flatMap(({ mrn }) => mrn || []);
        // What was tagged since, or has another tag now, was there as well, and still is.
        const untagged = rest.filters.filter(({ key }) => !/^v?tag::/.test(key));
        const includes = { dimensions: [...untagged, { key: 'mrn', values }], tag: null };
        const asked = { timePeriod: days, limit: values.length, includes };
        const found = values.length > 0 ? await list(asked) : [];
        return new Set(found.filter(each => isBilled(each) || each.price?.total).map(keyOf));
      };
      /** The engine lists only what is billed in the period, yet nothing falls more than what has ended. */
      const readGone = async (among: readonly ResourceBillSummary[]) => {
        const listedKeys = new Set(among.map(keyOf));
        const sortBy = tellingMetric(among, 'payment');
        const earlier = await list({ timePeriod: before, limit: MOST_COMPARED, sortBy });
        const missing = earlier.filter(each => each.mrn && hasCost(each) && !listedKeys.has(keyOf(each)));
        // What is paid by the month may only be due later.
        const month = { start: addDays(timePeriod.end, -30), end: timePeriod.end };
        const paidByMonth = missing.filter(
          ({ payment, invoice }) => payment?.curr?.subscription || invoice?.curr?.subscription,
        );
        const present = await Promise.all([presentIn(timePeriod, missing), presentIn(month, paidByMonth)]);
        return missing.filter(each => !present.some(keys => keys.has(keyOf(each))));
      };
      let found = await dearestBy('payment');
      if (!isWholeMonths(timePeriod.start, timePeriod.end) && found.some(isBilledByMonth))
        throw new Error('This account is billed by the month only: ask for whole months');
      // Credits have paid for the last ones, and perhaps for what was billed most.
      if (found.length > rest.top && !found[rest.top]?.payment?.curr?.total) found = await dearestBy('invoice');
      const lately = { start: addDays(today(), -LATELY), end: today() };
      // After a sync has stopped, what is paid by the month would seem to have ended.
      const lastDays = { start: addDays(today(), -LATEST_BILLS), end: today() };
      const recent =
        found.length > 0 && timePeriod.start < lately.start
          ? await readTotals(engine, id, [{ granularity: 'daily', timePeriod: lastDays }], grant).catch(() => [])
          : [];
      const mayHaveEnded = lastPostedDay(recent, today()) ? found : [];
      const seemNew = isCompared ? found.filter(resource => isBilled(resource) && !wasBilledBefore(resource)) : [];
      // What is paid by the month wasn't in every week before. What has begun since is new beside that.
      const earlier = { start: addDays(before.end, -LATELY), end: before.end };
      // Between the same days of two months lie others.
      const between = { start: addDays(before.end, 1), end: addDays(timePeriod.start, -1) };
      // The amounts are right without these.
      const none = () => new Set<string>();
      const [present, known, begun, gone] = await Promise.all([
        presentIn(lately, mayHaveEnded).catch(none),
        presentIn(earlier, seemNew).catch(none),
        presentIn(between, between.start <= between.end ? seemNew : []).catch(none),
        isCompared && found.length > 0 ? readGone(found).catch(() => []) : [],
      ]);
      // Without any, the account's own bills have stopped.
      const hasEnded = ({ mrn }: ResourceBillSummary) => !!mrn && present.size > 0 && !present.has(mrn);
      const nameOf = (resource: ResourceBillSummary) => ({
        id: resource.resourceId,
        name: resource.alias || undefined,
        service: resource.serviceName,
        kind: resource.resourceTypeName || undefined,
        region: resource.regionName || undefined,
        // They may differ.
        currency: resource.currency || rest.currency || undefined,
      });
      const entries: Listed[] = found.map(resource => ({
        key: keyOf(resource),
        money: resource,
        name: () => ({
          ...nameOf(resource),
          ...(hasEnded(resource) && { notBilledSince: lately.start }),
          ...(known.has(keyOf(resource))
            ? { notNew: true }
            : begun.has(keyOf(resource)) && { begunBefore: timePeriod.start }),
        }),
      }));
      // Where many servers renew on one day, each has risen as much as a new one.
      const others = entries.slice(0, MOST_COMPARED).filter(({ key }) => !known.has(key));
      const moved = isCompared ? movedMost([others], Math.floor(rest.top / MOVED)) : [];
      const chosen = entries.filter(({ key }, index) => index < rest.top || moved.includes(key));
      // Whole days alone can be compared with those before: beside the list of the last month, others would seem to be new.
      const [lastWhole] = [billed, addDays(today(), -1)].toSorted();
      const nothingListed = isOver
        ? 'Not every provider bills by resource: qan_usage lists what was paid for'
        : 'There may be no bills of this time yet, and not every provider bills by resource';
      return {
        ...part,
        ...(found.length > 0 ? {} : { nothingListed }),
        ...(isOver ? {} : { partial: true, ...toldUpTo(billed, timePeriod) }),
        ...(lacked?.length ? { withoutBills: lacked } : {}),
        ...(isCompared && { previousPaymentIsOf: before }),
        ...(!isOver &&
          timePeriod.start <= lastWhole! &&
          !found.some(isBilledByMonth) && {
            notCompared: `Asked what rose, fell or is new, ask again with the end ${lastWhole}: that compares with as many days before`,
          }),
        ...(await missedIn(engine, id, found, input)),
        ...(found.length > chosen.length && { moreExist: MORE_RESOURCES }),
        resources: listed(chosen, new Set(chosen.map(({ key }) => key)), isCompared ? amountsOf : sumsOf),
        ...(gone.length > 0 && {
          billedOnlyBefore: gone.slice(0, rest.top).map(resource => {
            const { payment: previousPayment, invoice: previousInvoice } = sumsOf(resource);
            return {
              ...nameOf(resource),
              payment: 0,
              previousPayment,
              ...(previousInvoice !== previousPayment && { previousInvoice }),
            };
          }),
        }),
      };
    },
  ),

  dataTool(
    'qan_anomalies',
    "Lists unusual days, as far as judgedUpTo. Without an account: how many each has in the month. With one: the days that cost more or less than expected. With a domainId: those of the organisation, or of its cost centre, and of each unit right below. These are judged by what they bear, so never tell them by the days of accounts. Days with notAlerted aren't counted: small rises, today, which is judged once it is over, and the days after a rise that stay as high; these belong to what the rise cost.",
    modelInput({
      month: z
        .string()
        .regex(/^\d{4}-\d\d$/)
        .describe('Early in a month, recent days lie in the one before, too: ask for both'),
      accountId: accountId.optional(),
      domainId: anyId.optional().describe('Id of an organisation, in place of an account'),
      unitId: anyId.optional().describe('Id of a cost centre of the organisation'),
      currency,
      accessId,
    }),
    async (engine, { accountId: id, domainId, unitId, ...asked }) => {
      if (id && (domainId || unitId)) throw new Error('Ask for an account or for an organisation, not for both');
      if (unitId && !domainId) throw new Error('A cost centre needs the domainId of its organisation');
      if (domainId) return unusualDaysOfUnits(engine, { domainId, unitId, ...asked });
      if (id) return unusualDays(engine, { accountId: id, ...asked });
      // The engine's own counts are of the day on which somebody last looked, and of no account at which nobody did.
      const [{ accountList }, shared, leftOut] = await Promise.all([
        engine.read<{ accountList?: List<{ id: string; name: string }> }>('prov/account'),
        sharedAccounts(engine).catch(() => []),
        sharedOrganisationsLeftOut(engine),
      ]);
      const own = (accountList ?? []).map(account => ({ accountId: account.id, name: account.name }));
      const others = shared.map(account => ({
        accountId: account.accountId,
        name: account.accountName,
        accessId: account.rbacAccessId,
      }));
      const accounts = await askEach([...own, ...others], async account => {
        try {
          const { judgedUpTo, days } = await unusualDays(engine, { month: asked.month, ...account });
          if (!days) return { ...account, neverJudged: true };
          return { ...account, count: days.filter(({ notAlerted }) => !notAlerted).length, judgedUpTo };
        } catch (error) {
          return { ...account, problem: (error as Error).message };
        }
      });
      return { ...leftOut, accounts };
    },
  ),

  dataTool(
    'qan_balance',
    'Reads what is left on a prepaid account. Not every provider tells it.',
    modelInput({ accountId, currency, accessId }),
    async (engine, { accountId: id, currency: toCurrency, accessId: grant }) => {
      const path = `prov/account/${id}/balance?${new URLSearchParams({ toCurrency }).toString()}`;
      const { balance } = await engine.read<{ balance?: { amount?: number; currency: string } | null }>(path, grant);
      return {
        balance: balance
          ? { amount: 0, ...balance }
          : 'Not known: the provider does not tell it, or of this account the user sees only a part',
      };
    },
  ),
];
