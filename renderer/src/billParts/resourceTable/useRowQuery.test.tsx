import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import { useRowQuery } from './useRowQuery.ts';

test('an order lasts as long as the columns that it was chosen from', () => {
  const { result, rerender } = renderHook(({ columnsOf }) => useRowQuery('', { columnsOf }), {
    initialProps: { columnsOf: 'tag::team' },
  });
  act(() => result.current.sortBy('tag::team'));
  act(() => result.current.sortBy('tag::team'));
  expect(result.current.query.sort).toEqual({ by: 'tag::team', desc: true });
  rerender({ columnsOf: 'dim::' });
  expect(result.current.query.sort).toEqual({ by: 'lastMonth', desc: true });
});
