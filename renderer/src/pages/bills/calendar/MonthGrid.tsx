import { Fragment, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { addDays, monthEnd, monthStart, parse } from '#common/period.ts';
import { leadingBlanks } from '#page/components/dateLabels.ts';

interface MonthGridProps {
  /** Any day of the month. */
  month: string;
  renderDay: (date: string) => ReactNode;
}

const A_MONDAY = '2024-01-01';
const WEEK = [0, 1, 2, 3, 4, 5, 6];

/** The days of a month in their weeks, Monday first. */
export function MonthGrid({ month, renderDay }: MonthGridProps) {
  const { i18n } = useTranslation();
  const weekday = new Intl.DateTimeFormat(i18n.language, { weekday: 'short' });
  const first = monthStart(month);
  const count = Number(monthEnd(month).slice(8));
  const blanks = leadingBlanks(Number(first.slice(0, 4)), Number(first.slice(5, 7)));
  return (
    <div className="grid grid-cols-7 gap-0.5">
      {WEEK.map(day => (
        <div key={day} className="truncate px-[5px] pb-0.5 text-[11px] leading-4 text-muted-foreground">
          {weekday.format(parse(addDays(A_MONDAY, day)))}
        </div>
      ))}
      {blanks > 0 && <div style={{ gridColumn: `span ${blanks}` }} />}
      {Array.from({ length: count }, (_, index) => addDays(first, index)).map(date => (
        <Fragment key={date}>{renderDay(date)}</Fragment>
      ))}
    </div>
  );
}
