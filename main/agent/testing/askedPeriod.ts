import { currentMonth, monthBefore, pad, parsePeriod, today, type Period } from '#common/period.ts';

const nameOf = (language: string, month: 'long' | 'short', index: number) =>
  new Intl.DateTimeFormat(language, { month, timeZone: 'UTC' }).format(Date.UTC(2024, index)).toLowerCase();
const MONTHS = new Map(
  Array.from({ length: 12 }, (_, index) => [
    nameOf('en', 'short', index),
    ...['en', 'de', 'fr', 'es', 'it', 'pt', 'id'].map(language => nameOf(language, 'long', index)),
  ]).flatMap((names, index) => names.map(name => [name, index + 1] as const)),
).set('sept', 9);

/** Times that aren't looked up: who names one must not get another. */
const OTHER_TIMES =
  /\b(?:years?|quarters?|weeks?|days?|months? (?:ago|before)|yesterday|today|q[1-4]|20\d\d)\b|前年|季度|[上本这]周|星期|昨天|今天|前天|20\d\d/i;

/** The latest month of that number that has begun, unless a year is given. */
function monthKey(month: number, year?: string): string {
  const now = currentMonth();
  const key = `${year ?? now.slice(0, 4)}-${pad(month)}`;
  return year || key <= now ? key : `${Number(now.slice(0, 4)) - 1}-${pad(month)}`;
}

function* keysIn(text: string): Iterable<string> {
  for (const [key] of text.matchAll(/\b20\d\d-(?:[01]\d(?:-[0-3]\d)?|Q[1-4]|W\d\d)(?![\d-])/g)) yield key;
  for (const [, year, month, day] of text.matchAll(
    /(?:(20\d\d)\s*年\s*)?(?<!\d)(1[0-2]|0?[1-9])\s*月(?:\s*(\d\d?)\s*[日号號])?/g,
  )) {
    yield monthKey(Number(month), year) + (day ? `-${pad(Number(day))}` : '');
  }
  for (const [, name = '', year] of text.matchAll(/(?<!\p{L})(\p{L}{3,})(?:\.?\s+(?:de\s+)?(20\d\d))?(?!\p{L})/gu)) {
    const month = MONTHS.get(name.toLowerCase());
    // Costs may rise and march on at any time.
    if (month && !/^(?:may|march)$/.test(name)) yield monthKey(month, year);
  }
  if (/\bthis month|本月|这个月|這個月/i.test(text)) yield currentMonth();
  if (/\blast month|上个?月|上個月/i.test(text)) yield monthBefore(currentMonth());
  const days = /\b(?:last|past) (\d{1,3}) days\b|(?:最近|过去|近)\s*(\d{1,3})\s*天/i.exec(text);
  if (days) yield `last-${days[1] ?? days[2]}d`;
  if (/\bthis year|今年/i.test(text)) yield today().slice(0, 4);
  if (/\blast year|去年/i.test(text)) yield String(Number(today().slice(0, 4)) - 1);
}

/** The period that a question names; undefined when it names none, and null when that isn't understood. */
export function askedPeriod(question: string): Period | null | undefined {
  const [first, last, ...others] = new Set(keysIn(question));
  if (!first) return OTHER_TIMES.test(question) ? null : undefined;
  if (!last) return parsePeriod(first);
  const isRange = !others.length && /\b(?:to|until|till|through|bis|à|hasta|al?)\b|[~–至到]/i.test(question);
  return isRange ? parsePeriod(`${parsePeriod(first).start}~${parsePeriod(last).end}`) : null;
}

/** The period of the view beside a question, or the one that was chosen above it. */
export function periodAround(context: string): Period | undefined {
  const period =
    /^- [^:：\n]+[:：]\s*(last-\d+d|20\d\d(?:-[\dQW-]+)?)(?:\s*~\s*(20\d\d-\d\d-\d\d))?(?: [(·].*)?$/m.exec(context);
  if (!period) return undefined;
  const [, start = '', end] = period;
  return parsePeriod(end ? `${start}~${end}` : start);
}
