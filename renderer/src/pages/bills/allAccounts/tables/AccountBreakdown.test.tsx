import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen, waitFor } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { abill, amount, group } from '#common/billFixtures.ts';
import type { BillQuery } from '#common/billRequests.ts';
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
  const account = { id: 'a1', type: 'AWS' };
  const bill = abill(period, [group('Storage', 62)]);
  const table = { account, groupBy: 'service', currency: 'CNY', filterDimensions: [], onRefresh: async () => {} };
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter>
          <AccountBreakdown
            {...table}
            period={period}
            abill={{ ...bill, payment: { ...bill.payment, est: amount(expected) } }}
          />
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>,
  );
  await waitFor(() => expect(screen.getByTitle('Storage').closest('tr')!.textContent).toContain(change));
});
