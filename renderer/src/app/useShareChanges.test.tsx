import { QueryClientProvider } from '@tanstack/react-query';
import { act, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { useProvAccount } from '#page/api/useProvAccount.ts';
import { useShareChanges } from './useShareChanges.ts';

beforeEach(() => {
  queryClient.clear();
  vi.useFakeTimers({ shouldAdvanceTime: true });
});
afterEach(() => void vi.useRealTimers());

function Page() {
  useShareChanges(true);
  return <p>{useProvAccount('shop', 'grant').data?.data?.account?.name ?? 'nothing'}</p>;
}

test('an open view follows what others change of their share and its bills, and reads nothing anew while they change nothing', async () => {
  let asked = 0;
  let share = { name: 'Shop', services: ['EC2', 'S3'] };
  let isWithdrawn = false;
  let synced = { accountId: 'shop', id: 'job-1', state: 'success' };
  const { calls } = fakeEngine(({ path }) => {
    if (path.endsWith('/latest-sync')) return success({ jobList: [synced] });
    if (!path.endsWith('/shared/targets')) return success({ account: { id: 'shop', name: share.name } });
    // Some engines have nothing to say where nothing is shared.
    if (isWithdrawn) return success(null);
    const dimensions = [{ key: 'service', values: share.services }];
    const shares = [
      { rbacAccessId: 'grant', accountId: 'shop', attributes: { dimensions } },
      { rbacAccessId: 'other' },
    ];
    // Their order means nothing.
    return success({ userTargets: { sharedAccounts: asked++ % 2 ? shares.toReversed() : shares } });
  });
  const reads = () => calls().filter(call => call.endsWith('/prov/account/shop')).length;
  const aMinute = () => act(() => vi.advanceTimersByTimeAsync(61_000));
  render(
    <QueryClientProvider client={queryClient}>
      <Page />
    </QueryClientProvider>,
  );
  expect(await screen.findByText('Shop')).toBeDefined();
  await aMinute();
  expect(reads()).toBe(1);
  share = { name: 'Web shop', services: ['EC2'] };
  await aMinute();
  expect(screen.getByText('Web shop')).toBeDefined();
  // Another's job brings new bills.
  for (const state of ['running', 'success']) {
    const before = reads();
    synced = { accountId: 'shop', id: 'job-2', state };
    await aMinute();
    expect(reads() - before).toBe(state === 'success' ? 1 : 0);
  }
  const before = reads();
  isWithdrawn = true;
  await aMinute();
  expect(reads() - before).toBe(1);
});

test('who has an organisation from others, whose syncs nothing tells, sees new bills within the hour', async () => {
  const shares = [{ rbacAccessId: 'grant', id: '', domainId: 'airline' }];
  const { calls } = fakeEngine(({ path }) =>
    success(
      path.endsWith('/shared/targets') ? { userTargets: { sharedUnits: shares } } : { account: { name: 'Shop' } },
    ),
  );
  render(
    <QueryClientProvider client={queryClient}>
      <Page />
    </QueryClientProvider>,
  );
  await screen.findByText('Shop');
  const reads = () => calls().filter(call => call.endsWith('/prov/account/shop')).length;
  const before = reads();
  await act(() => vi.advanceTimersByTimeAsync(59 * 60_000));
  expect(reads()).toBe(before);
  await act(() => vi.advanceTimersByTimeAsync(2 * 60_000));
  expect(reads()).toBe(before + 1);
});
