import { memo } from 'react';
import { DefaultZIndexes, ReferenceLine, useXAxisScale, useYAxisScale, ZIndexLayer } from 'recharts';
import { EPSILON } from '#common/money.ts';
import { EST_COLOR, type HistoryPoint } from './historySeries.ts';

const HALF_CAP = 7;

/** Marks over the columns of a chart: how high each is expected to become. */
export function EstimationWhiskers({ points }: { points: readonly HistoryPoint[] }) {
  const xOf = useXAxisScale();
  const yOf = useYAxisScale();
  const marked = points.filter(({ estimation }) => estimation > EPSILON);
  const paths = marked.flatMap(({ ts, estimation }) => {
    const x = xOf?.(ts, { position: 'middle' });
    const [zero, top] = [yOf?.(0), yOf?.(estimation)];
    if (x === undefined || zero === undefined || top === undefined) return [];
    return [`M${x} ${zero}V${top}M${x - HALF_CAP} ${top}h${2 * HALF_CAP}`];
  });
  return (
    <>
      <Reach top={Math.max(...marked.map(({ estimation }) => estimation))} />
      <ZIndexLayer zIndex={DefaultZIndexes.line}>
        <path d={paths.join('')} fill="none" stroke={EST_COLOR} strokeWidth={2} pointerEvents="none" />
      </ZIndexLayer>
    </>
  );
}

/**
 * Invisible: makes the axis reach up to the highest mark. Memoized: the marks are drawn again whenever the axis
 * changes, which would change the axis again, without end.
 */
const Reach = memo(function Reach({ top }: { top: number }) {
  return <ReferenceLine y={top} ifOverflow="extendDomain" stroke="none" />;
});
