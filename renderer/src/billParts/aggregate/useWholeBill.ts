import { useMemo } from 'react';
import { byTimestamp } from '#common/byTimestamp.ts';
import type { Granularity } from '#common/billRecords.ts';
import { refreshAll } from '#page/api/refreshAll.ts';
import { useRead } from '#page/api/useRead.ts';
import { billedPeriod } from '../address/billedPeriod.ts';
import type { ExplorerPeriod } from '../address/explorerPeriod.ts';

interface WholeBillSource<Bill> {
  /** Names whose bill it is, in which currency and by which grouping. */
  queryKey: readonly unknown[];
  /** One bill for each month, day or part of a month. */
  list: (period: ExplorerPeriod) => Promise<readonly Bill[]>;
  merge: (bills: readonly Bill[], timestamp: string, granularity: Granularity) => Bill;
  enabled?: boolean;
}

function useBuckets<Bill extends { timestamp: string }>(
  { queryKey, list }: WholeBillSource<Bill>,
  period: ExplorerPeriod,
  enabled: boolean,
) {
  const { viewType, granularity, pk } = period;
  const read = useRead(
    { queryKey: [...queryKey, viewType, pk.start, pk.end, granularity], queryFn: () => list(period) },
    enabled,
  );
  const buckets = useMemo(() => (read.data ?? []).toSorted(byTimestamp), [read.data]);
  return { ...read, buckets };
}

/**
 * The bill of several accounts over any period. Whole months within a range of days count as such in `bill` and
 * `billed`, since their days lack what is billed by the month. `buckets` has the same bills as the view divides its
 * time; a view without charts over time (`overTime` false) saves that read.
 */
export function useWholeBill<Bill extends { timestamp: string }>(
  source: WholeBillSource<Bill>,
  period: ExplorerPeriod,
  overTime: boolean,
) {
  const { merge, enabled = true } = source;
  const billedBy = billedPeriod(period);
  const isShown = overTime || billedBy === period;
  const shown = useBuckets(source, period, enabled && isShown);
  const whole = useBuckets(source, billedBy, enabled);
  const { buckets: billed } = whole;
  const { isHistory, granularity, pk } = billedBy;
  const bill = useMemo(
    () => (isHistory && billed.length > 0 ? merge(billed, pk.start, granularity) : billed[0]),
    [merge, isHistory, billed, pk.start, granularity],
  );
  return {
    ...(isShown && (shown.cause || !shown.data) ? shown : whole),
    refresh: () => (billedBy === period ? whole.refresh() : refreshAll(shown, whole)),
    buckets: shown.buckets,
    /** `buckets` has each day. */
    hasDays: isShown && period.granularity === 'daily',
    billed,
    bill,
  };
}
