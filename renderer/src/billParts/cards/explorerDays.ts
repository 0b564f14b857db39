import type { ABill } from '#common/billRecords.ts';
import { forecastDateRange } from '#common/estimates.ts';
import type { Period } from '#common/period.ts';
import { providerHas } from '#common/providerFeatures.ts';
import { METRICS } from '../controls/BillMetricSwitch.tsx';

/** Whether the engine can say what a period will still cost: for some providers, from the current month on. */
export function hasForecast(
  accountType: string,
  { start, end }: Pick<Period, 'start' | 'end'>,
  today: string,
): boolean {
  return providerHas('dailyForecast', accountType) && forecastDateRange(start, end, today) !== null;
}

/** The posted days of a period, followed by the expected ones. */
export function explorerDays<Day extends ABill>(posted: readonly Day[], forecasts: readonly ABill[]): ABill[] {
  const dayOf = ({ timestamp }: ABill) => timestamp.slice(0, 10);
  const known = new Set(posted.filter(({ noData }) => !noData).map(dayOf));
  const expected = forecasts.filter(
    bill => bill.noData && METRICS.some(metric => (bill[metric]?.est?.total ?? 0) > 0) && !known.has(dayOf(bill)),
  );
  return [...posted, ...expected];
}
