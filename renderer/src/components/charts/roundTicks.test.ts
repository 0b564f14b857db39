/*
 * Checks that axis labels are round, evenly spaced and include zero, and that they hold still when
 * the axis is stretched to fit them.
 */
import { expect, test } from 'vitest';
import { roundTicks } from './roundTicks.ts';

// A few credits don't get a label of their own: from -100 to 5800 the labels start at 0, whereas
// -2000 is large enough to have one.
test.each<{ case: string; reach: [number, number]; ticks: number[] }>([
  { case: 'costs', reach: [0, 14_000], ticks: [0, 3500, 7000, 10_500, 14_000] },
  { case: 'costs and a few credits', reach: [-100, 5800], ticks: [0, 1500, 3000, 4500, 6000] },
  { case: 'costs and credits', reach: [-2000, 5800], ticks: [-2000, 0, 2000, 4000, 6000] },
  { case: 'costs and more credits', reach: [-23_380, 14_000], ticks: [-30_000, -15_000, 0, 15_000, 30_000] },
  { case: 'credits', reach: [-100, 0], ticks: [-100, -75, -50, -25, 0] },
  { case: 'credits and a small cost', reach: [-100, 1], ticks: [-100, -75, -50, -25, 0] },
  { case: 'nothing', reach: [0, 0], ticks: [0, 1, 2, 3, 4] },
])('$case have round labels', ({ reach, ticks }) => {
  expect(roundTicks(reach, 5)).toEqual(ticks);
  // The axis asks again once it reaches from the first label to the last.
  const whole: [number, number] = [Math.min(reach[0], ticks[0]!), Math.max(reach[1], ticks.at(-1)!)];
  // For -100 to 5800 the stretched reach is -100 to 6000; asking with it must give the same five
  // labels, or the axis would shift again.
  expect(roundTicks(whole, 5)).toEqual(ticks);
});
