import type { Granularity, TimePeriod } from '#common/billRecords.ts';
import { addDays, addMonths, isMonth, listDays, lastDayOf, listMonths } from '../days.ts';
import { invalid } from '../router.ts';

/** The days or months of a request, in order, with the one before them, which fills the `prev` amounts. */
export type Buckets = {
  granularity: Granularity;
  list: string[];
  before: string;
  previous: (bucket: string) => string;
  firstDay: (bucket: string) => string;
  lastDay: (bucket: string) => string;
};

const limit = 1200;

export function bucketsOf(granularity: Granularity, period: TimePeriod): Buckets {
  const daily = granularity === 'daily';
  // A month stands for its days as well, and a day for its month.
  const start = daily ? (isMonth(period.start) ? `${period.start}-01` : period.start) : period.start.slice(0, 7);
  const end = daily ? (isMonth(period.end) ? lastDayOf(period.end) : period.end) : period.end.slice(0, 7);
  const length = daily ? 10 : 7;
  if (!isPeriod(start, length) || !isPeriod(end, length))
    throw invalid(`Not a ${daily ? 'day' : 'month'}: ${start} to ${end}`);
  const latest = daily ? addDays(start, limit) : addMonths(start, limit);
  if (end > latest) throw invalid('The period is too long');
  const previous = (bucket: string) => (daily ? addDays(bucket, -1) : addMonths(bucket, -1));
  const list = daily ? listDays(start, end) : listMonths(start, end);
  return {
    granularity,
    list,
    before: previous(start),
    previous,
    firstDay: bucket => (daily ? bucket : `${bucket}-01`),
    lastDay: bucket => (daily ? bucket : lastDayOf(bucket)),
  };
}

/** Whether a text is a month or day that exists, in just the wanted length. */
function isPeriod(text: string, length: number): boolean {
  const day = length === 7 ? `${text}-01` : text;
  return (
    text.length === length &&
    /^\d{4}-\d{2}-\d{2}$/.test(day) &&
    !Number.isNaN(Date.parse(day)) &&
    addDays(day, 0) === day
  );
}
