import { currentMonth, monthBefore, pad, parsePeriod, type Period } from '#common/period.ts';

const MONTHS = Array.from({ length: 12 }, (_, index) => {
  const name = new Intl.DateTimeFormat('en', { month: 'long', timeZone: 'UTC' }).format(Date.UTC(2024, index));
  return new RegExp(`\\b${name.slice(0, 3)}(?:${name.slice(3)})?\\b`);
});

/** In every language of the interface: the first question that it offers is about this month. */
const THIS_MONTH =
  /\bthis month|本月|这个月|今月|이번 달|dieses monats|este m[eê]s|ce mois|questo mese|bulan ini|tháng này|เดือนนี้/i;

/** The months that a question names, from the first to the last. */
export function askedPeriod(question: string): Period | undefined {
  const now = currentMonth();
  const [year] = /\b20\d\d\b(?!-)/.exec(question) ?? [];
  /** Without a year the latest that has begun. */
  const keyOf = (month: number) => {
    const key = `${year ?? now.slice(0, 4)}-${pad(month)}`;
    return year || key <= now ? key : `${Number(now.slice(0, 4)) - 1}-${pad(month)}`;
  };
  const months = [
    ...Array.from(question.matchAll(/\b20\d\d-(?:0[1-9]|1[0-2])\b/g), ([key]) => key),
    ...Array.from(question.matchAll(/(?<!\d)(1[0-2]|[1-9])\s*月/g), ([, month]) => keyOf(Number(month))),
    ...MONTHS.flatMap((name, index) => (name.test(question) ? keyOf(index + 1) : [])),
    ...(THIS_MONTH.test(question) ? [now] : []),
    ...(/\blast month|上个?月/i.test(question) ? [monthBefore(now)] : []),
  ].sort();
  const [first, last] = [months[0], months.at(-1)];
  if (!first || !last) return undefined;
  return parsePeriod(first === last ? first : `${parsePeriod(first).start}~${parsePeriod(last).end}`);
}

/** The period of the view beside a question, or the one that was chosen above it. */
export function periodAround(context: string): Period | undefined {
  const period =
    /^- [^:：\n]+[:：]\s*(last-\d+d|20\d\d(?:-[\dQW-]+)?)(?:\s*~\s*(20\d\d-\d\d-\d\d))?(?: [(·].*)?$/m.exec(context);
  if (!period) return undefined;
  const [, start = '', end] = period;
  return parsePeriod(end ? `${start}~${end}` : start);
}
