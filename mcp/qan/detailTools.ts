import { z } from 'zod';
import type { AnomalyAnswer, AnomalyDay, List, Metric, UsageBucket, UsageGroup } from '#common/billRecords.ts';
import { aggregateUsageGroups } from '#common/aggregateUsage.ts';
import { askEach } from '#common/askEach.ts';
import { hadBill } from '#common/hadBill.ts';
import { isJudged, unjudgedUpTo } from '#common/judgedDays.ts';
import { modelInput } from '#common/modelInput.ts';
import { monthBefore, today } from '#common/period.ts';
import { tellingMetric } from '#common/tellingMetric.ts';
import {
  amountsInLists,
  dearest,
  entriesEach,
  hasRisen,
  joined,
  largestInSum,
  type Listed,
  listed,
  markEntered,
  MOST_PERIODS_IN_DETAIL,
  toCent,
} from './amounts.ts';
import { begunBefore, readWithBefore } from './begunGroups.ts';
import { billedUpTo, endsAfter, readTotals, toldUpTo, lacksBillBefore } from './billedUpTo.ts';
import {
  accessId,
  accountId,
  anyId,
  currency,
  dataTool,
  daysOf,
  type Frame,
  framesOf,
  granularity,
  isFiltered,
  periodInAccount,
  reportingCurrency,
  topOf,
} from './dataTool.ts';
import { missedIn } from './dimensions.ts';
import type { EngineClient } from './engineClient.ts';
import { begunWithin, lackingIn, unbilledBefore } from './lacking.ts';
import { resourceTool } from './resourceTool.ts';
import { defaultRuleset } from './scopeTools.ts';
import { onlyPart, sharedAccounts, sharedOrganisationsLeftOut } from './sharedTargets.ts';

/** A thousandth of a terabyte has its price, too. */
const quantity = (value: number) => (Math.abs(value) < 1 ? Number(value.toPrecision(3)) : toCent(value));

/** Some units begin with a number, too: 25 of "10,000 requests" mustn't pass for 25 requests. */
const used = (amount: number, unit: string) => `${quantity(amount)} ${/^\d/.test(unit) ? '× ' : ''}${unit}`;

/** Nothing where it is 0: what has no bill yet would seem unused. */
const usageIn = ({ usageByUnit }: UsageGroup, time: 'curr' | 'prev') =>
  (usageByUnit ?? []).flatMap(({ unit, [time]: amount }) => (amount ? used(amount, unit) : [])).join(', ') || undefined;

const keyOf = ({ uniqKey, dimListId }: UsageGroup) => uniqKey || dimListId || '';

/** `begun`: what was first used in the month before. `isWhole`: a part of a month would seem to use less than that. */
const itemsOf = (usage: List<UsageGroup> | undefined, begun?: ReadonlySet<string>, isWhole = false): Listed[] =>
  (usage ?? []).map(item => ({
    key: keyOf(item),
    money: item.bill,
    name: () => ({
      service: item.serviceName,
      item: item.chargeItemName,
      usage: usageIn(item, 'curr'),
      // Without it a higher price, as after a savings plan, passes for a higher use.
      previousUsage: isWhole ? usageIn(item, 'prev') : undefined,
      newTheMonthBefore: (begun?.has(keyOf(item)) && isMore(item)) || undefined,
    }),
  }));

/** What is paid on the first of each month is the same after an account's first one, which had no such day. */
const isMore = ({ bill, usageByUnit }: UsageGroup) =>
  hasRisen({ money: bill }) || !!usageByUnit?.some(({ curr, prev }) => curr > prev);

const wasUsed = ({ bill: { payment, invoice }, usageByUnit }: UsageGroup, time: 'curr' | 'prev' = 'curr') =>
  [payment?.[time]?.total, invoice?.[time]?.total, ...(usageByUnit ?? []).map(unit => unit[time])].some(Number);

const BILLED_AS_USUAL =
  'As much was billed as usual: credits or a discount have ended or begun, or somebody corrected the payment';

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

