import { formatCompactCurrency, formatCurrency } from '#common/money.ts';
import { cn } from '#page/components/classNames.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { compactCalendarAmount } from './compactCalendarAmount.ts';

interface CalendarAmountProps {
  amount: number;
  currency: string;
  /** Expected, not posted. */
  forecast?: boolean;
}

/** Pixels that a text may need. Where there is less room, the shorter text takes its place. */
const ROOM = [
  [34, '@max-[34px]/amount:hidden', '@min-[34px]/amount:hidden'],
  [42, '@max-[42px]/amount:hidden', '@min-[42px]/amount:hidden'],
  [46, '@max-[46px]/amount:hidden', '@min-[46px]/amount:hidden'],
  [50, '@max-[50px]/amount:hidden', '@min-[50px]/amount:hidden'],
  [54, '@max-[54px]/amount:hidden', '@min-[54px]/amount:hidden'],
  [61, '@max-[61px]/amount:hidden', '@min-[61px]/amount:hidden'],
  [69, '@max-[69px]/amount:hidden', '@min-[69px]/amount:hidden'],
  [92, '@max-[92px]/amount:hidden', '@min-[92px]/amount:hidden'],
] as const;

/** A figure's width at the calendar's type size; a point's is half of it. */
const FIGURE = 7.5;

/** An amount in a narrow cell, whose width it takes. */
export function CalendarAmount({ amount, currency, forecast = false }: CalendarAmountProps) {
  const exact = (forecast ? '≈ ' : '') + formatCurrency(amount, currency);
  const text = formatCompactCurrency(amount, currency);
  const width = FIGURE * (text.length - (text.includes('.') ? 0.5 : 0) + (forecast ? 1.5 : 0));
  const [, long, short] = ROOM.find(([room]) => width <= room) ?? ROOM.at(-1)!;
  return (
    <span
      title={exact}
      aria-label={exact}
      className="tnum @container/amount block w-full text-right tracking-[-0.02em] [word-spacing:-0.2em]"
    >
      <span className={cn('block truncate @max-[76px]/day:hidden', long)}>
        {forecast ? `≈ ${text}` : <MoneyFigures text={text} />}
      </span>
      <span className={cn('block truncate @max-[76px]/day:block!', short)}>
        {(forecast ? '≈' : '') + compactCalendarAmount(amount)}
      </span>
    </span>
  );
}
