/*
 * Draws one calendar day as a button: its number, a heat colour, its cost and a thin line for how
 * that cost splits. CalendarDay settles what holds for the whole cell, whether it is outside,
 * warm, today or selected, then hands the amount to Figure and to Share. Days outside the calendar
 * get neither. Dates are compared as text, which works because they are written year first, as in
 * 2025-03-05.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { Amount } from '#common/billRecords.ts';
import { cn } from '#page/components/classNames.ts';
import { NoValue } from '#page/components/NoValue.tsx';
import { useToday } from '#page/components/useToday.ts';
import { CalendarAmount } from './CalendarAmount.tsx';
import type { HeatLevel } from './heatLevels.ts';
import { ShareLine } from './ShareLine.tsx';

interface CalendarDayProps {
  date: string;
  currency: string;
  /** What the day cost; undefined: nothing is known. */
  amount: Amount | undefined;
  /** The amount is expected, not posted. */
  forecast: boolean;
  /**
   * Index into heat. 0 is a level of its own, so test for undefined and not for falsiness.
   */
  level: HeatLevel | undefined;
  /** The calendar doesn't cover this day. */
  outside: boolean;
  /** What the pointer is told. */
  hint: string;
  /** A sign beside the number. */
  mark?: ReactNode;
  selected: boolean;
  /** Absent where there is nothing to open. */
  onOpen?: (() => void) | undefined;
}

/**
 * The class names are written out whole because Tailwind finds them by scanning the source; one
 * put together from the level could be left without a style.
 */
const heat = ['bg-heat-0', 'bg-heat-1', 'bg-heat-2', 'bg-heat-3'];

/** One day in a calendar of costs. */
export function CalendarDay({
  date,
  currency,
  amount,
  forecast,
  level,
  outside,
  hint,
  mark,
  selected,
  onOpen,
}: CalendarDayProps) {
  const today = useToday();
  // Days that cost nothing or brought money back stay uncoloured, whatever their level. The check
  // of level also narrows its type where warm is tested, so that heat[level] compiles.
  const warm = !outside && level !== undefined && !!amount && amount.total > 0;
  return (
    <button
      type="button"
      // Of other days than the calendar's nothing was asked.
      title={outside ? undefined : hint}
      aria-label={outside ? date : hint.includes(date) ? hint : `${date} · ${hint}`}
      disabled={outside || !onOpen}
      aria-pressed={selected}
      aria-current={date === today ? 'date' : undefined}
      onClick={onOpen}
      className={cn(
        '@container/day flex min-w-0 flex-col rounded-[4px] text-left text-caption',
        'ring-inset enabled:hover:ring-1 enabled:hover:ring-foreground/20',
        warm && heat[level],
        selected && 'outline-2 outline-brand',
        (outside || (date > today && !forecast)) && 'opacity-45',
      )}
    >
      <span className="flex min-h-[34px] w-full flex-1 flex-col justify-between px-[5px] pt-1 pb-[5px] @max-[66px]/day:px-1 @max-[42px]/day:px-0.5">
        <span className="flex w-full items-center gap-x-0.5 @max-[66px]/day:flex-wrap">
          <span className="flex shrink-0 items-center gap-0.5">
            <span
              className={cn(
                'tnum',
                warm && level > 0 ? 'text-foreground/82' : 'text-muted-foreground',
                date === today && '-mx-[3px] rounded-[4px] px-[3px] text-foreground ring-1 ring-foreground ring-inset',
              )}
            >
              {Number(date.slice(8))}
            </span>
            {mark}
          </span>
          {!outside && (
            <span className="min-w-0 flex-1 text-right @max-[66px]/day:basis-full @max-[90px]/day:text-[11px] @max-[42px]/day:text-[10px]">
              <Figure amount={amount} forecast={forecast} currency={currency} isOver={date <= today} />
            </span>
          )}
        </span>
        {!outside && amount && <Share amount={amount} forecast={forecast} />}
      </span>
    </button>
  );
}

interface FigureProps extends Pick<CalendarDayProps, 'amount' | 'forecast' | 'currency'> {
  /** The day isn't still to come. */
  isOver: boolean;
}

/**
 * The order of the cases matters: an expected amount is shown even for a day to come, before such
 * days are left blank.
 */
function Figure({ amount, forecast, currency, isOver }: FigureProps) {
  const { t } = useTranslation('bills');
  if (forecast && amount) {
    return (
      <span title={t('subscriptionCalendar.forecast')} className="text-expected">
        <CalendarAmount amount={amount.total} currency={currency} forecast />
      </span>
    );
  }
  // If today is 2025-03-05, the 6th stays empty without a forecast, while the 5th goes on to the
  // sign for an unknown cost.
  if (!isOver) return null;
  if (!amount) return <NoValue />;
  // A known zero gives false, which React draws as nothing, so it looks different from an unknown
  // cost. Negative totals are shown.
  return amount.total !== 0 && <CalendarAmount amount={amount.total} currency={currency} />;
}

function Share({ amount: { onDemand, subscription }, forecast }: { amount: Amount; forecast: boolean }) {
  // Shares need two parts that aren't negative and a finite sum above zero: 30 and 10 become 0.75
  // and 0.25, whereas -5 and 20, or 0 and 0, have no sensible split.
  const splits =
    onDemand >= 0 && subscription >= 0 && onDemand + subscription > 0 && onDemand + subscription < Infinity;
  if (splits) return <ShareLine onDemand={onDemand} subscription={subscription} forecast={forecast} />;
  // An expected day that can't be split still gets a dashed line of full width, as 1 / (1 + 0) is
  // 1. A posted one gets no line.
  return forecast && <ShareLine onDemand={1} subscription={0} forecast />;
}