type UnusualDay = {
  day: string;
  kind: 'onDemand' | 'subscription';
  currency: string;
  notAlerted?: boolean;
  expected: number;
  usualFrom: number;
  usualTo: number;
  onlyPaymentChanged?: string;
} & Partial<Record<Metric, number>>;

function unusualAmong(judged: readonly AnomalyDay[]) {
  // Today's bill still grows: that nothing is unusual in it yet says nothing.
  const judgedUpTo = judged.findLast(day => !day.noData && day.timestamp < today() && isJudged(day))?.timestamp;
  if (!judgedUpTo) {
    return {
      neverJudged:
        'Nobody can tell whether a day of this month was unusual: none has costs yet that can be compared with enough days before it',
    };
  }
  const days = judged.flatMap((day): UnusualDay[] => {
    const { timestamp, currency: of, anomaly } = day;
    const metric = tellingMetric([day], 'payment');
    return (['onDemand', 'subscription'] as const).flatMap(kind => {
      const range = anomaly?.[metric]?.[kind]?.range;
      if (!range) return [];
      const { curr, expected, lower, upper, isAnomaly, skipped } = range;
      // The days after a rise have costs beyond the usual, too, where they don't rise further.
      const notAlerted = skipped && upper > 0 && curr > upper;
      if (!notAlerted && (!isAnomaly || skipped)) return [];
      // On the day after credits have ended, all that is used would seem to have begun.
      const billed = metric === 'payment' ? anomaly?.invoice?.[kind]?.range : undefined;
      const isBilledAsUsual =
        !!billed && billed.upper > 0 && billed.lower <= billed.curr && billed.curr <= billed.upper;
      const amounts = {
        [metric]: toCent(curr),
        expected: toCent(expected),
        usualFrom: toCent(lower),
        usualTo: toCent(upper),
      };
      return [
        {
          day: timestamp,
          kind,
          currency: of,
          ...(notAlerted && { notAlerted }),
          ...amounts,
          ...(isBilledAsUsual && { onlyPaymentChanged: BILLED_AS_USUAL }),
        },
      ];
    });
  });
  return { unjudgedUpTo: unjudgedUpTo(judged), judgedUpTo, days };
}

/**
 * What days that aren't alerted cost beyond the usual, if that is much for them: of a small account, none of all may be. A single one
 * may be that of a monthly fee.
 */
function aboveUsual(days: readonly UnusualDay[]) {
  const high = days.flatMap(({ day, notAlerted, payment, invoice, expected, currency: of }) => {
    const billed = payment ?? invoice ?? 0;
    return notAlerted && day < today() && billed >= 1.5 * expected ? { day, more: billed - expected, of } : [];
  });
  const amount = toCent(high.reduce((sum, { more }) => sum + more, 0));
  return high.length > 1 && amount >= 1
    ? { aboveUsual: { amount, currency: high[0]!.of, days: high.length, since: high[0]!.day } }
    : {};
}

