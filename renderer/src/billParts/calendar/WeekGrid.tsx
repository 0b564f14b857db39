/*
 * Lays out a month as a grid of seven columns: the weekday names, a gap up to the first day, then
 * the days. What a day looks like is left to renderDay.
 */
import { Fragment, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { addDays, monthEnd, monthStart } from '#common/period.ts';
import { leadingBlanks } from '#page/components/dateLabels.ts';
import { oneTabStop } from '#page/components/oneTabStop.ts';
import { weekdayNames } from '#page/components/weekdayNames.ts';

interface WeekGridProps {
  /** Any day of the month. */
  month: string;
  /**
   * Called once for each day in order; the key is set around its result.
   */
  renderDay: (date: string) => ReactNode;
}

/** The days of a month in their weeks, Monday first. */
export function WeekGrid({ month, renderDay }: WeekGridProps) {
  const { i18n } = useTranslation();
  const first = monthStart(month);
  const count = Number(monthEnd(month).slice(8));
  // Months count from 1 here. March 2025 begins on a Saturday, so five columns stay free.
  const blanks = leadingBlanks(Number(first.slice(0, 4)), Number(first.slice(5, 7)));
  // The gap is left out at 0, as CSS has no span of zero columns.
  return (
    <div ref={oneTabStop} className="grid flex-1 auto-rows-fr grid-cols-7 grid-rows-[auto] gap-0.5">
      {weekdayNames(i18n.language, 'short').map(weekday => (
        <div key={weekday} className="truncate px-[5px] pb-0.5 text-[11px] leading-4 text-muted-foreground">
          {weekday}
        </div>
      ))}
      {blanks > 0 && <div style={{ gridColumn: `span ${blanks}` }} />}
      {Array.from({ length: count }, (_, index) => addDays(first, index)).map(date => (
        <Fragment key={date}>{renderDay(date)}</Fragment>
      ))}
    </div>
  );
}
