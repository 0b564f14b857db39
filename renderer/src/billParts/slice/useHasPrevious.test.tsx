/*
 * Checks which bills useHasPrevious lets be compared, and that useAwaitsBills calls a month
 * incomplete in the matching cases. The first test stops the date at 2 June 2026 and runs both
 * hooks on one cached answer about late accounts. The second takes a month long past, where the
 * amounts decide: the estimate against what is billed, or missing data against the costs before.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { renderHook, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { abill, pbill } from '#common/billFixtures.ts';
import type { AccountAmounts } from '#common/estimates.ts';
import type { PBillRequest } from '#common/billRequests.ts';
import { zeroAmount } from '#common/mergeBills.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { GrantContext } from '#page/api/GrantContext.tsx';
import { queryClient } from '#page/api/queryClient.ts';
import { useAwaitsBills } from './useAwaitsBills.ts';
import { useHasPrevious } from './useHasPrevious.ts';

// The row of all accounts has no `accountId`, so the hook asks whether anybody is late. 'theirs'
// is the case that runs under somebody's grant.
test.each([
  { case: 'an account that is billed to its end', accountId: 'billed', compared: true },
  { case: 'an account that lacks its last bills', accountId: 'late', compared: false },
  { case: "a colleague's account that lacks its last bills", accountId: 'colleague', compared: false },
  { case: 'all accounts', compared: false },
  { case: 'an account that somebody shares, whose last bills nobody knows', accountId: 'theirs', compared: false },
])("in a month's first days the last one is compared for $case: $compared", async ({ accountId, compared }) => {
  // Month 5 is June, as Date counts months from 0. Nothing but Date is faked, since waitFor needs
  // timers that really run.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 5, 2, 12) });
  // The client outlives a test, so an answer cached for the case before would be used again under
  // the same key.
  queryClient.clear();
  const { calls } = fakeEngine(({ path, body }) => {
    if (path.endsWith('/shared/targets')) {
      return success({ teamTargetsList: [{ teamId: 't1', sharedAccounts: [{ accountId: 'colleague' }] }] });
    }
    // Own accounts and those shared in the team are asked for separately. In both answers the
    // second account has no data on 31 May, so 'late' and 'colleague' lack the month's last day.
    const { teamShareOnly } = body as PBillRequest;
    const [billed, late] = teamShareOnly?.enabled ? ['partner', 'colleague'] : ['billed', 'late'];
    const bills = ['2026-05-30', '2026-05-31'].map(day =>
      pbill(day, [abill(day, [], { id: billed }), abill(day, [], { id: late, noData: day === '2026-05-31' })]),
    );
    return success({ dataPlane: { bills } });
  });
  const isShared = accountId === 'theirs';
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={queryClient}>
      <GrantContext value={{ isShared, ...(isShared && { rbacAccessId: 'g1' }) }}>{children}</GrantContext>
    </QueryClientProvider>
  );
  const { result } = renderHook(() => useHasPrevious(accountId), { wrapper });
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  // A row that is opened later asks nothing anew.
  const asked = calls().length;
  renderHook(() => useHasPrevious(accountId), { wrapper });
  expect(queryClient.isFetching()).toBe(0);
  expect(calls()).toHaveLength(asked);
  const isCompared = (timestamp: string) => result.current({ timestamp, payment: undefined });
  expect(isCompared('2026-05')).toBe(compared);
  // Being late counts against the month just before today's alone, so April is compared in every
  // case.
  expect(isCompared('2026-04')).toBe(true);
  // More will come today, too.
  expect(['2026-06-01', '2026-06-02', '2026-06'].map(isCompared)).toEqual([true, false, false]);
  // What is made of several accounts awaits only their bills.
  const { result: awaits } = renderHook(() => useAwaitsBills(), { wrapper });
  const accounts = (accountId ? [accountId] : ['billed', 'late']).map(id => ({ payment: {}, accountId: id }));
  // The end is before today and the payments are empty, so lateness alone decides, and the answer
  // is the opposite of the comparison above.
  expect(awaits.current({ start: '2026-05-01', end: '2026-05-31' }, accounts)).toBe(!compared);
  vi.useRealTimers();
});

test("several accounts' month awaits what nobody has entered yet and what one lacks since its sync stopped", () => {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
  );
  const { result: awaits } = renderHook(() => useAwaitsBills(), { wrapper });
  const amount = (total: number) => ({ ...zeroAmount(), total });
  // May 2024 isn't the month before today, so late accounts don't matter. The estimate of 'billed'
  // equals its cost and awaits nothing, which leaves the answer to 'other'.
  const awaitsWith = (account: Pick<AccountAmounts, 'noData' | 'payment'>) =>
    awaits.current({ start: '2024-05-01', end: '2024-05-31' }, [
      { id: 'billed', payment: { curr: amount(9), est: amount(9) } },
      { id: 'other', ...account },
    ]);
  expect(awaitsWith({ noData: true, payment: { prev: amount(9) } })).toBe(true);
  // There was none before either.
  expect(awaitsWith({ noData: true, payment: { prev: amount(0) } })).toBe(false);
  expect(awaitsWith({ noData: false, payment: { curr: amount(7), est: amount(9) } })).toBe(true);
  const { result: hasPrevious } = renderHook(() => useHasPrevious('other'), { wrapper });
  const comparedWith = (est: number) =>
    hasPrevious.current({ timestamp: '2024-05', payment: { curr: amount(7), prev: amount(9), est: amount(est) } });
  // An estimate of 7 equals what is billed, so the month is complete; 9 leaves 2 to come and rules
  // the comparison out.
  expect([7, 9].map(comparedWith)).toEqual([true, false]);
});
