import type { Granularity, TimePeriod } from './billRecords.ts';

/**
 * The time that a view shows, as one short text: 2024-03, 2024-W10, 2024-Q1, 2024, last-30d, 2024-03-05 or
 * 2024-03-05~2024-04-02. Days are local and written YYYY-MM-DD, months YYYY-MM: both compare as texts.
 */
export type PeriodKey = string;

export type PeriodKind = 'month' | 'week' | 'quarter' | 'year' | 'last' | 'day' | 'range';

export interface Period extends TimePeriod {
  /** Normalised: what views write back into the address. */
  key: PeriodKey;
  kind: PeriodKind;
  /** How the view is drawn. */
  granularity: Granularity;
  year: string;
}

/** The longest range that is drawn day by day. */
export const MAX_DAILY = 92;

const DAY = 86_400_000;

// Calendar arithmetic runs in UTC, where every day has 24 hours; only "today" asks for the local time.
const timeOf = (date: string) =>
  Date.UTC(Number(date.slice(0, 4)), Number(date.slice(5, 7)) - 1, Number(date.slice(8, 10)));
const dateOf = (time: number) => new Date(time).toISOString().slice(0, 10);

export function pad(value: number): string {
  return String(value).padStart(2, '0');
}

/** The local day of a moment. */
export function formatDate(date: Date): string {
  return `${formatMonth(date)}-${pad(date.getDate())}`;
}

export function formatMonth(date: Date): string {
  return `${String(date.getFullYear()).padStart(4, '0')}-${pad(date.getMonth() + 1)}`;
}

/** Local midnight of a day. */
export function parse(date: string): Date {
  const [year = 0, month = 1, day = 1] = date.split('-').map(Number);
  return new Date(year, month - 1, day);
}

export function today(): string {
  return formatDate(new Date());
}

export function currentMonth(): string {
  return formatMonth(new Date());
}

export function currentMonthKey(): PeriodKey {
  return today().slice(0, 7);
}

export function addDays(date: string, days: number): string {
  return dateOf(timeOf(date) + days * DAY);
}

/** Both ends count: 1 for a single day. */
export function daysBetween(a: string, b: string): number {
  return (timeOf(b) - timeOf(a)) / DAY + 1;
}

/** `month`: 1 to 12; 0 and 13 reach into the neighbouring years. */
export function lastDay(year: number, month: number): string {
  return dateOf(Date.UTC(year, month, 0));
}

export function monthStart(date: string): string {
  return `${date.slice(0, 7)}-01`;
}

/** The first day of the month that many months away. */
export function shiftMonth(date: string, months: number): string {
  return dateOf(Date.UTC(Number(date.slice(0, 4)), Number(date.slice(5, 7)) - 1 + months, 1));
}

/** YYYY-MM */
export const monthBefore = (month: string): string => shiftMonth(month, -1).slice(0, 7);

export function monthEnd(date: string): string {
  return lastDay(Number(date.slice(0, 4)), Number(date.slice(5, 7)));
}

/** Whether a span, from its first to its last day, is made of whole months. */
export function isWholeMonths(start: string, end: string): boolean {
  return start === monthStart(start) && end === monthEnd(end);
}

const weekday = (date: string) => (new Date(timeOf(date)).getUTCDay() + 6) % 7;

/** The Monday of an ISO week. */
export function weekStart(year: number, week: number): string {
  const fourth = `${year}-01-04`;
  return addDays(fourth, 7 * (week - 1) - weekday(fourth));
}

/** A week belongs to the year of its Thursday. */
export function weekKeyOf(date: string): PeriodKey {
  const thursday = addDays(date, 3 - weekday(date));
  const year = thursday.slice(0, 4);
  return `${year}-W${pad(Math.ceil(daysBetween(`${year}-01-01`, thursday) / 7))}`;
}

export function make(key: PeriodKey, kind: PeriodKind, start: string, end: string): Period {
  const long = (kind === 'last' || kind === 'range') && daysBetween(start, end) > MAX_DAILY;
  const granularity = kind === 'quarter' || kind === 'year' || long ? 'monthly' : 'daily';
  return { key, kind, start, end, granularity, year: end.slice(0, 4) };
}

/** Whether the calendar has this day. The outermost years are refused, so that every period has neighbours. */
function isDate(date: string): boolean {
  const time = /^\d{4}-\d{2}-\d{2}$/.test(date) && date > '1000' && date < '9999' ? timeOf(date) : Number.NaN;
  return !Number.isNaN(time) && dateOf(time) === date;
}

