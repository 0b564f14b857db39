/*
 * Describes the reads of one account's bills, usage and anomalies for react-query: the key, the
 * fetch and how long the answer is kept. Each key holds the account, the request and the grant, so
 * answers under different grants never mix; whatever else changes an answer must join the key as
 * well. The query's signal is passed down, so a read that no view needs can be cancelled. Single
 * requests go to `BillsService`, spans of days to `listABillsSpan`.
 */
import { queryOptions } from '@tanstack/react-query';
import { byTimestamp } from '#common/byTimestamp.ts';
import { aggregateABillDetailRows } from '#common/aggregateUsage.ts';
import type { BillQuery, BillRequest, UsageQuery } from '#common/billRequests.ts';
import type { UsageAnswer, UsageHistoryPoint } from './accountBillCalls.ts';
import { BillsService } from './BillsService.ts';
import { listABillsSpan, type SpanDisplay } from './billSpans.ts';
import { requireQuerySuccess } from './requireQuerySuccess.ts';

/**
 * In milliseconds: for half a minute an answer is shown again without asking anew.
 */
const FRESH = 30_000;

// Bills with their detail rows are large: they go as soon as no view shows them.
const keptFor = ({ skipRows }: BillRequest) => (skipRows ? FRESH : 0);

/** One account's days with the verdict on each, without its groups. */
export const anomalyOverviewOptions = (accountId: string, req: BillQuery, rbacAccessId = '') =>
  queryOptions({
    queryKey: ['bills', 'anomalyOverview', accountId, req, rbacAccessId],
    queryFn: async ({ signal }) => {
      const answer = await BillsService.listABillAnomaly(accountId, { ...req, skipGroups: true }, rbacAccessId, signal);
      // The empty list matters: react-query takes undefined as a failed fetch.
      return requireQuerySuccess(answer).data?.dataPlane?.anomalies ?? [];
    },
    staleTime: FRESH,
    gcTime: FRESH,
  });

/**
 * Asks once, for the period in `req` itself; `billSpanOptions` is for spans that may need several
 * requests.
 */
export const billDataOptions = (accountId: string, req: BillQuery, rbacAccessId = '') =>
  queryOptions({
    queryKey: ['bills', 'accountData', accountId, req, rbacAccessId],
    queryFn: async ({ signal }) => {
      const answer = await BillsService.listABills(accountId, req, rbacAccessId, signal);
      return requireQuerySuccess(answer).data?.dataPlane?.bills ?? [];
    },
    staleTime: FRESH,
    gcTime: keptFor(req),
  });

/**
 * `display` is part of the key because the same dates give different records when partial months
 * are folded.
 */
export const billSpanOptions = (
  accountId: string,
  req: BillRequest,
  start: string,
  end: string,
  display?: SpanDisplay,
  rbacAccessId = '',
) =>
  queryOptions({
    queryKey: ['bills', 'accountSpan', accountId, req, start, end, display, rbacAccessId],
    queryFn: ({ signal }) => listABillsSpan(accountId, req, start, end, rbacAccessId, display, signal),
    staleTime: FRESH,
    gcTime: keptFor(req),
  });

/**
 * Has a key of its own, apart from `billSpanOptions`, since it caches aggregated rows and not
 * bills.
 */
export const billDetailRowsOptions = (
  accountId: string,
  req: BillRequest,
  start: string,
  end: string,
  display?: SpanDisplay,
  rbacAccessId = '',
) =>
  queryOptions({
    queryKey: ['bills', 'accountDetailRows', accountId, req, start, end, display, rbacAccessId],
    queryFn: async ({ signal }) => {
      // Must follow the spread: a request made for totals may carry `skipRows: true`, which would
      // leave nothing to aggregate.
      const withRows = { ...req, skipRows: false };
      const bills = await listABillsSpan(accountId, withRows, start, end, rbacAccessId, display, signal);
      return aggregateABillDetailRows(bills, req.groupBy);
    },
    staleTime: FRESH,
    gcTime: 0,
  });

/** The daily quantities of one charge item. */
export const usageHistoryOptions = (accountId: string, req: UsageQuery, rbacAccessId = '') =>
  queryOptions({
    queryKey: ['bills', 'usageHistory', accountId, req, rbacAccessId],
    queryFn: async ({ signal }) =>
      usageHistory((await BillsService.listUsageV2(accountId, req, rbacAccessId, signal)).data, req.usageHistory),
    staleTime: FRESH,
    gcTime: 0,
  });

/**
 * Keeps the whole checked answer with its groups, where `anomalyOverviewOptions` asks without
 * groups and keeps only the list.
 */
export const anomalyAnalysisOptions = (accountId: string, req: BillQuery, rbacAccessId = '') =>
  queryOptions({
    queryKey: ['bills', 'anomalyAnalysis', accountId, req, rbacAccessId],
    queryFn: async ({ signal }) =>
      requireQuerySuccess(await BillsService.listABillAnomaly(accountId, req, rbacAccessId, signal)),
    staleTime: FRESH,
    gcTime: 0,
  });

/** Engines that don't know the question answer with all usage, from which the days are read. */
export function usageHistory(
  answer: UsageAnswer | null | undefined,
  item: UsageQuery['usageHistory'],
): UsageHistoryPoint[] {
  // An empty list is an answer too and is returned as it stands; only a missing one leads to the
  // fallback.
  if (answer?.dailyUsage) return answer.dailyUsage;
  const unitName = (unit?: string) => unit?.trim().toLowerCase();
  const days = new Map<string, number>();
  for (const { timestamp, byGroup } of answer?.usageList ?? []) {
    // Cuts a time off, so "2024-01-02T00:00:00Z" and "2024-01-02" add up to one day.
    const day = timestamp.slice(0, 10);
    for (const group of byGroup ?? []) {
      if (group.serviceName !== item?.serviceName || group.chargeItemName !== item?.chargeItemName) continue;
      for (const { unit, curr } of group.usageByUnit ?? []) {
        // Units match regardless of case and outer blanks, " GB " and "gb" alike, while the names
        // above must match exactly. Quantities of 2 and 3 on one day give 5.
        if (unitName(unit) === unitName(item?.unit)) days.set(day, (days.get(day) ?? 0) + curr);
      }
    }
  }
  // The map keeps the order in which days were first met, which need not be by date.
  return Array.from(days, ([timestamp, usage]) => ({ timestamp, usage })).sort(byTimestamp);
}
