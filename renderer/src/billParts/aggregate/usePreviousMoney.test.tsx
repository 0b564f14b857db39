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
import { totalsOf } from './analysisPrompt.ts';
import type { BriefAccount } from './BriefAccount.ts';
import { begunSince, billsBegin, useBegunBefore, usePreviousMoney } from './usePreviousMoney.ts';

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
  const daysOf = ({ start, end }: TimePeriod) =>
    bucketsOf({ start, end }, 'daily').map(timestamp => ({
      timestamp,
      // The rent is paid later.
      vIzoze: ['Shop', 'Rent', ...(timestamp >= since ? ['Maps'] : [])].map(id => bill(id, timestamp)),
    }));
  fakeEngine(({ body }) => success({ dataPlane: { bills: daysOf((body as PBillQuery).timePeriod) } }));
  const asked = explorerPeriod(new URLSearchParams({ period }), '2026-12-25');
  const list = async (span: TimePeriod) =>
    period.startsWith('2026-12')
      ? daysOf(span).map(({ timestamp }) => ({ timestamp, billByAccount: [uaccount('Shop', 5)] }))
      : [mergePBills(daysOf(span) as never, '2026-09', 'monthly')];
  const accounts = ['Shop', 'Rent', 'Maps', 'Shared'].map(id => bill(id, '2026-12'));
  const { result } = renderHook(
    () => {
      const previous = usePreviousMoney([period], asked, list);
      const begun = useBegunBefore(accounts, previous, asked.pk.end, 'USD', true);
      return [...begunSince(accounts.slice(0, 3), [], previous), ...begun];
    },
    { wrapper: ({ children }) => <QueryClientProvider client={queryClient}>{children}</QueryClientProvider> },
  );
  await waitFor(() => expect(result.current).toEqual([`Maps (${since})`]));
});

test('of a year within which accounts begin, the analysis hears from when on the totals hold them', () => {
  const within = { ...bill('Depot', '2026-10'), billedSince: '2026-10-16' };
  const accounts = [within, bill('Shop', '2026-10'), bill('Shop', '2026-11'), bill('Maps', '2026-11')];
  const months = ['2026-09', '2026-10', '2026-11'].map(timestamp => ({ timestamp, noData: timestamp === '2026-09' }));
  const totalsSince = (start: string, end = '2026-12-31') => {
    const since = billsBegin(months, accounts, { start, end });
    return totalsOf({ payment: amounts, invoice: amounts } as never, 'payment', {
      compared: false,
      partial: true,
      since,
    });
  };
  const begun = expect.stringMatching(/: Depot \(2026-10-16\), Maps \(2026-11\)$/);
  expect(totalsSince('2026-01-01')).toMatchObject({
    billsBegin: expect.stringContaining('before 2026-10'),
    billedOnlySince: begun,
  });
  expect(totalsSince('2026-10-01')).toMatchObject({ billedOnlySince: begun });
  expect(totalsSince('2026-10-01')).not.toHaveProperty('billsBegin');
});

test('of the last 30 days within which accounts begin, the analysis hears from which day on they are billed', () => {
  const timePeriod = { start: '2026-10-05', end: '2026-11-03' };
  const days = bucketsOf(timePeriod, 'daily').map(timestamp => {
    const vIzoze = [...(timestamp >= '2026-10-09' ? ['Shop'] : []), ...(timestamp >= '2026-10-20' ? ['Maps'] : [])];
    return { timestamp, noData: vIzoze.length === 0, vIzoze: vIzoze.map(id => bill(id, timestamp)) };
  });
  const since = (from: number) => {
    const asked = days.slice(from);
    const accounts = asked.flatMap(({ vIzoze }) => vIzoze);
    return billsBegin(asked, accounts, { ...timePeriod, start: asked[0]!.timestamp });
  };
  expect(since(0)).toEqual({ month: '2026-10-09', accounts: ['Maps (2026-10-20)'] });
  expect(since(20)).toEqual({ month: undefined, accounts: [] });
});
