import { EPSILON } from '#common/money.ts';
import type { K8sTrendPoint } from '#page/api/K8sService.ts';

const PARTS = ['total', 'idle', 'invoice', 'gross', 'coupon'] as const;

/** The point with the highest score; of equal ones the first. */
const highest = (points: readonly K8sTrendPoint[], score: (point: K8sTrendPoint) => number) =>
  points.reduce<K8sTrendPoint | null>((best, point) => (best && score(best) >= score(point) ? best : point), null);

export const idleShare = ({ idle, total }: Pick<K8sTrendPoint, 'idle' | 'total'>) =>
  total > EPSILON ? ((idle ?? 0) / total) * 100 : 0;

/** What the days or months of a range come to. */
export function rangeFigures(points: readonly K8sTrendPoint[]) {
  // Without any nobody knows yet what it costs: the amounts read "—".
  const none = points.length ? 0 : Number.NaN;
  const sums = { total: none, idle: none, invoice: none, gross: none, coupon: none };
  for (const point of points) for (const part of PARTS) sums[part] += point[part] ?? 0;
  // A period without cost is no record, though it lowers the average.
  const paid = points.filter(({ total }) => total > EPSILON);
  return {
    ...sums,
    periods: points.length,
    average: sums.total / points.length,
    peak: highest(paid, ({ total }) => total),
    lowest: highest(paid, ({ total }) => -total),
    idlest: highest(paid, idleShare),
    /** Percent of the list price; null without one. */
    discount: sums.gross > EPSILON ? (sums.invoice / sums.gross) * 100 : null,
  };
}
