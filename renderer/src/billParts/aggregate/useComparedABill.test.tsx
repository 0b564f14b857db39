/*
 * Checks when a day's bill counts as an account's first, by what the engine tells of the day
 * before. The bill has costs but nothing in `prev`, which makes the hook ask for that day;
 * `isFirst` then hangs on whether every bill in the answer has `noData`. An empty answer passes
 * that test as well.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { renderHook, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { expect, test } from 'vitest';
import { abill } from '#common/billFixtures.ts';
import { zeroAmount } from '#common/mergeBills.ts';
import { parsePeriod } from '#common/period.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { useComparedABill } from './useComparedABill.ts';

const question = { groupBy: 'service', includes: { dimensions: [] }, toCurrency: 'USD' };

test.each([
  { case: 'without a bill is compared with nothing', before: [{ noData: true }], isFirst: true },
  { case: 'that precedes all bills, too', before: [], isFirst: true },
  { case: 'without costs is compared with those', before: [{ noData: false }], isFirst: undefined },
])('the day after one $case', async ({ before, isFirst }) => {
  // All cases ask for the same day, so a cached answer of one would decide the next.
  queryClient.clear();
  fakeEngine(({ path }) =>
    success(
      path.endsWith('/bills') ? { dataPlane: { bills: before.map(fields => abill('2024-05-10', [], fields)) } } : {},
    ),
  );
  const none = zeroAmount();
  const amount = { ...none, total: 9, onDemand: 9 };
  const bill = abill('2024-05-11', [], {
    payment: { curr: amount, prev: none },
    invoice: { curr: amount, prev: none, est: amount },
  });
  const period = { viewType: 'smbd', pk: parsePeriod('2024-05-11') } as const;
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
  );
  const { result } = renderHook(() => useComparedABill('a1', question, bill, null, period, true), { wrapper });
  // The last case expects undefined, which is also the value before any answer; without this wait
  // it would pass too early.
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  expect(result.current?.isFirst).toBe(isFirst);
});
