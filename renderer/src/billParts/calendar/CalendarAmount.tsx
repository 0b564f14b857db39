import { formatCompactCurrency, formatCurrency } from '#common/money.ts';
import { cn } from '#page/components/classNames.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { textWidth } from '#page/components/charts/textWidth.ts';
import { compactCalendarAmount } from './compactCalendarAmount.ts';

interface CalendarAmountProps {
  amount: number;
  currency: string;
  /** Expected, not posted. */
  forecast?: boolean;
  /** The most that a day of the calendar needs. */
  room: number;
}

/** Pixels that a day may need for the long text. Where days are narrower, the shorter text takes its place. */
const ROOM = [
  [66, '@max-[66px]/day:hidden', '@min-[66px]/day:hidden'],
  [70, '@max-[70px]/day:hidden', '@min-[70px]/day:hidden'],
  [74, '@max-[74px]/day:hidden', '@min-[74px]/day:hidden'],
  [78, '@max-[78px]/day:hidden', '@min-[78px]/day:hidden'],
  [82, '@max-[82px]/day:hidden', '@min-[82px]/day:hidden'],
  [86, '@max-[86px]/day:hidden', '@min-[86px]/day:hidden'],
  [90, '@max-[90px]/day:hidden', '@min-[90px]/day:hidden'],
  [94, '@max-[94px]/day:hidden', '@min-[94px]/day:hidden'],
  [100, '@max-[100px]/day:hidden', '@min-[100px]/day:hidden'],
  [108, '@max-[108px]/day:hidden', '@min-[108px]/day:hidden'],
  [120, '@max-[120px]/day:hidden', '@min-[120px]/day:hidden'],
  [140, '@max-[140px]/day:hidden', '@min-[140px]/day:hidden'],
] as const;

const FONT_SIZE = 12;
/** What lies around the day's number, and the sign beside it. */
const MARGINS = 12;
const MARK = 14;

/** Three figures say enough of thousands, and nobody knows the cents of what is only expected. */
function shownText(amount: number, currency: string, forecast: boolean): string {
  if (Math.abs(amount) >= 1000) return formatCompactCurrency(Number(amount.toPrecision(3)), currency);
  return forecast
    ? formatCompactCurrency(Math.round(amount), currency).replace(/\.0+/, '')
    : formatCompactCurrency(amount, currency);
}

/** What a day needs, in pixels. All days of a calendar show their amounts in one form: that for which each has room. */
export function dayRoom(amount: number, currency: string, date: string, { forecast = false, marked = false }): number {
  const text = shownText(amount, currency, forecast);
  const shown = `${Number(date.slice(8))}${forecast ? '≈' : ''}${text}`;
  return MARGINS + (marked ? MARK : 0) + textWidth(shown, FONT_SIZE);
}

/** An amount in a narrow cell, whose width it takes. */
export function CalendarAmount({ amount, currency, forecast = false, room }: CalendarAmountProps) {
  const exact = (forecast ? '≈ ' : '') + formatCurrency(amount, currency);
  const text = shownText(amount, currency, forecast);
  const [, long, short] = ROOM.find(([most]) => room <= most) ?? ROOM.at(-1)!;
  return (
    <span
      title={exact}
      aria-label={exact}
      className="tnum block w-full text-right tracking-[-0.02em] [word-spacing:-0.2em]"
    >
      <span className={cn('block truncate', long)}>{forecast ? `≈ ${text}` : <MoneyFigures text={text} />}</span>
      <span className={cn('block truncate', short)}>{(forecast ? '≈' : '') + compactCalendarAmount(amount)}</span>
    </span>
  );
}
