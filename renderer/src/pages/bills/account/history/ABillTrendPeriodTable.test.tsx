import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { abill, amount } from '#common/billFixtures.ts';
import type { ABill } from '#common/billRecords.ts';
import { mergeABills } from '#common/mergeBills.ts';
import { fakeEngine } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { TabsContext, type TabsContextValue } from '#page/app/context/TabsContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { ABillTrendPeriodTable } from './ABillTrendPeriodTable.tsx';

const table = (vizoze: readonly ABill[]) =>
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter>
          <TabsContext value={{} as TabsContextValue}>
            <ABillTrendPeriodTable
              account={{ id: 'a1', type: 'AWS' }}
              vizoze={vizoze}
              groupBy="service"
              currency="USD"
              filterDimensions={[]}
              onRefresh={async () => true}
              refreshing={false}
            />
          </TabsContext>
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>,
  );
const row = (month: string) => screen.getByRole('button', { name: month }).closest('tr')!;

beforeEach(() => i18n.changeLanguage('en'));
afterEach(() => void vi.useRealTimers());

test('a part of a month is compared with nothing', () => {
  fakeEngine();
  const rising = (timestamp: string) => {
    const bill = abill(timestamp, []);
    return { ...bill, payment: { curr: amount(30), prev: amount(20) } };
  };
  const parts = mergeABills([rising('2024-05-01'), rising('2024-05-02')], '2024-05', 'monthly');
  table([rising('2024-04'), parts]);
  expect(row('2024-04').textContent).toContain('▲');
  expect(row('2024-05-01~2024-05-02').textContent).toContain('60.00');
  expect(row('2024-05-01~2024-05-02').textContent).not.toContain('▲');
});
