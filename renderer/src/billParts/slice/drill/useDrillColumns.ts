/*
 * Gives each column of a drill its entries. The columns are split at the first dimension that the
 * loaded rows don't carry: those before it are summed from the rows, and the rest are queried,
 * each under the choices made before it. Both kinds come back in one list in the order of
 * `columns`, so a caller can match them by index.
 */
import { type QueryFunctionContext, useQueries, useQueryClient } from '@tanstack/react-query';
import { useEffect, useId, useMemo } from 'react';
import type { BillDetailRow, BillGroup, Metric, TimePeriod } from '#common/billRecords.ts';
import type { BillQuery } from '#common/billRequests.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { listABillsSpan } from '#page/api/billSpans.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { displayKey } from '#page/components/displayKey.ts';
import type { DrillAccount } from '../DrillAccount.ts';
import { mergeBillGroups } from '../mergeBillGroups.ts';
import { type DrillSource, type DrillStep, rowsUnder } from './drillPath.ts';
import { ACCOUNT_DIM, type DrillEntry, entriesOfAccounts, entriesOfGroups, entriesOfRows } from './drillRows.ts';

export interface DrillColumnData {
  entries: DrillEntry[];
  /** The loaded rows behind the column. */
  rows?: readonly BillDetailRow[];
  /** What the engine grouped in place of them, which may come without rows. */
  groups?: readonly BillGroup[];
  /**
   * True only while there is no answer to show; fetching again over earlier groups leaves them in
   * view.
   */
  loading: boolean;
  error: unknown;
  retry: () => unknown;
}

interface DrillColumnsInput {
  source: DrillSource;
  columns: readonly DrillStep[];
  accounts: readonly DrillAccount[] | undefined;
  metric: Metric;
  accountId: string;
  accountType: string;
  /** Set for a drill over more than one bill. */
  range: TimePeriod | undefined;
  rbacAccessId: string | undefined;
  /**
   * Gets the columns before the one to fill, not that column itself.
   */
  requestOf: (path: readonly DrillStep[], dimId: string) => BillQuery;
}

/** Going back to a column asks nothing anew. */
const KEPT = 15 * 60_000;

const nothing = () => undefined;

/** Fills the columns of a drill: from the loaded rows as long as these know the dimensions, then from the engine. */
export function useDrillColumns(input: DrillColumnsInput): DrillColumnData[] {
  const { source, columns, accounts, metric, accountId, accountType, range, rbacAccessId, requestOf } = input;
  const panelId = useId();
  const queryClient = useQueryClient();
  // From the first unknown dimension on, even known ones are queried, because the rows can't be
  // narrowed by a choice they don't carry. With rows that know service and region, the columns
  // service, zone, region give 1: only service is local. The account column counts as known even
  // without rows.
  const firstUnknown = columns.findIndex(({ dimId }) => dimId !== ACCOUNT_DIM && !source.present.has(dimId));
  const local = firstUnknown < 0 ? columns.length : firstUnknown;

  // A range spans several bills, so its own bounds replace the request's period and granularity.
  // Either way the bills are merged into one list of groups.
  const load = async (req: BillQuery, { signal }: QueryFunctionContext) => {
    if (range) {
      const { groupBy, includes, toCurrency } = req;
      const span = { groupBy, includes, toCurrency };
      const { start, end } = range;
      return mergeBillGroups(await listABillsSpan(accountId, span, start, end, rbacAccessId, undefined, signal));
    }
    const answer = requireQuerySuccess(await BillsService.listABills(accountId, req, rbacAccessId, signal));
    return mergeBillGroups(answer.data?.dataPlane?.bills ?? []);
  };
  const fetched = useQueries({
    queries: columns.slice(local).map(({ dimId }, index) => {
      // The column's own choice isn't part of its request, so picking a value in it doesn't load
      // it anew.
      const req = requestOf(columns.slice(0, local + index), dimId);
      // The first three parts of the key are the prefix by which the effect below removes this
      // panel's answers; keep them in step.
      return {
        queryKey: ['bills', 'drill', panelId, accountId, req, rbacAccessId ?? ''],
        queryFn: (context: QueryFunctionContext) => load(req, context),
        staleTime: Infinity,
        gcTime: KEPT,
        // A failure stands until the user asks again.
        retryOnMount: false,
      };
    }),
  });
  // Nobody else can reach a closed panel's answers.
  useEffect(() => () => queryClient.removeQueries({ queryKey: ['bills', 'drill', panelId] }), [queryClient, panelId]);

  const known = useMemo(
    () =>
      columns.slice(0, local).map(({ dimId }, at) => {
        // Only earlier choices narrow the rows, so a column still lists its other values after one
        // is picked.
        const rows = rowsUnder(source.rows, columns.slice(0, at));
        const entries = entriesOfRows(rows, dimId, metric, key => displayKey(dimId, key, accountType));
        // Accounts may come with totals but no rows; their own totals then fill the column.
        const empty = dimId === ACCOUNT_DIM && !entries.length && accounts;
        return { rows, entries: empty ? entriesOfAccounts(accounts, metric) : entries };
      }),
    [source, columns, local, accounts, metric, accountType],
  );
  return [
    ...known.map(column => ({ ...column, loading: false, error: null, retry: nothing })),
    ...fetched.map(({ data: groups = NO_GROUPS, isFetching, error, refetch }, index) => {
      // `index` counts from the first queried column, so `local` is added to find the step.
      const { dimId } = columns[local + index]!;
      return {
        entries: entriesOfGroups(groups, metric, key => displayKey(dimId, key, accountType)),
        groups,
        loading: isFetching && groups === NO_GROUPS,
        error,
        retry: refetch,
      };
    }),
  ];
}

/**
 * Compared by identity above, which tells a missing answer from one that has no groups. It is read
 * only when the hook runs, after the module has been evaluated.
 */
const NO_GROUPS: BillGroup[] = [];
