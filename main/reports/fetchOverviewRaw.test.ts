/*
 * Fetches an overview from a made-up engine whose bills begin on a given day and looks at the
 * comparison with the year before. Each bill costs 10, so three monthly ones make 30.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { abill } from '#common/billFixtures.ts';
import type { Granularity, TimePeriod } from '#common/billRecords.ts';
import { bucketsOf } from '#common/segments.ts';
import type { QanRequest } from './engineReads.ts';
import { fetchOverviewRaw } from './fetchOverviewRaw.ts';

afterEach(() => void vi.useRealTimers());

test.each([
  { since: '2025-04-01', yoy: { curr: 30, prev: 30 } },
  { since: '2025-04-20', yoy: null },
])('a quarter a year after the one in which bills begin on $since', async ({ since, yoy }) => {
  // Only `Date` is faked, so promises and timers run as usual. On this day the second quarter of
  // 2026 is over.
  vi.useFakeTimers({ now: new Date('2026-08-10T12:00:00'), toFake: ['Date'] });
  const amount = { payment: { curr: { total: 10 } }, invoice: { curr: { total: 10 } } };
  const groups = [{ groupKey: { key: 'Compute', desc: 'ec2' }, ...amount }];
  const request = (async (
    _method: string,
    path: string,
    body: { granularity: Granularity; timePeriod: TimePeriod },
  ) => {
    if (!path.endsWith('/bills')) return { summaries: [] };
    // The start is cut to the stamp's length: uncut, `2025-04-20` would sort after `2025-04` and
    // drop April.
    const stamps = bucketsOf(body.timePeriod, body.granularity).filter(each => each >= since.slice(0, each.length));
    // Marks April 2025 alone, and only when bills begin after its first day.
    const billedSince = (stamp: string) => (stamp === '2025-04' && !since.endsWith('-01') ? since : undefined);
    const bills = stamps.map(stamp => ({ ...abill(stamp, []), groups, billedSince: billedSince(stamp) }));
    return { dataPlane: { bills } };
  }) as QanRequest;
  const raw = await fetchOverviewRaw(request, 'a1', '2026-Q2', { groupBy: 'service', toCurrency: '' });
  expect(raw.yoy).toEqual(yoy);
});
