import type { AnomalyDay } from '#common/billRecords.ts';
import type { Overview, OverviewItem } from '#common/overview/overviewRecords.ts';
import { unjudgedUpTo } from '#common/judgedDays.ts';
import { EPSILON } from '#common/money.ts';
import { addDays, fmt } from '#common/period.ts';
import { formatDateTime } from '#common/time.ts';
import { isVtagGroupBy } from '#common/virtualTags.ts';
import { buildViewHeader } from '#page/app/context/agent/prompts.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';
import { NO_BILLS, ON_AGE, ON_CREDITS, ON_SUBSCRIPTIONS, onRates } from '#page/billParts/aggregate/analysisPrompt.ts';
import { i18n } from '#page/config/i18n.ts';
import { shortResource } from './costBrief.ts';

const TASK = [
  'Analyze this evidence first. It already contains the cost change, anomaly, new-item, resource, charge-item and usage facts available in the brief. Do not rediscover the whole bill or search for tools by default. Make at most two focused read-only queries only if a missing fact would materially change the verdict; otherwise state the gap and offer a follow-up investigation.',
  'Write a useful decision brief, about 400–600 Chinese characters or equivalent in the requested language: one-sentence verdict, then up to three ranked findings with specific amount, comparison basis, resource or charge item, and the reason each matters. End with the most valuable next check. A small Markdown table is optional when it makes evidence easier to scan; do not use a render_table tool or force empty sections.',
];

/** Two months both hold what is billed monthly: a savings plan that ended explains why its servers have become dearer. */
const ON_MONTHLY =
  'What is paid by the year, as a registration or upfront fee, is billed in one month: where only one of two months or quarters holds it, say that it was billed there, and take it neither for a trend nor for something begun, ended or saved. What is paid by the month, as a support or savings plan, has begun or ended where only one holds it, unless its bill of a partial period is still to come.';

const isMonthStart = (bucket: string) => bucket.length === 7 || bucket.endsWith('-01');

/**
 * The days after a rise that stay as high aren't flagged, nor are small rises. Where one of them or the last few are looked at
 * alone, they would pass for usual.
 */
const aboveUsualIn = (days: readonly AnomalyDay[]) =>
  days
    .flatMap(({ timestamp, anomaly }) =>
      (['onDemand', 'subscription'] as const).flatMap(chargeType => {
        const range = anomaly?.payment?.[chargeType]?.range;
        if (!range?.skipped || range.upper <= 0 || range.curr <= range.upper) return [];
        return [{ ts: timestamp, chargeType, curr: range.curr, usualUpTo: range.upper }];
      }),
    )
    .slice(-5);

/** How the evidence must not be taken. Each rule costs the agent attention: it hears those that matter here. */
function cautionsOn(evidence: ReturnType<typeof evidenceOf>, billedIn: string): string {
  const { basis, totals, anomalies, aboveUsual, costChanges } = evidence;
  const { comparison, start, end, previousSpan } = basis;
  return [
    'For comparison=per-bucket, compare per-day or per-month averages, never unequal period totals.',
    comparison === 'whole-previous' &&
      'For comparison=whole-previous, previous amounts are those of the whole period before, while this one is not over: state no change.',
    previousSpan
      ? [start, previousSpan[0]].every(isMonthStart)
        ? ON_MONTHLY
        : ON_SUBSCRIPTIONS
      : 'For comparison=none nothing comparable is known of the time before: state no change, and call nothing new.',
    previousSpan && previousSpan[0].slice(0, 7) !== end.slice(0, 7) && onRates(basis.currency, [billedIn]),
    'A partial period is provisional.',
    totals.invoiced && `${ON_CREDITS}, and call nothing new or gone for which credits had paid.`,
    'Usage quantity alone does not establish unit-price change; an anomaly flag does not prove its cause; new billing does not prove a user purchase, nor a new resource.',
    previousSpan &&
      basis.groupBy.startsWith('tag::') &&
      'What has no value of the tag is called "N/A": where that fell and others rose, these may only have got the tag since, and where it rose, lost it.',
    costChanges.some(({ items }) => items.length > 0) &&
      'Where the cost of an item moved and its usage did not, a refund, a discount or a savings plan that began or ended explains it as well as a price. Where both moved alike, the resource may have begun or ended within one of the two periods: that alone makes it neither busier nor dearer.',
    anomalies?.length &&
      "An anomaly's excess is what lies outside its usual range, not the difference from what was expected. Of a rise that lasts, days that rose no further are not listed: take the sum of the listed ones neither for its cost nor for its length.",
    aboveUsual &&
      'The days in aboveUsual cost more than usual, too, though they are not flagged: they rose only a little, or no further than the days before them. Do not call them normal.',
    ON_AGE,
    'Distinguish observed facts, plausible explanations and missing evidence. Do not repeat the visible Top 5 ranking as analysis.',
  ]
    .filter(Boolean)
    .join(' ');
}

