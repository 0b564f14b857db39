/*
 * Draws a chart with mermaid, shifts its bars and reads their places back from the DOM, once
 * upright and once horizontal.
 */
import mermaid from 'mermaid';
import { expect, test } from 'vitest';
import { barsSideBySide } from './barsSideBySide.ts';

test.each([
  { direction: '', start: 'x', size: 'width' },
  { direction: ' horizontal', start: 'y', size: 'height' },
])('two months of bars hide nothing of each other: "$direction"', async ({ direction, start, size }) => {
  const chart = ['x-axis [EC2, S3]', 'bar "Oct" [12, 3]', 'line "Budget" [9, 9]', 'bar "Nov" [15, 2]'];
  const { svg } = await mermaid.render('chart', [`xychart-beta${direction}`, ...chart].join('\n'));
  document.body.innerHTML = barsSideBySide(svg, direction !== '');
  const [october, november] = [...document.querySelectorAll('[class^=bar-plot]')].map(row =>
    [...row.children].map(bar => [start, size].map(name => Number(bar.getAttribute(name)))),
  );
  expect(november).toHaveLength(2);
  // The line between the two rows is no row of bars: each bar is halved, and November starts where
  // October ends, one width further. Two empty lists would be equal too, hence the length above.
  expect(november!.map(([from]) => from)).toEqual(october!.map(([from, width]) => from! + width!));
});
