/*
 * Checks which views each path offers, to its owner and to others, and which of them fit into a
 * bar of a given width. Paths go through billScope, billViews and homeView in turn, as the kind of
 * scope decides the list.
 */
import { describe, expect, test } from 'vitest';
import { billScope, billViews, homeView } from './billViews.ts';
import { fitBillViews } from './fitBillViews.ts';

test.each([
  {
    path: '/bills/account/1',
    shared: false,
    views: 'overview explorer aiUsage anomaly dashboard export dataManagement',
  },
  { path: '/bills/account/1', shared: true, views: 'explorer aiUsage anomaly shared' },
  { path: '/bills/accounts', shared: false, views: 'overview explorer aiUsage dashboard export' },
  { path: '/bills/domain/1/unit/2', shared: true, views: 'brief explorer anomaly' },
])('$path (shared: $shared) offers $views and opens on the first', ({ path, shared, views }) => {
  // AI usage is on for every case, yet the allocation scope doesn't offer it.
  const offered = billViews(billScope(path).kind, shared, true);
  expect(offered.map(({ id }) => id).join(' ')).toBe(views);
  expect(homeView(offered)).toBe(offered[0]!.id);
});

describe('views without room go behind "More"', () => {
  const fit = (widths: number[], active: string, available: number) =>
    fitBillViews(
      widths.map((width, index) => ({ id: 'abc'[index]!, width })),
      active,
      available,
      30,
    ).join('');
  // "More" is 30 wide and a gap 16. All three need 170 + 32 = 202. In the third case c takes 80 +
  // 46 = 126, a makes it 182, and b would exceed 190.
  test.each([
    { case: 'all fit to the pixel', widths: [100, 60, 10], active: 'a', available: 202, shown: 'abc' },
    { case: 'the first that misses ends the search', widths: [100, 60, 10], active: 'a', available: 180, shown: 'a' },
    { case: 'the active one stays, in its place', widths: [40, 60, 80], active: 'c', available: 190, shown: 'ac' },
    { case: 'even in a bar that is too narrow for it', widths: [40, 60, 80], active: 'b', available: 20, shown: 'b' },
  ])('$case', ({ widths, active, available, shown }) => {
    expect(fit(widths, active, available)).toBe(shown);
  });
});
