/*
 * Checks which accounts are named as having begun within the time before a range. A fake engine
 * serves daily bills, usePreviousMoney reads that time through `list`, and its result goes to both
 * begunSince and useBegunBefore, whose names are joined into one list.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { renderHook, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';
import { uaccount } from '#common/billFixtures.ts';
import type { TimePeriod } from '#common/billRecords.ts';
import type { PBillQuery } from '#common/billRequests.ts';
import { mergePBills } from '#common/mergeBills.ts';
import { bucketsOf } from '#common/segments.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { explorerPeriod } from '../address/explorerPeriod.ts';
import type { BriefAccount } from './BriefAccount.ts';
import { begunSince, useBegunBefore, usePreviousMoney } from './usePreviousMoney.ts';

const amounts = { curr: { total: 5, onDemand: 5, subscription: 0 } } as BriefAccount['payment'];
const bill = (id: string, timestamp: string) => ({
  id,
  name: id,
  type: 'AWS',
  timestamp,
  payment: amounts,
  invoice: amounts,
});

test.each([
  { time: 'days of an organisation', period: '2026-12-07~2026-12-08', since: '2026-12-06' },
  { time: 'a partial month', period: '2026-10-30~2026-12-08', since: '2026-09-29' },
])('accounts that were connected within the time before are named: $time', async ({ period, since }) => {
  // Shop and Rent have a bill on each day asked for, Maps only from `since` on: for 2026-12-06, a
  // span from 2026-12-05 has it on its second day alone.
  const daysOf = ({ start, end }: TimePeriod) =>
    bucketsOf({ start, end }, 'daily').map(timestamp => ({
      timestamp,
      // The rent is paid later.
      vIzoze: ['Shop', 'Rent', ...(timestamp >= since ? ['Maps'] : [])].map(id => bill(id, timestamp)),
    }));
  fakeEngine(({ body }) => success({ dataPlane: { bills: daysOf((body as PBillQuery).timePeriod) } }));
  const asked = explorerPeriod(new URLSearchParams({ period }), '2026-12-25');
  // The days name Shop alone, so that Rent and Maps are known only from the engine's bills. The
  // merged bill's '2026-09' sorts before any day of September, so it counts as reaching back to a
  // start in that month.
  const list = async (span: TimePeriod) =>
    period.startsWith('2026-12')
      ? daysOf(span).map(({ timestamp }) => ({ timestamp, billByAccount: [uaccount('Shop', 5)] }))
      : [mergePBills(daysOf(span) as never, '2026-09', 'monthly')];
  const accounts = ['Shop', 'Rent', 'Maps', 'Shared'].map(id => bill(id, '2026-12'));
  const { result } = renderHook(
    () => {
      // The period in the key keeps the two cases apart in the shared query client.
      const previous = usePreviousMoney([period], asked, list);
      const begun = useBegunBefore(accounts, previous, asked.pk.end, 'USD', true);
      return [...begunSince(accounts.slice(0, 3), [], previous), ...begun];
    },
    { wrapper: ({ children }) => <QueryClientProvider client={queryClient}>{children}</QueryClientProvider> },
  );
  // The whole list is compared, so naming Shop, Rent or Shared, or Maps twice, would fail.
  await waitFor(() => expect(result.current).toEqual([`Maps (${since})`]));
});
