/*
 * Checks the widths for growing numbers of tabs, from roomy to scrolling.
 */
import { expect, test } from 'vitest';
import { tabWidths } from './tabWidths.ts';

// For 7 tabs, 1000 - 40 - 16 leaves 944: the active one gets floor(944 / 7) = 134, the others
// floor(810 / 6) = 135.
test.each([
  { tabs: 1, width: 216, active: 160, inactive: 160, overflows: false },
  { tabs: 5, width: 1000, active: 160, inactive: 160, overflows: false },
  { tabs: 7, width: 1000, active: 134, inactive: 135, overflows: false },
  { tabs: 8, width: 1000, active: 120, inactive: 117, overflows: false },
  { tabs: 12, width: 1000, active: 120, inactive: 74, overflows: false },
  { tabs: 16, width: 1000, active: 120, inactive: 56, overflows: true },
])('$tabs tabs in $width px', ({ tabs, width, ...widths }) => {
  expect(tabWidths(width, tabs)).toEqual(widths);
});
