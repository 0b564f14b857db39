import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { ResponsiveContainer } from 'recharts';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ApiResponse } from '#bridge/api.ts';
import { abill } from '#common/billFixtures.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { TabsContext, type TabsContextValue } from '#page/app/context/TabsContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { DBillAnomalyTab } from './DBillAnomalyTab.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

function open(address: string, answer: (path: string) => Partial<ApiResponse>) {
  fakeEngine(({ path }) => answer(path));
  const router = createMemoryRouter([{ path: '/:domainId/:unitId?', element: <DBillAnomalyTab /> }], {
    initialEntries: [address],
  });
  return render(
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
}

const rulesets = success({ domainName: 'Group', list: [{ id: 'r1', name: 'R' }] });
const isDays = (path: string) => path.endsWith('/bills/anomaly');

test('a cost centre of which only a locked month still knows is gone from the others, not free of anomalies', async () => {
  const tree = { id: 'org', fullName: '/', children: [{ id: 'u2', fullName: '/Data' }] };
  open('/org/u1?month=2026-03', path => {
    if (isDays(path)) return success({ dataPlane: { anomalies: [{ ...abill('2026-03-04', []), byAccount: [] }] } });
    return path.endsWith('/unit') ? success({ tree }) : rulesets;
  });
  await screen.findByText('This was changed or deleted in the meantime');
});

test.each([
  { currency: 'USD', thresholds: 1 },
  // 10 dollars are no 10 yuan.
  { currency: 'CNY', thresholds: 0 },
])(
  'the days of an organisation in $currency are measured by thresholds in dollars',
  async ({ currency, thresholds }) => {
    const range = { isAnomaly: false, skipped: false, curr: 20, prev: 0, expected: 20, upper: 30, lower: 10 };
    const ranges = { onDemand: { range }, subscription: { range } };
    const day = { ...abill('2026-03-04', []), currency, anomaly: { payment: ranges, invoice: ranges } };
    const { container } = open(`/org?month=2026-03&currency=${currency}`, path =>
      isDays(path) ? success({ dataPlane: { anomalies: [day] } }) : rulesets,
    );
    await screen.findAllByText('Not alerted');
    expect(container.querySelectorAll('.recharts-reference-line')).toHaveLength(thresholds);
  },
);

test.each([
  { address: '/org?month=2026-03', says: '25% unallocated' },
  { address: '/org?start=2026-03-04&end=2026-03-05', says: 'March 2026: 25% unallocated' },
])('an organisation at $address says how much of its costs nobody has judged', async ({ address, says }) => {
  open(address, path => {
    if (path.includes('/accounts/progress')) return success({ list: [{ accountId: 'a1', total: 80, assigned: 60 }] });
    return isDays(path) ? success({ dataPlane: { anomalies: [] } }) : rulesets;
  });
  expect((await screen.findByText(/unallocated/)).textContent).toBe(says);
});

test.each([
  { case: 'an organisation', address: '/org', isKnown: isDays, to: '/anomaly' },
  { case: 'a cost centre', address: '/org/u1', isKnown: (path: string) => !isDays(path), to: '/anomaly/domain/org' },
])('$case that was deleted says so and leads on', async ({ address, isKnown, to }) => {
  open(address, path => (isKnown(path) ? rulesets : { status: 404, data: { code: 1 } }));
  await screen.findByText('This was changed or deleted in the meantime');
  expect(screen.getByRole('link').getAttribute('href')).toBe(to);
});
