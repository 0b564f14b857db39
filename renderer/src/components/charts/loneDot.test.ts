/*
 * Checks which points of a line get a dot of their own, by calling the dot renderer directly for
 * each index.
 */
import type { ReactElement } from 'react';
import type { DotItemDotProps } from 'recharts';
import { expect, test } from 'vitest';
import { loneDot } from './loneDot.tsx';

test.each([
  { case: 'a single point', heights: [5], drawn: [0] },
  { case: 'a point between two gaps', heights: [5, null, 7, null, 3, 4], drawn: [0, 2] },
  { case: 'no gap', heights: [5, 6], drawn: [] },
])('where no line is to be seen there is a dot: $case', ({ heights, drawn }) => {
  const points = heights.map(y => ({ x: 0, y }));
  const dots = heights.map(
    (_, index) => loneDot({ points, index } as unknown as DotItemDotProps) as ReactElement | null,
  );
  // An index counts as drawn when its dot isn't null: 5 and 7 stand alone between gaps, while 3
  // and 4 are joined by a line and need none.
  expect(dots.flatMap((dot, index) => (dot ? index : []))).toEqual(drawn);
});
