import type { AnomalyDay, AnomalyRange } from './billRecords.ts';

type Judged = Partial<Pick<AnomalyDay, 'timestamp' | 'noData' | 'anomaly'>>;

/** Whether a day was compared with those before it: in the first weeks of an account no range is known. */
export const isKnownRange = ({ skipped, upper }: Pick<AnomalyRange, 'skipped' | 'upper'>): boolean =>
  !skipped || upper > 0;

export const isJudged = ({ anomaly }: Judged): boolean => {
  const range = anomaly?.payment?.onDemand?.range;
  return !range || isKnownRange(range);
};

/**
 * The last of the days with bills before the first that could be judged, or of all where none could: however much they cost, none
 * is told as unusual.
 */
export function unjudgedUpTo(days: readonly Judged[]): string | undefined {
  const billed = days.filter(({ noData }) => !noData);
  const first = billed.findIndex(isJudged);
  return billed[(first < 0 ? billed.length : first) - 1]?.timestamp;
}
