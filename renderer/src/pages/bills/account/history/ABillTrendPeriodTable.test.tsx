import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { abill, amount, pbill } from '#common/billFixtures.ts';
import type { ABill } from '#common/billRecords.ts';
import { mergeABills } from '#common/mergeBills.ts';
import { ALL_BILLED, compareAccountDays } from '#common/sameDays.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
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

test("beside the invoice of an account's first month stands none of the month before", async () => {
  fakeEngine();
  const month = (timestamp: string, prev: number) => ({
    ...abill(timestamp, []),
    invoice: { curr: amount(90), prev: amount(prev), est: amount(90) },
  });
  const bills = [month('2024-04', 0), month('2024-05', 90)];
  table(bills.map(bill => compareAccountDays(bill, ALL_BILLED)));
  const hints = ['2024-04', '2024-05'].map(of => !!row(of).querySelector('.cursor-help'));
  expect(hints).toEqual([false, true]);
});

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

test('a last month that lacks its last bills tells what is expected, in place of a fall', async () => {
  vi.useFakeTimers({ now: new Date(2024, 5, 1, 12), toFake: ['Date'] });
  const day = (timestamp: string, noData: boolean) => pbill(timestamp, [abill(timestamp, [], { noData })]);
  const days = [day('2024-05-30', false), day('2024-05-31', true), day('2024-06-01', true)];
  fakeEngine(() => success({ dataPlane: { bills: days } }));
  const month = (timestamp: string) => ({
    ...abill(timestamp, []),
    invoice: { curr: amount(90), prev: amount(100), est: amount(95) },
  });
  table([month('2024-04'), month('2024-05')]);
  await waitFor(() => expect(row('2024-05').textContent).not.toContain('▼'));
  const hintOf = async (of: string) => {
    await userEvent.hover(within(row(of)).getByText(/90/).closest('.cursor-help')!);
    return (await screen.findByRole('tooltip')).textContent;
  };
  expect(await hintOf('2024-05')).toContain('95.00');
});