const LIMITS = 'Top groups 5; change groups 3 and items 3 each; anomalies/new items/resources 5 each.';
/** Invoices, and accounts that are billed by the month, are analysed by their sums. */
const ONLY_SUMS =
  ' Only totals and groups were read: nothing is known of charge items, resources and anomalies, nor whether any are new or gone. A group "total" is the whole bill.';

/** Empty lists would pass for a quiet period. */
const ON_CREDITS_ALONE =
  'Nothing was payable in this period, whatever was used: the lists lack it, and nothing is known of its anomalies. Read what was invoiced by service before you judge what it cost or how it changed.';

/** Not every account tells of its resources. */
const NO_RESOURCES =
  ' Resources were not compared: newItems, goneItems and the items of costChanges are empty because nothing is known of them.';

/** A month is mostly compared with one of another length. Without a word its services would seem to have cost a thirtieth. */
const averagesOf = (bucket: string) =>
  `Outside of totals and topResources, each current, previous and change is the average of one ${bucket}, usage too: name it so. currentPeriodAmount and previousPeriodAmount are sums. A subscription costs the same in a short month as in a long one: where its two sums are alike it has not changed, and moves the averages, also that of the total, by the length alone.`;

/** Without a word, what began weeks ago would seem to be new since the first of the month. */
const BETWEEN =
  'The days between previousSpan and this period are not compared: newItems may have begun in them, and goneItems ended. Call them new or gone since previousSpan, not in this period.';
/** Of a period that isn't over, what it is compared with a year before would pass for all that it cost then. */
const yearAgoOf = (buckets: string) =>
  `totals.yoy compares the ${buckets} of this period with the same ones a year before: its prev is not what the whole period cost then.`;
const UNTAGGED = ' Costs without a value of the virtual tag are called "N/A"; topResources lack them.';
const TODAY =
  'The last day was not over when this was read: what seems to have fallen by less than a day’s cost may not have.';
const STALE = 'Newer bills have come since, which the page shows already: say that this analysis is older.';

/** After the first two weeks of an account an empty list would pass for a quiet time, whatever they cost. */
const notJudged = (last: string) =>
  `Up to ${last} too few days are known for any to be judged: that none of these is among the anomalies does not make them usual. Look at totals.peak.`;

/** Of a month or quarter within which an account begins, its sum would pass for what the whole of it costs. */
const billsBegin = (first: string) =>
  `No bill is known before ${first}, which is no cost of 0: say that the totals are of the days since, and take them for no whole period.`;

const withoutBills = (months: readonly string[]) =>
  `${months.join(', ')}: no bill is known, which is no cost of 0. The totals lack these months: say so beside them, and take no fall from it.`;

const evidenceItem = (item: OverviewItem) => ({
  resource: item.resource || shortResource(item.resourceId),
  resourceId: item.resourceId,
  service: item.service,
  region: item.region || undefined,
  chargeItem: item.chargeItem,
  current: item.curr,
  previous: item.prev,
  change: item.delta,
  changePercent: item.deltaPct,
  currentPeriodAmount: item.currTotal ?? item.curr,
  previousPeriodAmount: item.prevTotal ?? item.prev,
  usage: item.usage.slice(0, 3).map(({ unit, curr, prev }) => ({ unit, current: curr, previous: prev })),
});

