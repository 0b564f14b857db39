import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { ResponsiveContainer } from 'recharts';
import { expect, test, vi } from 'vitest';
import { abill } from '#common/billFixtures.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { TabsContext, type TabsContextValue } from '#page/app/context/TabsContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { DBillAnomalyTab } from './DBillAnomalyTab.tsx';

test.each([
  { currency: 'USD', thresholds: 1 },
  // 10 dollars are no 10 yuan.
  { currency: 'CNY', thresholds: 0 },
])(
  'the days of an organisation in $currency are measured by thresholds in dollars',
  async ({ currency, thresholds }) => {
    queryClient.clear();
    await i18n.changeLanguage('en');
    const range = { isAnomaly: false, skipped: false, curr: 20, prev: 0, expected: 20, upper: 30, lower: 10 };
    const ranges = { onDemand: { range }, subscription: { range } };
    const day = { ...abill('2026-03-04', []), currency, anomaly: { payment: ranges, invoice: ranges } };
    fakeEngine(({ path }) =>
      success(
        path.endsWith('/bills/anomaly') ? { dataPlane: { anomalies: [day] } } : { list: [{ id: 'r1', name: 'R' }] },
      ),
    );
    const router = createMemoryRouter([{ path: '/:domainId', element: <DBillAnomalyTab /> }], {
      initialEntries: [`/org?month=2026-03&currency=${currency}`],
    });
    const { container } = render(
      <QueryClientProvider client={queryClient}>
        <ToastProvider>
          {/* Of fixed size, in place of the layout that jsdom lacks. */}
          <ResponsiveContainer width={800} height={300}>
            <TabsContext value={{ open: vi.fn() } as Partial<TabsContextValue> as TabsContextValue}>
              <RouterProvider router={router} />
            </TabsContext>
          </ResponsiveContainer>
        </ToastProvider>
      </QueryClientProvider>,
    );
    await screen.findAllByText('Not alerted');
    expect(container.querySelectorAll('.recharts-reference-line')).toHaveLength(thresholds);
  },
);
