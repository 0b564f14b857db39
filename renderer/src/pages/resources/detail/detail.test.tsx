/*
 * Checks the charge list and the trends by what they render in English and by the requests that a
 * fake engine records. The tests share one queryClient, so it is emptied before each of them; an
 * answer kept from one test could otherwise spare the next its request. The trend tests answer
 * with an empty metric list, so the text for no data tells that a read is over.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { ChargeItems } from './ChargeItems.tsx';
import { MergedTrend } from './MetricTrend.tsx';
import { TrendToggle } from './TrendToggle.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

test('a charge says what it costs and what was saved, by its code if it has no name', () => {
  // There is no name, so the code "Disk" is expected in its place. A rate of 0.85 means 1 − 0.85 =
  // 0.15 off, shown as -15.00%.
  const item = { code: 'Disk', payment: 80, invoice: 100, coupon: 5, discountRate: 0.85 };
  const { container, rerender } = render(
    <ChargeItems currency="CNY" cost={{ available: true, payment: 80, chargeItems: [item] }} />,
  );
  expect(container.textContent).toBe('Disk¥80.00Discount -15.00%List ¥100.00Coupon −¥5.00');
  // The item is still in the list, but a cost that isn't available must hide it.
  rerender(<ChargeItems currency="CNY" cost={{ available: false, chargeItems: [item] }} />);
  expect(container.textContent).toBe('No bill items');
});

test('a trend is read when it is opened, and says when there is none', async () => {
  // Only Date is faked, so the timers that waiting for the text relies on keep running. The fixed
  // day makes the default range end on 2026-03-10 and start seven days before, on 2026-03-03.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-10T05:00:00Z') });
  const engine = fakeEngine(() => success({ set: { metricsList: [] } }));
  render(
    <QueryClientProvider client={queryClient}>
      <TrendToggle label="Show trend">
        <MergedTrend accountId="a1" mrn="mrn:1" metricId="cpu" name="CPU" />
      </TrendToggle>
    </QueryClientProvider>,
  );
  // The closed toggle hasn't mounted the trend, so nothing may have been asked yet.
  expect(engine.requests).toEqual([]);
  fireEvent.click(screen.getByRole('button', { name: /^Show trend/ }));
  expect(await screen.findByText('No trend data')).toBeTruthy();
  expect(engine.requests).toMatchObject([
    {
      path: '/v1/qan/prov/account/a1/resource/metrics/v2',
      body: { mrn: 'mrn:1', id: 'cpu', timePeriod: { start: '2026-03-03', end: '2026-03-10' } },
    },
  ]);
  vi.useRealTimers();
});

test('the trend of a month is read on with each of its days', async () => {
  const engine = fakeEngine(() => success({ set: { metricsList: [] } }));
  const until = (end: string) => (
    <QueryClientProvider client={queryClient}>
      <MergedTrend accountId="a1" mrn="mrn:1" metricId="out" name="Traffic" range={{ start: '2026-03-01', end }} />
    </QueryClientProvider>
  );
  const { rerender } = render(until('2026-03-10'));
  await screen.findByText('No trend data');
  // Only the end of the range moves, which must count as a new question and not be met with the
  // first answer.
  rerender(until('2026-03-11'));
  await vi.waitFor(() => expect(engine.requests).toHaveLength(2));
});
