/*
 * Draws a month as rows of ISO weeks, each with its number and seven days. `mondaysOf` finds the
 * rows, and every day in them is counted from its Monday, so the first and last row may reach into
 * the neighbouring months. Depending on `by`, a row is one button for the week or holds a button
 * for each day. Either way a key goes to `onPick`, and nothing that starts after today can be
 * chosen.
 */
import { useTranslation } from 'react-i18next';
import { addDays, monthEnd, parsePeriod, type PeriodKey, weekKeyOf } from '#common/period.ts';
import { cn } from '../classNames.ts';
import { weekdayNames } from '../weekdayNames.ts';
import { Now } from './PeriodCells.tsx';
import { usePeriodLabel } from './usePeriodLabel.ts';
import { useToday } from '../useToday.ts';

interface PeriodWeeksProps {
  /** YYYY-MM */
  month: string;
  /** What can be chosen. */
  by: 'day' | 'week';
  value: PeriodKey;
  onPick: (key: PeriodKey) => void;
}

/**
 * Offsets from Monday to each day of its week.
 */
const SEVEN = [0, 1, 2, 3, 4, 5, 6];

/** The first days of the ISO weeks that a month touches. */
function mondaysOf(month: string): string[] {
  // May 2025 begins on a Thursday, so the list starts with 04-28. It goes on in steps of seven
  // days to 05-26 and stops, as 06-02 is past the month's end.
  const mondays: string[] = [];
  const last = monthEnd(`${month}-01`);
  for (let day = parsePeriod(weekKeyOf(`${month}-01`)).start; day <= last; day = addDays(day, 7)) mondays.push(day);
  return mondays;
}

/**
 * A narrow column for the week number and seven equal ones. The header and both kinds of row use
 * it, which keeps the days under their weekday.
 */
const grid = 'grid grid-cols-[2.25rem_repeat(7,1fr)] items-center text-center';

/** A month by its weeks, of which a day or a whole week can be chosen. */
export function PeriodWeeks({ month, by, value, onPick }: PeriodWeeksProps) {
  const { i18n } = useTranslation();
  const labelOf = usePeriodLabel();
  const { key: chosen } = parsePeriod(value);
  const now = useToday();

  // Days of other months are dimmed, and days to come still more. The dot hangs on the number
  // itself, which is why the span is `relative`.
  const dayText = (date: string) => (
    <span className={cn('relative', date.slice(0, 7) !== month && 'opacity-50', date > now && 'opacity-30')}>
      {Number(date.slice(8))}
      {date === now && <Now className="absolute -top-0.5 -right-2" />}
    </span>
  );
  return (
    <div className="tnum">
      <div className={cn(grid, 'pb-1 text-[11px] text-muted-foreground')}>
        <span />
        {weekdayNames(i18n.language, 'narrow').map((weekday, day) => (
          <span key={day}>{weekday}</span>
        ))}
      </div>
      {mondaysOf(month).map(monday => {
        const week = weekKeyOf(monday);
        // Cuts the number out of a key such as `2025-W05`; `Number` drops the zero, which gives
        // W5.
        const number = <span className="text-[11px] text-muted-foreground">{`W${Number(week.slice(6))}`}</span>;
        const days = SEVEN.map(day => addDays(monday, day));
        // The row as a whole is the button here, so its days are plain text. The current week can
        // be chosen before it ends, because its Monday is what counts.
        if (by === 'week') {
          return (
            <button
              key={monday}
              type="button"
              aria-pressed={week === chosen}
              aria-label={labelOf(week)}
              disabled={monday > now}
              className={cn(
                grid,
                'h-9 w-full rounded-control hover:bg-accent disabled:pointer-events-none',
                week === chosen && 'bg-brand/16 font-medium hover:bg-brand/16',
              )}
              onClick={() => onPick(week)}
            >
              {number}
              {days.map(day => (
                <span key={day}>{dayText(day)}</span>
              ))}
            </button>
          );
        }
        // Here each day is blocked by its own date, so the current week can be open up to today
        // and closed after it. The label names the full date, as the text is a bare number.
        return (
          <div key={monday} className={cn(grid, 'h-9')}>
            {number}
            {days.map(day => (
              <button
                key={day}
                type="button"
                aria-pressed={day === chosen}
                aria-label={labelOf(day)}
                disabled={day > now}
                className={cn(
                  'mx-0.5 h-8 rounded-control hover:bg-accent disabled:pointer-events-none',
                  day === chosen && 'bg-brand font-medium text-brand-foreground hover:bg-brand',
                )}
                onClick={() => onPick(day)}
              >
                {dayText(day)}
              </button>
            ))}
          </div>
        );
      })}
    </div>
  );
}
