import { QueryClient } from '@tanstack/react-query';
import { expect, test, vi } from 'vitest';
import type { TableQueryScope } from '#common/billRequests.ts';
import type { ChargeItem, ResourceBillSummary } from '#common/billRecords.ts';
import { quantitiesOf, resourcesOfItem } from './resourcesOfItem.ts';

const item = (code: string, total: number) => ({ code, bill: { payment: { curr: { total } } } }) as ChargeItem;
const resource = (resourceId: string, ...chargeItems: ChargeItem[]) =>
  ({ resourceId, chargeItems }) as ResourceBillSummary;

/** By their whole bills, as an engine lists them that doesn't know of charge items. */
const all = [
  resource('large', item('disk', 900), item('cpu', 1)),
  resource('without', item('disk', 500)),
  resource('middle', item('cpu', 20), item('disk', 400)),
  resource('small', item('cpu', 30)),
];
/**
 * Heeds the page alone and ignores sort and search, so any other order in a result comes from the
 * function under test.
 */
const engine = (resources: ResourceBillSummary[]) =>
  vi.fn(async ({ paginator: { page, pageSize } }: TableQueryScope) => ({
    summaries: resources.slice((page - 1) * pageSize, page * pageSize),
    total: resources.length,
  }));
const scope = (page: number, pageSize: number) => ({
  paginator: { page, pageSize },
  sort: { column: 'payment', desc: true },
});

// For "cpu" the payments are small 30, middle 20 and large 1, and "without" drops out. Page 2 of 2
// starts at index 2, which leaves "large".
test.each([
  { page: 1, pageSize: 3, shown: ['small', 'middle', 'large'] },
  { page: 2, pageSize: 2, shown: ['large'] },
  { page: 1, pageSize: 1, shown: ['small'] },
])('an engine that lists all resources: page $page of $pageSize has $shown', async ({ page, pageSize, shown }) => {
  const { summaries, total } = await resourcesOfItem('cpu', scope(page, pageSize), engine(all), new QueryClient(), []);
  expect(summaries!.map(({ resourceId }) => resourceId)).toEqual(shown);
  expect(total).toBe(3);
});

// Both resources have "cpu" alone, so the first answer is returned as it came, with the engine's
// total of 2 beside a single row.
test('an engine that lists those of the item is asked for the page alone', async () => {
  const list = engine([resource('small', item('cpu', 30)), resource('large', item('cpu', 1))]);
  expect((await resourcesOfItem('cpu', scope(1, 1), list, new QueryClient(), [])).total).toBe(2);
  expect(list).toHaveBeenCalledOnce();
});

test('an item used all that its price lines did', () => {
  const line = (used: number, price: number) => ({
    usageByUnit: [{ unit: 'GB', curr: used, prev: 0, est: 0 }],
    priceByUnit: [{ unit: 'USD/GB', curr: price, prev: 0, est: 0 }],
  });
  const lines = { elements: [line(315, 0.1), line(10_000, 0.05), line(755, 0.1)] } as unknown as ChargeItem;
  const { usageByUnit, priceByUnit } = quantitiesOf(lines);
  expect([usageByUnit, priceByUnit].map(units => units.map(({ curr }) => curr))).toEqual([[11_070], [0.1, 0.05]]);
});

test('another page, order or search reads nothing anew', async () => {
  const [list, cache] = [engine(all), new QueryClient()];
  await resourcesOfItem('cpu', scope(1, 1), list, cache, []);
  const calls = list.mock.calls.length;
  // The search isn't part of the cache key, so the kept list serves this call too. "LL" is
  // lowercased before it is compared, and matches "small" alone.
  const found = await resourcesOfItem('cpu', { ...scope(1, 10), globalFilter: { query: 'LL' } }, list, cache, []);
  expect(found.summaries!.map(({ resourceId }) => resourceId)).toEqual(['small']);
  expect(list).toHaveBeenCalledTimes(calls);
});
