import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen, waitFor } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { abill, amount, group } from '#common/billFixtures.ts';
import type { ABill, DimensionFilter } from '#common/billRecords.ts';
import type { BillQuery } from '#common/billRequests.ts';
import type { PeriodKey } from '#common/period.ts';
import { bucketsOf } from '#common/segments.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { AccountBreakdown } from './AccountBreakdown.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 5, 10, 9) });
  return () => void vi.useRealTimers();
});

function show(period: PeriodKey, bill: ABill, filterDimensions: DimensionFilter[] = []) {
  const account = { id: 'a1', type: 'AWS' };
  const table = { account, groupBy: 'service', currency: 'CNY', filterDimensions, onRefresh: async () => {} };
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter>
          <AccountBreakdown {...table} period={period} abill={bill} />
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>,
  );
}

test.each([
  // Every day before cost 2.
  { period: '2024-06', of: 'a month that is not over', expected: 90, change: '▲¥42.00' },
  { period: '2024-05', of: 'one that is', expected: 62, change: '▲¥31.00' },
  { period: '2024-04', of: 'one that lacks its last days since a sync stopped', expected: 90, change: '▲¥22.00' },
])('the groups of $of are compared with what is like it', async ({ period, expected, change }) => {
  fakeEngine(({ path, body }) => {
    if (!path.endsWith('/account/a1/bills')) return success({});
    const { timePeriod, granularity } = body as BillQuery;
    const bills = bucketsOf(timePeriod, granularity).map(day =>
      abill(day, [group('Storage', 2)], { noData: day > '2024-04-20' && day < '2024-05' }),
    );
    return success({ dataPlane: { bills } });
  });
  const bill = abill(period, [group('Storage', 62)]);
  show(period, { ...bill, payment: { ...bill.payment, est: amount(expected) } });
  await waitFor(() => expect(screen.getByTitle('Storage').closest('tr')!.textContent).toContain(change));
});

test.each([
  { before: 30, case: 'is new in an account that had a bill', change: '▲¥93.00' },
  { before: 0, case: 'is in an account that had none', change: '' },
])('what a filter leaves is a rise only where it $case', async ({ before, change }) => {
  const bill = (total: number) => {
    const storage = group('Storage', 62);
    const fields = {
      payment: { ...storage.payment, prev: amount(total) },
      invoice: { ...storage.invoice, prev: amount(total) },
    };
    return abill('2024-04', [{ ...storage, ...fields }], fields);
  };
  fakeEngine(() => success({ dataPlane: { bills: [bill(before)] } }));
  show('2024-04', bill(0), [{ key: 'region', values: ['eu'] }]);
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  expect(/▲¥[\d.]+|$/.exec(screen.getByTitle('Storage').closest('tr')!.textContent)![0]).toBe(change);
});
