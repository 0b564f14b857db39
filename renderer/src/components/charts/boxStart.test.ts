/*
 * Checks where a tooltip begins in a window of 1000 pixels.
 */
import { expect, test } from 'vitest';
import { boxStart } from './TooltipBox.tsx';

test.each([
  { case: 'behind the pointer', pointer: 100, size: 200, at: 110 },
  { case: 'before it at the edge', pointer: 900, size: 200, at: 690 },
  { case: 'within the window where neither side has room', pointer: 500, size: 800, at: 8 },
  { case: 'from the edge on when it is larger than the window', pointer: 500, size: 1200, at: 8 },
])('a tooltip begins $case', ({ pointer, size, at }) => {
  // The margin leaves 992: from 900, 910 + 200 is too far, so 690.
  expect(boxStart(pointer, size, 1000)).toBe(at);
});