export const detailTools = [
  dataTool(
    'qan_usage',
    'Lists what an account used and paid for in a period, by charge item: quantities with their units, and costs. With filters for one service it shows what its bill is made of. Traffic, licences and backups are also charged within other services, such as servers and databases: asked what all of a kind costs, look for it among the items of every account, as the services of that name in qan_bills are only a part. What is newTheMonthBefore was mostly used for a part of that month: compare days before you say that its use or cost has risen. Quantities add up over the period: what is stored counts anew each hour, day or month, so its sum is not how much there is. Asked that, read one whole day for GB and the last whole month for GB-Mo or GB/Month, but of an account billedOnlySince a day of that month one whole day, times the days of its month. Divide GB·h by the hours.',
    modelInput({ ...periodInAccount, granularity }),
    async (engine, input) => {
      const { accountId: id, start, end, granularity, accessId: grant, ...rest } = input;
      const frames = framesOf(start, end, granularity);
      const part = await onlyPart(engine, id, grant);
      const isPart = isFiltered(rest) || !!part.onlyPart;
      const read = async (frame: Frame) => {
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
      };
      // What was charged doesn't tell whether there are any, least of all what a filter or a share leaves of it.
      const totals = readTotals(engine, id, frames, grant).catch(() => null);
      const [{ before, found: buckets }, billed, bills, lacksBefore] = await Promise.all([
        readWithBefore(frames, read),
        billedUpTo(engine, id, daysOf(start, end), grant, totals),
        totals,
        isPart ? lacksBillBefore(engine, id, { start: monthBefore(start.slice(0, 7)), end }, grant) : () => false,
      ]);
      const known =
        bills ??
        buckets.map(({ timestamp, byGroup }) => {
          const { payment, invoice } = joined((byGroup ?? []).map(({ bill }) => bill));
          // What was used before is listed with nothing, too. The money tells whether anything is expected.
          return { timestamp, noData: !isPart && !byGroup?.some(item => wasUsed(item)), payment, invoice };
        });
      const isLate = (timestamp: string) => endsAfter(timestamp, billed);
      const { gaps, marksOf, marksOfSum, amountsIn } = lackingIn({ start, end }, known, isLate);
      const knownPeriods = buckets.map(
        ({ timestamp }) => known.find(each => each.timestamp === timestamp) ?? { timestamp, noData: true },
      );
      const isDetailed = buckets.length <= MOST_PERIODS_IN_DETAIL;
      const isCompared = isDetailed && !!knownPeriods[0] && !marksOf(knownPeriods[0]).partial;
      const begunIn = begunBefore(
        [...before, ...buckets],
        ({ byGroup }, time) => (byGroup ?? []).filter(item => wasUsed(item, time)).map(keyOf),
        month => isPart && !lacksBefore(month),
      );
      const items = buckets.map(({ timestamp, byGroup }, index) =>
        // What the others used before stands in the period before them.
        itemsOf(byGroup, begunIn(timestamp), isCompared && index === 0),
      );
      const chosen = dearest(items, entriesEach(topOf(rest.top, frames), buckets.length));
      const currencies = buckets.map(({ byGroup }) => byGroup?.[0]?.bill.currency);
      const periods = knownPeriods.map((knownPeriod, index) => {
        const hadAny = isPart ? !lacksBefore(knownPeriod.timestamp) : hadBill(items[index]!.map(({ money }) => money));
        const amounts = amountsIn(knownPeriod, hadAny);
        return {
          period: knownPeriod.timestamp,
          ...marksOf(knownPeriod),
          ...('previousPayment' in amounts(joined([])) ? unbilledBefore(knownPeriod) : {}),
          currency: currencies[index],
          items: listed(items[index]!, chosen, amountsInLists(amounts, buckets.length)),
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
      const answer = { ...hint, ...begunWithin(known, { start }) };
      if (periods.length < 2) return { ...answer, periods };
      const sums = markEntered(itemsOf(aggregateUsageGroups(buckets)), items.flat());
      const total = { currency: currencies.find(Boolean), ...marksOfSum, items: largestInSum(sums, rest.top) };
      return { ...answer, total, periods };
    },
  ),

  resourceTool,

  dataTool(
    'qan_anomalies',
    "Lists unusual days, as far as judgedUpTo. Of those up to unjudgedUpTo, as an account's first two weeks, nobody can tell whether they were: never call them usual, but look for peaks in qan_bills. Without an account: how many each has in the month. With one: the days that cost more or less than expected. With a domainId: those of the organisation, or of its cost centre, and of each unit right below. These are judged by what they bear, so never tell them by the days of accounts. Days with notAlerted aren't counted: small rises, today, which is judged once it is over, and the days after a rise that stay as high; these belong to what the rise cost. Where none is counted, aboveUsual is what such days cost beyond the expected: name it, in place of saying that nothing was unusual.",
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
          const { days, ...judged } = await unusualDays(engine, { month: asked.month, ...account });
          if (!days) return { ...account, neverJudged: true };
          const count = days.filter(({ notAlerted }) => !notAlerted).length;
          return { ...account, count, ...(count === 0 && aboveUsual(days)), ...judged };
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
