import { formatCompactCurrency } from '#common/money.ts';
import { textWidth } from '#page/components/charts/textWidth.ts';

/** The pixels that a day needs for its number and its amount. */
export interface CalendarRoom {
  exact: number;
  /** With three figures, which say enough where there is little room. */
  brief: number;
}

export interface ShownDay {
  date: string;
  amount: number;
  /** Expected, not posted. */
  forecast: boolean;
  /** There is a sign beside the day's number. */
  marked?: boolean;
}

const FONT_SIZE = 12;
/** Amounts are set a little closer. */
const widthOf = (amount: string) =>
  textWidth(amount, FONT_SIZE) - 0.02 * FONT_SIZE * amount.length + (amount.startsWith('-') ? MINUS : 0);
/** Among figures of one width a minus is wider than by itself. */
const MINUS = 6;
/** What lies around the day's number, and the sign beside it. */
const MARGINS = 12;
const MARK = 13;

/** Nobody knows the cents of what is only expected. */
export function exactText(amount: number, currency: string, forecast: boolean): string {
  return forecast && Math.abs(amount) < 1000
    ? formatCompactCurrency(Math.round(amount), currency).replace(/\.0+/, '')
    : formatCompactCurrency(amount, currency);
}

export function briefText(amount: number, currency: string): string {
  return formatCompactCurrency(Number(amount.toPrecision(3)), currency).replace(/\.0+(?=\D*$)/, '');
}

/** What the widest day needs: all days of a calendar show their amounts in one form, for which each has room. */
export function calendarRoom(days: Iterable<ShownDay>, currency: string): CalendarRoom {
  const room = { exact: 0, brief: 0 };
  for (const { date, amount, forecast, marked = false } of days) {
    const around =
      MARGINS + (marked ? MARK : 0) + textWidth(`${Number(date.slice(8))}${forecast ? '≈' : ''}`, FONT_SIZE);
    room.exact = Math.max(room.exact, around + widthOf(exactText(amount, currency, forecast)));
    room.brief = Math.max(room.brief, around + widthOf(briefText(amount, currency)));
  }
  return room;
}
