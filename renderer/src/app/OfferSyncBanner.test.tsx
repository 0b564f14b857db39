/*
 * Checks which data counts as old, then the banner itself against a fake engine. Time is faked
 * throughout, so the waits for polling and for the notice pass at once. The query client is the
 * shared one of the program and is cleared before each test, or an earlier answer would still be
 * cached.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import type { OfferSyncStatus } from '#page/api/OfferService.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { staleData } from './offerFreshness.ts';
import { OfferSyncBanner } from './OfferSyncBanner.tsx';

const HOUR = 3_600_000;
/**
 * Counts back from the faked clock, so it must be called after the fake timers are set.
 */
const ago = (hours: number) => new Date(Date.now() - hours * HOUR).toISOString();

beforeEach(async () => {
  // The clock also moves along with real time, as the findBy queries need to go on polling. Months
  // count from 0, so this is noon on 18 March.
  vi.useFakeTimers({ shouldAdvanceTime: true, now: new Date(2026, 2, 18, 12) });
  queryClient.clear();
  await i18n.changeLanguage('en');
});
afterEach(() => vi.useRealTimers());

test('only old data of the public catalogue counts, and the oldest is named', () => {
  // The feed entry is by far the oldest, yet the cache entry of 30 hours is the one named.
  const items = [
    { source: 'cache', dataAt: ago(30), ok: true },
    { source: 'builtin', dataAt: ago(24), ok: true },
    { source: 'feed', dataAt: ago(999), ok: true },
  ];
  expect(staleData({ source: 'public', syncing: false, items })?.kind).toBe('cache');
  expect(staleData({ source: 'public', syncing: false, items: items.slice(1) })?.kind).toBe('builtin');
  expect(staleData({ source: 'private', syncing: false, items })).toBeNull();
  // One hour short of a day is still young, while 24 hours counted above.
  const young = [{ source: 'cache', dataAt: ago(23), ok: true }];
  expect(staleData({ source: 'public', syncing: false, items: young })).toBeNull();
});

test('data that grows old while the program is open is warned of at the next answer', async () => {
  // Six minutes short of a day: the poll after ten minutes gets the same answer, which is then
  // about 24 hours and 4 minutes old.
  const items = [{ source: 'cache', dataAt: ago(23.9), ok: true }];
  fakeEngine(() => success({ source: 'public', syncing: false, items }));
  render(
    <QueryClientProvider client={queryClient}>
      <OfferSyncBanner />
    </QueryClientProvider>,
  );
  await act(() => vi.advanceTimersByTimeAsync(1000));
  expect(screen.queryByRole('status')).toBeNull();
  await act(() => vi.advanceTimersByTimeAsync(601_000));
  await screen.findByText(/cached data/);
});

test('a failed sync is tried again, watched to its end, and its success is told for a moment and in the figures', async () => {
  // The engine reads this variable at each request, so the test can end the sync by assigning to
  // it.
  let status: OfferSyncStatus = {
    source: 'public',
    syncing: false,
    items: [{ source: 'cache', dataAt: ago(48), ok: false }],
  };
  fakeEngine(({ method }) => {
    if (method === 'POST') status = { ...status, syncing: true };
    return success(status);
  });
  render(
    <QueryClientProvider client={queryClient}>
      <OfferSyncBanner />
    </QueryClientProvider>,
  );
  fireEvent.click(await screen.findByRole('button', { name: i18n.t('offerSync.retry', { ns: 'common' }) }));
  // 48 hours before 18 March is 16 March.
  await screen.findByText(/cached data \(Mar 16\).*syncing/);
  // Stands for figures already on show, to see that they are marked for reading again.
  queryClient.setQueryData(['bills'], []);
  status = { source: 'public', syncing: false, items: [{ source: 'cache', dataAt: ago(0), ok: true }] };
  // Just over the 3 seconds between two polls while syncing.
  await act(() => vi.advanceTimersByTimeAsync(3100));
  await screen.findByText(/up to date/);
  expect(queryClient.getQueryState(['bills'])?.isInvalidated).toBe(true);
  // Just over the 4 seconds that the notice stays.
  await act(() => vi.advanceTimersByTimeAsync(4100));
  expect(screen.queryByRole('status')).toBeNull();
});