/** The order of the fields is part of the prompt. */
function evidenceOf(
  overview: Overview,
  latestSyncAt: string | undefined,
  isStale: boolean,
  days: readonly AnomalyDay[],
) {
  const { meta, totals, services, drivers, anomalies, newItems, goneItems, topResources, topResourcesScope } = overview;
  const { currResources, prevResources } = overview.counts;
  const isPerBucket = meta.mode === 'per-bucket';
  const isDaily = meta.granularity === 'daily';
  // Without a bill before, everything would seem to be new. Months that are cut have no average to compare.
  const isCut = (isPerBucket && totals.currPer === null) || (meta.isPreviousCut && meta.granularity === 'monthly');
  const hasPrevious = meta.prevBuckets > 0 && !isCut;
  const now = fmt(new Date(meta.fetchedAt));
  const last = meta.currSpan?.[1];
  // On its last day a month is no longer cut.
  const isUntilToday = last === now || (meta.end === now && last === now.slice(0, 7));
  const isUnknown = meta.noData || (meta.currBuckets === 0 && meta.end >= now);
  const hasGap =
    hasPrevious && meta.partial && meta.mode === 'same-period' && meta.prevSpan![1] < addDays(meta.start, -1);
  const isOnCredits = !!totals.invoiced?.curr && Math.abs(totals.curr) < EPSILON;
  const ifCompared = (amount: number | null) => (hasPrevious ? amount : null);
  const aboveUsual = aboveUsualIn(days);
  const unjudged = unjudgedUpTo(days);
  const first = days.find(({ noData }) => !noData)?.timestamp ?? meta.start;
  const isBegunWithin = first > meta.start && days[0]!.timestamp === meta.start;
  const hasResources = currResources + prevResources > 0;
  const unknown = hasResources ? '' : anomalies.available ? NO_RESOURCES : ONLY_SUMS;
  const untagged = isVtagGroupBy(meta.groupBy) && topResources.length > 0 ? UNTAGGED : '';
  return {
    basis: {
      metric: meta.metric,
      currency: meta.currency,
      period: meta.period,
      start: meta.start,
      end: meta.end,
      partial: meta.partial || isUntilToday,
      ...(isUnknown && { noBills: NO_BILLS }),
      ...(isBegunWithin && { billsBegin: billsBegin(first) }),
      ...(meta.withoutBills && { withoutBills: withoutBills(meta.withoutBills) }),
      ...(isUntilToday && { today: TODAY }),
      ...(isOnCredits && { credits: ON_CREDITS_ALONE }),
      ...(unjudged && !isOnCredits && { notJudged: notJudged(unjudged) }),
      comparison: hasPrevious ? meta.mode : 'none',
      ...(isPerBucket && hasPrevious && { averages: averagesOf(isDaily ? 'day' : 'month') }),
      granularity: meta.granularity,
      currentBuckets: meta.currBuckets,
      previousBuckets: hasPrevious ? meta.prevBuckets : 0,
      currentSpan: meta.currSpan,
      previousSpan: hasPrevious ? meta.prevSpan : null,
      ...(hasGap && { between: BETWEEN }),
      ...(meta.partial &&
        totals.yoy &&
        !isOnCredits && { yoy: yearAgoOf(isDaily ? 'billed days' : 'finished months') }),
      groupBy: meta.groupBy,
      snapshotFetchedAt: formatDateTime(new Date(meta.fetchedAt).toISOString()),
      latestSyncAt: latestSyncAt ? formatDateTime(latestSyncAt) : null,
      ...(isStale && { stale: STALE }),
      resourceScope: topResourcesScope ?? 'all',
      limits: LIMITS + unknown + untagged,
    },
    totals: {
      ...totals,
      curr: isUnknown ? null : totals.curr,
      prev: ifCompared(totals.prev),
      prevPer: ifCompared(totals.prevPer),
      // Beside sums that are compared it could only contradict them.
      perDeltaPct: isPerBucket ? ifCompared(totals.perDeltaPct) : null,
      // What credits pay would pass for a fall of all costs within a year.
      yoy: meta.mode === 'whole-previous' || isOnCredits ? null : totals.yoy,
      low: totals.low?.ts === now ? null : totals.low,
      prevWhole: meta.isPreviousCut ? null : ifCompared(totals.prevWhole),
      invoiced: totals.invoiced && { ...totals.invoiced, prev: ifCompared(totals.invoiced.prev) },
    },
    topGroups: services.items.slice(0, isUnknown ? 0 : 5).map(row => ({
      name: row.name,
      current: hasPrevious ? row.curr : (row.currTotal ?? row.curr),
      previous: ifCompared(row.prev),
      change: meta.mode === 'whole-previous' ? null : ifCompared(row.delta),
      currentPeriodAmount: row.currTotal ?? row.curr,
      previousPeriodAmount: ifCompared(row.prevTotal ?? row.prev),
    })),
    costChanges: drivers.slice(0, hasPrevious ? 3 : 0).map(({ name, curr, prev, delta, items }) => ({
      name,
      current: curr,
      previous: prev,
      change: delta,
      items: items.slice(0, 3).map(evidenceItem),
    })),
    anomalies: anomalies.available && !isOnCredits ? anomalies.items.slice(0, 5) : null,
    aboveUsual: aboveUsual.length > 0 ? aboveUsual : undefined,
    newItems: newItems.slice(0, hasPrevious ? 5 : 0).map(evidenceItem),
    goneItems: goneItems.slice(0, hasPrevious ? 3 : 0).map(evidenceItem),
    topResources: topResources.slice(0, 5).map(({ resource, service, region, amount, chargeItems }) => ({
      name: resource,
      service,
      region: region || undefined,
      amount,
      chargeItems: chargeItems.slice(0, 3).map(item => ({
        name: item.name,
        amount: item.amount,
        usage: item.usage.slice(0, 2),
      })),
    })),
  };
}

/** What the agent is asked when a user wants a brief analysed: the evidence comes along. */
export const buildOverviewAnalysisPrompt = (
  view: ViewContext,
  overview: Overview,
  /** The account's own currency. */
  billedIn: string,
  latestSyncAt?: string,
  isStale = false,
  /** The verdicts on the page. */
  days: readonly AnomalyDay[] = [],
): string => {
  const evidence = evidenceOf(overview, latestSyncAt, isStale, days);
  return [
    buildViewHeader(view),
    '',
    '[Brief evidence pack — computed by Tesvo from the current bill snapshot]',
    JSON.stringify(evidence),
    '',
    '[Brief analysis task]',
    ...TASK,
    cautionsOn(evidence, billedIn),
    '',
    i18n.t('agent:prompt.answerLanguage'),
  ].join('\n');
};
