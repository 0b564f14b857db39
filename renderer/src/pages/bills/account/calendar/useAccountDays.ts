import { useMemo } from 'react';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { ABill, TimePeriod } from '#common/billRecords.ts';
import type { BillRequest } from '#common/billRequests.ts';
import { forecastDateRange, supportsDailyCostData } from '#common/estimates.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { refreshAll } from '#page/api/refreshAll.ts';
import { useABillAnomalyOverview } from '#page/api/useABillAnomalyOverview.ts';
import { useABillsSpan } from '#page/api/useABillsSpan.ts';
import { useToday } from '#page/components/useToday.ts';
import { METRICS } from '#page/billParts/controls/BillMetricSwitch.tsx';

/** The days of an account's period for its calendar: what was posted with the verdict on it, then what is expected. */
export function useAccountDays(
  account: Pick<ProvAccount, 'id' | 'type'> | null,
  question: BillRequest,
  { start, end }: TimePeriod,
) {
  const { rbacAccessId } = useGrant();
  const today = useToday();
  const { id = '', type = '' } = account ?? {};
  const hasDays = account !== null && supportsDailyCostData(type);
  // The engine can say what a period will still cost, from the current month on.
  const forecasting = hasDays && forecastDateRange(start, end, today) !== null;

  const days = { ...question, granularity: 'daily', timePeriod: { start, end } } as const;
  const anomalies = useABillAnomalyOverview(id, days, rbacAccessId, hasDays);
  const expected = useABillsSpan(id, { ...question, skipRows: true }, start, end, 'daily', rbacAccessId, forecasting);
  const forecast = forecasting ? expected : null;
  const dailyBills = useMemo(
    () => withExpected(anomalies.data ?? [], forecast?.data ?? []),
    [anomalies.data, forecast?.data],
  );
  return {
    hasDays,
    anomalies,
    /** All days of the period, from the engine's own estimates; null where it has none. */
    forecast,
    calendar: {
      dailyBills,
      dailyLoading: anomalies.loading || (forecast?.loading ?? false),
      dailyError: anomalies.error ?? forecast?.error ?? null,
      onRetryDaily: () => refreshAll(anomalies, ...(forecast ? [forecast] : [])),
    },
  };
}

function withExpected(posted: readonly ABill[], forecasts: readonly ABill[]): ABill[] {
  const dayOf = ({ timestamp }: ABill) => timestamp.slice(0, 10);
  const known = new Set(posted.filter(({ noData }) => !noData).map(dayOf));
  const expected = forecasts.filter(
    bill => bill.noData && METRICS.some(metric => (bill[metric]?.est?.total ?? 0) > 0) && !known.has(dayOf(bill)),
  );
  return [...posted, ...expected];
}