/** What a key means. Keys arrive from addresses and stored views: whatever isn't one gives the current month. */
export function parsePeriod(key: PeriodKey, now = today()): Period {
  return recognise(key, now) ?? monthPeriod(currentMonthKey());
}

const monthPeriod = (month: string) => make(month, 'month', `${month}-01`, monthEnd(month));

function recognise(key: PeriodKey, now: string): Period | undefined {
  const last = /^last-(\d{1,3})d$/.exec(key);
  if (last) {
    const days = Math.min(Math.max(Number(last[1]), 1), 366);
    return make(`last-${days}d`, 'last', addDays(now, 1 - days), now);
  }
  const [from = '', to, ...rest] = key.split('~');
  if (to !== undefined) return rest.length || !isDate(from) || !isDate(to) ? undefined : rangePeriod(from, to);
  if (isDate(key)) return make(key, 'day', key, key);

  const [, year = '', part = ''] = /^(\d{4})(|-\d{2}|-W\d{2}|-Q[1-4])$/.exec(key) ?? [];
  if (!isDate(`${year}-01-01`)) return undefined;
  if (part === '') return make(key, 'year', `${year}-01-01`, `${year}-12-31`);
  if (part.startsWith('-Q')) {
    const end = lastDay(Number(year), Number(part[2]) * 3);
    return make(key, 'quarter', shiftMonth(end, -2), end);
  }
  if (part.startsWith('-W')) {
    const week = Number(part.slice(2));
    if (week < 1 || week > 53) return undefined;
    // Week 53 of a year without one is the next year's first.
    const start = weekStart(Number(year), week);
    return make(weekKeyOf(start), 'week', start, addDays(start, 6));
  }
  return isDate(`${key}-01`) ? monthPeriod(key) : undefined;
}

function rangePeriod(a: string, b: string): Period {
  const [start, end] = a < b ? [a, b] : [b, a];
  if (start === end) return make(start, 'day', start, end);
  if (start === monthStart(start) && end === monthEnd(start)) return monthPeriod(start.slice(0, 7));
  return make(`${start}~${end}`, 'range', start, end);
}

const MONTHS: Partial<Record<PeriodKind, number>> = { month: 1, quarter: 3, year: 12 };

/** The time just before, with which a period is compared. */
export function previousOf({ kind, start, end }: Pick<Period, 'kind' | 'start' | 'end'>): TimePeriod {
  const months = MONTHS[kind];
  const from = months ? shiftMonth(start, -months) : addDays(start, -daysBetween(start, end));
  return { start: from, end: addDays(start, -1) };
}

/** Whether a period stands beside the one before: what still runs does not, but for a month. */
export const isCompared = ({ kind, end }: Pick<Period, 'kind' | 'end'>, now = today()): boolean =>
  end <= now || kind === 'month';

/** The neighbour of the same kind. The last N days have none. */
export function stepPeriod(key: PeriodKey, direction: 1 | -1): PeriodKey | null {
  const { kind, start, end } = parsePeriod(key);
  switch (kind) {
    case 'month':
      return shiftMonth(start, direction).slice(0, 7);
    case 'quarter': {
      const next = shiftMonth(start, 3 * direction);
      return `${next.slice(0, 4)}-Q${Math.ceil(Number(next.slice(5, 7)) / 3)}`;
    }
    case 'year':
      return shiftMonth(start, 12 * direction).slice(0, 4);
    case 'week':
      return weekKeyOf(addDays(start, 7 * direction));
    case 'day':
      return addDays(start, direction);
    case 'range': {
      const days = daysBetween(start, end) * direction;
      return `${addDays(start, days)}~${addDays(end, days)}`;
    }
    case 'last':
      return null;
  }
}

/** What a bill view opens with. In a month's first days there is hardly anything to see yet. */
export function defaultPeriodKey(now = today()): PeriodKey {
  return (Number(now.slice(8, 10)) <= 3 ? shiftMonth(now, -1) : now).slice(0, 7);
}

/** The days shown for a bill's month: of the current one, the last 31 up to today. */
export function dailyTimePeriodForBillMonth(month: string): TimePeriod {
  const now = today();
  if (month.slice(0, 7) === now.slice(0, 7)) return { start: addDays(now, -30), end: now };
  return { start: monthStart(month), end: monthEnd(month) };
}
