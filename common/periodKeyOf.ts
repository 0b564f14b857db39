import type { ABill } from './billRecords.ts';

/** The month or the day that a bill of a history stands for. */
export const periodKeyOf = ({ timestamp, granularity }: Pick<ABill, 'timestamp' | 'granularity'>) =>
  timestamp.slice(0, granularity === 'daily' ? 10 : 7);

/** The same in a list of periods, where a part of a month mustn't pass for the whole: its days are named. */
export const listedPeriodOf = ({ span, ...bill }: Pick<ABill, 'timestamp' | 'granularity' | 'span'>) =>
  span && bill.granularity === 'monthly' ? `${span.start}~${span.end}` : periodKeyOf(bill);
