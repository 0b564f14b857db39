import type { ABill } from '#common/billRecords.ts';

/** The month or the day that a bill of a history stands for. */
export const periodKeyOf = ({ timestamp, granularity }: Pick<ABill, 'timestamp' | 'granularity'>) =>
  timestamp.slice(0, granularity === 'daily' ? 10 : 7);
