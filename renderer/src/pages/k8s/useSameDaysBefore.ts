import { useMemo } from 'react';
import type { TimePeriod } from '#common/billRecords.ts';
import { expectsMore, LATEST_BILLS } from '#common/estimates.ts';
import { addDays, monthBefore, parsePeriod, previousOf, sameDayBefore } from '#common/period.ts';
import type { K8sScope } from '#page/api/useK8sBills.ts';
import { useK8sTrend } from '#page/api/useK8sTrend.ts';
import { useLateAccounts } from '#page/billParts/slice/useLateAccounts.ts';
import { useToday } from '#page/components/useToday.ts';
import { useAccountBills } from './useAccountBills.ts';
import { useBeganWithin } from './useBeganWithin.ts';

/**
 * What a month that will get more bills is compared with: as many days of the one before as it has costs for. The engine
 * itself compares it with the whole of that month. `span` and `total` are absent until it is known that there are such days.
 * `ended`: the last day of a deleted cluster, or "". It costs nothing any more, which is known of every day since; but the
 * bills of its last days may still come.
 */
export function useSameDaysBefore(scope: K8sScope, month: string, ended: string | undefined) {
  const today = useToday();
  const late = useLateAccounts();
  const lateTo = month === monthBefore(today.slice(0, 7)) ? late?.get(scope.accountId) : undefined;
  const isOver = month < today.slice(0, 7) && lateTo === undefined;
  const billed = useAccountBills(scope.accountId, isOver ? month : '', month);
  const own = billed?.get(month);
  const began = useBeganWithin(scope, isOver ? month : '');
  const isFirst = (own?.isFirst || began) ?? false;
  const isKnown = billed !== null && began !== null;
  const isOpen = !isOver || expectsMore({ payment: own?.payment });
  const period = useMemo(() => parsePeriod(month), [month]);
  const { start } = previousOf(period);
  const { data } = useK8sTrend(scope, { granularity: 'daily', from: start, to: isOver ? period.end : today }, isOpen);
  return useMemo((): { isOpen: boolean; span?: TimePeriod; total?: number } => {
    // Of the month before there is nothing, or only a part.
    if (isFirst) return { isOpen: true };
    const lastCosts = data?.findLast(({ total, gross }) => total || gross)?.timestamp;
    const isBilled = ended !== undefined && ((lastCosts ?? '') >= ended || ended < addDays(today, -LATEST_BILLS));
    const posted = lateTo ?? (isBilled && !isOver ? addDays(today, -1) : lastCosts);
    if (!isOpen || !data || !posted || posted < period.start) return { isOpen: isOpen || !isKnown };
    const span = { start, end: sameDayBefore(period, posted) };
    const days = data.filter(({ timestamp, total, gross }) => timestamp <= span.end && (total || gross));
    // A cluster that began within them had fewer: it would seem to have become dearer.
    if (days[0]?.timestamp !== start) return { isOpen };
    return { isOpen, span, total: days.reduce((sum, { total }) => sum + total, 0) };
  }, [data, isOpen, isOver, ended, isKnown, isFirst, lateTo, today, period, start]);
}
