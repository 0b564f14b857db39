import { monthEnd, monthStart, shiftMonth } from '#common/period.ts';
import type { ResellerPeriod } from '#page/api/ResellerService.ts';

// Months are YYYY-MM, days YYYY-MM-DD. A month is priced by the period that covers its first day.

/** The months that end with the last one, oldest first. */
export function monthWindow(last: string, count: number): string[] {
  return Array.from({ length: count }, (_, index) => shiftMonth(last, index + 1 - count).slice(0, 7));
}

/** The period by which a month is priced. */
export function periodFor(month: string, periods: readonly ResellerPeriod[]): ResellerPeriod | undefined {
  const day = monthStart(month);
  return periods.find(({ enabled, duration }) => enabled && duration.start <= day && day <= duration.end);
}

/** The first month that a period would price, if there is one. */
export function firstPricedMonth(start: string, end: string): string | undefined {
  if (!start || !end || start > end) return undefined;
  const first = start === monthStart(start) ? start : shiftMonth(start, 1);
  return first <= end ? first.slice(0, 7) : undefined;
}

export interface BarSpan {
  /** Fractions of the window. */
  left: number;
  width: number;
  /** It goes on after the window. */
  clipped: boolean;
}

/** A bar less wide could not be seen. */
const LEAST_WIDTH = 0.01;

/** Where a period lies in a window of months; nowhere if it is wholly outside. */
export function barSpan({ duration: { start, end } }: ResellerPeriod, months: readonly string[]): BarSpan | undefined {
  const [first, last] = [monthStart(months[0]!), monthEnd(months.at(-1)!)];
  if (end < first || start > last) return undefined;
  const place = (day: string, passed: number) =>
    (months.indexOf(day.slice(0, 7)) + passed / Number(monthEnd(day).slice(8))) / months.length;
  const clipped = end > last;
  const left = start < first ? 0 : place(start, Number(start.slice(8)) - 1);
  const right = clipped ? 1 : place(end, Number(end.slice(8)));
  return { left, width: Math.max(right - left, LEAST_WIDTH), clipped };
}

export interface Uncovered {
  /** Past months, and the current one, that no period prices. */
  months: string[];
  /** Those of them in which a period starts, but too late. */
  midMonth: { month: string; start: string }[];
}

export function uncovered(months: readonly string[], current: string, periods: readonly ResellerPeriod[]): Uncovered {
  const gaps = months.filter(month => month <= current && !periodFor(month, periods));
  const midMonth = gaps.flatMap(month => {
    const late = periods.find(({ enabled, duration }) => enabled && duration.start.startsWith(month));
    return late ? [{ month, start: late.duration.start }] : [];
  });
  return { months: gaps, midMonth };
}
