import type { Overview, OverviewItem } from '#common/overview/overviewRecords.ts';
import { buildViewHeader } from '#page/app/context/agent/prompts.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';
import { i18n } from '#page/config/i18n.ts';
import { shortResource } from './costBrief.ts';

const TASK = [
  'Analyze this evidence first. It already contains the cost change, anomaly, new-item, resource, charge-item and usage facts available in the brief. Do not rediscover the whole bill or search for tools by default. Make at most two focused read-only queries only if a missing fact would materially change the verdict; otherwise state the gap and offer a follow-up investigation.',
  'Write a useful decision brief, about 400–600 Chinese characters or equivalent in the requested language: one-sentence verdict, then up to three ranked findings with specific amount, comparison basis, resource or charge item, and the reason each matters. End with the most valuable next check. A small Markdown table is optional when it makes evidence easier to scan; do not use a render_table tool or force empty sections.',
  'For comparison=per-bucket, compare per-day or per-month averages, never unequal period totals. A partial period is provisional. Usage quantity alone does not establish unit-price change; an anomaly flag does not prove its cause; new billing does not prove a user purchase. Distinguish observed facts, plausible explanations and missing evidence. Do not repeat the visible Top 5 ranking as analysis.',
];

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
function evidenceOf(overview: Overview, latestSyncAt: string | undefined) {
  const { meta, totals, services, drivers, anomalies, newItems, goneItems, topResources, topResourcesScope } = overview;
  // A quarter that still runs stands beside nothing: not all of it is new.
  const isCompared = meta.prevSpan !== null;
  return {
    basis: {
      metric: meta.metric,
      currency: meta.currency,
      period: meta.period,
      start: meta.start,
      end: meta.end,
      partial: meta.partial,
      comparison: meta.mode,
      granularity: meta.granularity,
      currentBuckets: meta.currBuckets,
      previousBuckets: meta.prevBuckets,
      currentSpan: meta.currSpan,
      previousSpan: meta.prevSpan,
      groupBy: meta.groupBy,
      snapshotFetchedAt: meta.fetchedAt,
      latestSyncAt: latestSyncAt || null,
      resourceScope: topResourcesScope ?? 'all',
      limits: 'Top groups 5; change groups 3 and items 3 each; anomalies/new items/resources 5 each.',
    },
    totals,
    topGroups: services.items.slice(0, 5).map(row => ({
      name: row.name,
      current: row.curr,
      ...(isCompared && { previous: row.prev, change: row.delta }),
      currentPeriodAmount: row.currTotal ?? row.curr,
      ...(isCompared && { previousPeriodAmount: row.prevTotal ?? row.prev }),
    })),
    costChanges: (isCompared ? drivers : []).slice(0, 3).map(({ name, curr, prev, delta, items }) => ({
      name,
      current: curr,
      previous: prev,
      change: delta,
      items: items.slice(0, 3).map(evidenceItem),
    })),
    anomalies: anomalies.available ? anomalies.items.slice(0, 5) : null,
    newItems: (isCompared ? newItems : []).slice(0, 5).map(evidenceItem),
    goneItems: goneItems.slice(0, 3).map(evidenceItem),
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
export const buildOverviewAnalysisPrompt = (view: ViewContext, overview: Overview, latestSyncAt?: string): string =>
  [
    buildViewHeader(view),
    '',
    '[Brief evidence pack — computed by Tesvo from the current bill snapshot]',
    JSON.stringify(evidenceOf(overview, latestSyncAt)),
    '',
    '[Brief analysis task]',
    ...TASK,
    '',
    i18n.t('agent:prompt.answerLanguage'),
  ].join('\n');
