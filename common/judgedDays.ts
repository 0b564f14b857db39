import type { AnomalyDay } from './billRecords.ts';

type Judged = Partial<Pick<AnomalyDay, 'timestamp' | 'noData' | 'anomaly'>>;

/** The first weeks of an account have nothing to be compared with: no range is known of their days. */
export const isJudged = ({ anomaly }: Judged): boolean => {
  const range = anomaly?.payment?.onDemand?.range;
  return !range?.skipped || range.upper > 0;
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
