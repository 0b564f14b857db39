/*
 * Follows a calendar's chosen month through two changes of period.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import { useCalendarWindow } from './useCalendarWindow.ts';

test.each([
  { keeps: true, months: ['2026-03-01', '2026-03-01', '2026-04-01'] },
  { keeps: false, months: ['2026-03-01', '2026-02-01', '2026-04-01'] },
])('another period begins with its first month, unless it keeps one that it has, too: $keeps', ({ keeps, months }) => {
  const { result, rerender } = renderHook(([start, end]) => useCalendarWindow(start!, end!, true, keeps), {
    initialProps: ['2026-01-01', '2026-03-31'],
  });
  act(() => result.current.setMonth('2026-03-01'));
  const shown = [result.current.month];
  // March lies within the new period. It stays if the state's key is the same for all periods, and
  // gives way to February if the key holds the dates.
  rerender(['2026-02-15', '2026-05-31']);
  shown.push(result.current.month);
  // March is before this period, so both cases end at its first month.
  rerender(['2026-04-01', '2026-06-30']);
  shown.push(result.current.month);
  expect(shown).toEqual(months);
});
