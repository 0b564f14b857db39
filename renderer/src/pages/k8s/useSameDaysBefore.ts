import { useMemo } from 'react';
import type { TimePeriod } from '#common/billRecords.ts';
import { parsePeriod, previousOf, sameDayBefore } from '#common/period.ts';
import type { K8sScope } from '#page/api/useK8sBills.ts';
import { useK8sTrend } from '#page/api/useK8sTrend.ts';
import { useToday } from '#page/components/useToday.ts';

/**
 * What a month that isn't over is compared with: as many days of the one before as it has costs for. The engine itself
 * compares it with the whole of that month. `span` and `total` are absent until it is known that there are such days.
 */
export function useSameDaysBefore(scope: K8sScope, month: string) {
  const today = useToday();
  const isRunning = month === today.slice(0, 7);
  const period = useMemo(() => parsePeriod(month), [month]);
  const { start } = previousOf(period);
  const { data } = useK8sTrend(scope, { granularity: 'daily', from: start, to: today }, isRunning);
  return useMemo((): { isRunning: boolean; span?: TimePeriod; total?: number } => {
    const posted = data?.findLast(({ total, gross }) => total || gross)?.timestamp;
    if (!isRunning || !posted || posted < period.start) return { isRunning };
    const span = { start, end: sameDayBefore(period, posted) };
    const days = data!.filter(({ timestamp }) => timestamp <= span.end);
    if (!days.length) return { isRunning };
    return { isRunning, span, total: days.reduce((sum, { total }) => sum + total, 0) };
  }, [data, isRunning, period, start]);
}
