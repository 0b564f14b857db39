/*
 * Renders the hook for one account, sets a filter and a search through it, renders it again for
 * another account and compares what `tableQueryScope` would ask.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import { tableQueryScope, useEngineTable } from './useEngineTable.ts';

test('a filter of one account is not asked of the next, which may not have its column; a search is', () => {
  const { result, rerender } = renderHook(({ account }) => useEngineTable(account, [account], 'payment'), {
    initialProps: { account: 'azure' },
  });
  // A function, because each render puts a new table into `result.current`.
  const asked = () => tableQueryScope(result.current, 'payment');
  const filter = [{ id: 'subscription', value: ['Finance'] }];
  act(() => result.current.options.onColumnFiltersChange!(filter));
  act(() => result.current.setSearch('disk'));
  expect(asked().columnFilters).toBe(JSON.stringify(filter));
  rerender({ account: 'aws' });
  expect(asked()).toMatchObject({ columnFilters: '[]', globalFilter: { query: 'disk' } });
});
