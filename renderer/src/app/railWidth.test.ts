import { expect, test } from 'vitest';
import { fitRail, railLimits } from './railWidth.ts';

test.each([
  { wanted: 390, available: 1200, overlay: false, shown: 390 },
  { wanted: 640, available: 1000, overlay: false, shown: 520 },
  { wanted: 600, available: 700, overlay: false, shown: 320 },
  { wanted: 600, available: 700, overlay: true, shown: 600 },
  { wanted: 390, available: 250, overlay: true, shown: 250 },
])('of $available px a rail of $wanted px gets $shown (floating: $overlay)', ({ wanted, available, overlay, shown }) =>
  expect(fitRail(wanted, railLimits(available, overlay))).toBe(shown),
);
