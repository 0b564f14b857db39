/*
 * Runs useRowQuery on its own and changes its arguments between renders: an order must fall back
 * once the columns change, and a selection must not survive a detour through another scope.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import { useRowQuery } from './useRowQuery.ts';

test('an order lasts as long as the columns that it was chosen from', () => {
  const { result, rerender } = renderHook(({ columnsOf }) => useRowQuery('', { columnsOf }), {
    initialProps: { columnsOf: 'tag::team' },
  });
  act(() => result.current.sortBy('tag::team'));
  // Needs an act of its own, since sortBy compares with the order of the render it came from: the
  // first call gives ascending, the second descending.
  act(() => result.current.sortBy('tag::team'));
  expect(result.current.query.sort).toEqual({ by: 'tag::team', desc: true });
  rerender({ columnsOf: 'dim::' });
  expect(result.current.query.sort).toEqual({ by: 'lastMonth', desc: true });
});

test('rows that were ticked before the list was another one are not ticked on the return', () => {
  const { result, rerender } = renderHook(({ month }) => useRowQuery(month), { initialProps: { month: '2026-05' } });
  act(() => result.current.select(new Set(['one']), true));
  expect(result.current.selectedOf(['one'])).toEqual(new Set(['one']));
  rerender({ month: '2026-06' });
  // Back at the first month the ids would match again.
  rerender({ month: '2026-05' });
  expect([result.current.selectedOf(['one']), result.current.selectAll]).toEqual([new Set(), false]);
});
