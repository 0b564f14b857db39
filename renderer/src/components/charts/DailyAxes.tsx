/*
 * Gives the daily charts a common margin and common axes, with the point's day along the time axis
 * and amounts written in the bill's currency.
 */
import type { ChartTheme } from './chartTheme.ts';
import { formatAxisCurrency } from './axisTexts.ts';
import { TimeAxes } from './TimeAxes.tsx';

export const DAILY_MARGIN = { top: 8, right: 8, bottom: 8, left: 0 };

/** Grid and axes of the daily charts. */
export function DailyAxes({ theme, currency }: { theme: ChartTheme; currency: string }) {
  return (
    <TimeAxes theme={theme} dataKey="day" formatValue={(amount, step) => formatAxisCurrency(amount, currency, step)} />
  );
}
