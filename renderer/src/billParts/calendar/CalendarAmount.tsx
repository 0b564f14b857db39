import { formatCurrency } from '#common/money.ts';
import { cn } from '#page/components/classNames.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { briefText, type CalendarRoom, exactText } from './calendarRoom.ts';
import { compactCalendarAmount } from './compactCalendarAmount.ts';

interface CalendarAmountProps {
  amount: number;
  currency: string;
  /** Expected, not posted. */
  forecast?: boolean;
  room: CalendarRoom;
}

/** Pixels that a day may need for the long text. Where days are narrower, the shorter text takes its place. */
const ROOM = [
  [66, '@max-[66px]/day:hidden', '@min-[66px]/day:hidden'],
  [70, '@max-[70px]/day:hidden', '@min-[70px]/day:hidden'],
  [74, '@max-[74px]/day:hidden', '@min-[74px]/day:hidden'],
  [78, '@max-[78px]/day:hidden', '@min-[78px]/day:hidden'],
  [81, '@max-[81px]/day:hidden', '@min-[81px]/day:hidden'],
  [85, '@max-[85px]/day:hidden', '@min-[85px]/day:hidden'],
  [90, '@max-[90px]/day:hidden', '@min-[90px]/day:hidden'],
  [94, '@max-[94px]/day:hidden', '@min-[94px]/day:hidden'],
  [100, '@max-[100px]/day:hidden', '@min-[100px]/day:hidden'],
  [108, '@max-[108px]/day:hidden', '@min-[108px]/day:hidden'],
  [120, '@max-[120px]/day:hidden', '@min-[120px]/day:hidden'],
  [140, '@max-[140px]/day:hidden', '@min-[140px]/day:hidden'],
] as const;

const classesOf = (room: number) => ROOM.find(([most]) => room <= most) ?? ROOM.at(-1)!;

/** An amount in a narrow cell, whose width it takes. */
export function CalendarAmount({ amount, currency, forecast = false, room }: CalendarAmountProps) {
  const exact = (forecast ? '≈ ' : '') + formatCurrency(amount, currency);
  const [, forExact, belowExact] = classesOf(room.exact);
  const [, forBrief, belowBrief] = classesOf(room.brief);
  const shown = (text: string) => (forecast ? `≈ ${text}` : <MoneyFigures text={text} />);
  return (
    <span
      title={exact}
      aria-label={exact}
      className="tnum block w-full text-right tracking-[-0.02em] [word-spacing:-0.2em]"
    >
      <span className={cn('block truncate', forExact)}>{shown(exactText(amount, currency, forecast))}</span>
      {forBrief !== forExact && (
        <span className={cn('block truncate', belowExact, forBrief)}>{shown(briefText(amount, currency))}</span>
      )}
      <span className={cn('block truncate', belowBrief)}>{(forecast ? '≈' : '') + compactCalendarAmount(amount)}</span>
    </span>
  );
}
