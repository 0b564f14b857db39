/*
 * Renders the trend card for March 2024 and checks the legend and captions as one text, and the
 * chart by counting its drawn lines and peak dots. The clock stands at 10 March, which decides
 * where today's mark falls. The tooltip is rendered alone, with a payload of the kind Recharts
 * would hand it.
 */
import { render } from '@testing-library/react';
import { ResponsiveContainer } from 'recharts';
import { beforeEach, expect, test, vi } from 'vitest';
import { amount } from '#common/billFixtures.ts';
import type { BillRow } from '#common/estimates.ts';
import { i18n } from '#page/config/i18n.ts';
import { DailyTrendTooltip } from './DailyTrendTooltip.tsx';
import { DBillDailyTrendCard, type DBillDailyTrendCardProps } from './DBillDailyTrendCard.tsx';

// Only `Date` is replaced, so real timers still run. Vitest calls the returned function after each
// test, which restores the clock.
beforeEach(async () => {
  await i18n.changeLanguage('en');
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 2, 10, 9) });
  return () => void vi.useRealTimers();
});

/**
 * The invoice is twice the payment, so a mix-up of the two metrics changes the figures.
 */
const day = (date: string, payment: number): BillRow => ({
  timestamp: `2024-03-${date}`,
  payment: { curr: amount(payment) },
  invoice: { curr: amount(payment * 2) },
});

/**
 * Without `noData` the card would not count the record as a forecast.
 */
const expected = (date: string, payment: number, invoice = 0): BillRow => ({
  timestamp: `2024-03-${date}`,
  noData: true,
  payment: { est: amount(payment) },
  invoice: { est: amount(invoice) },
});

// A container of fixed size around it stands in for the layout that jsdom lacks.
const show = (props: Partial<DBillDailyTrendCardProps>) =>
  render(
    <ResponsiveContainer width={800} height={300}>
      <DBillDailyTrendCard rows={[]} start="2024-03-01" end="2024-03-31" currency="USD" {...props} />
    </ResponsiveContainer>,
  ).container;

// `dashed` counts the comparison and forecast lines, `upright` the marks of today and of the
// selected day. A selected day that is today gets one mark, not two.
test.each<{ case: string; props: Partial<DBillDailyTrendCardProps>; shows: string; dashed: number; upright: number }>([
  {
    case: 'posted and expected days',
    props: { rows: [day('01', 5)], forecastRows: [expected('12', 4)], selectedDay: '2024-03-05', periodLabel: 'March' },
    shows: 'Cost trendMarchPaymentForecast03-05 · Today 03-10',
    dashed: 1,
    upright: 2,
  },
  {
    case: 'both metrics, of which only the other has estimates',
    props: {
      rows: [day('01', 5)],
      forecastRows: [expected('12', 4)],
      selectedDay: '2024-03-10',
      metric: 'invoice',
      compareMetrics: true,
    },
    shows: 'Cost trendPaymentInvoiceForecastToday 03-10',
    dashed: 2,
    upright: 1,
  },
  {
    case: 'a month without data',
    props: {},
    shows: 'Cost trendPaymentNo daily dataToday 03-10',
    dashed: 0,
    upright: 0,
  },
  {
    case: 'a failure',
    props: { rows: [day('01', 5)], error: 'Engine stopped', hideDateLabels: true },
    shows: 'Cost trendPaymentEngine stopped',
    dashed: 0,
    upright: 0,
  },
  {
    case: 'waiting after a failure',
    props: { loading: true, error: 'Engine stopped', hideDateLabels: true },
    shows: 'Cost trendPaymentLoading…',
    dashed: 0,
    upright: 0,
  },
])('$case', ({ props, shows, dashed, upright }) => {
  const container = show(props);
  const marks = [...container.querySelectorAll('.recharts-reference-line-line')];
  // A vertical line begins and ends at the same x.
  const days = marks.filter(line => line.getAttribute('x1') === line.getAttribute('x2'));
  expect([container.querySelectorAll('.recharts-line').length, days.length]).toEqual([dashed, upright]);
  // Takes the axis labels out of the text. Cases that draw no chart have nothing to remove.
  container.querySelector('.recharts-wrapper')?.remove();
  expect(container.textContent).toBe(shows);
});

test('the peak sits on the first of the dearest days, and only above zero', () => {
  const dots = (amounts: number[]) => {
    const rows = amounts.map((value, index) => day(`0${index + 1}`, value));
    return [...show({ rows }).querySelectorAll('.recharts-reference-dot-dot')].map(dot => dot.getAttribute('cx'));
  };
  // Both calls draw the same month, so the first 5 and the 9, each on 2 March, have to share one
  // x.
  const [peak, ...others] = dots([1, 5, 2, 5]);
  expect(Number(peak)).toBeGreaterThan(0);
  expect([peak, others]).toEqual([dots([0, 9])[0], []]);
  expect(dots([0, -3])).toEqual([]);
});

// A forecast point shows its estimates, a posted one ignores them, here the nines. Null becomes a
// dash, but zero is a figure.
test.each([
  {
    case: 'a day to come',
    point: { date: '2024-03-12', forecast: true, payment: null, invoice: null, paymentEST: 4, invoiceEST: null },
    shows: '2024-03-12 · ForecastPayment$4.00Invoice—',
  },
  {
    case: 'a posted day',
    point: { date: '2024-03-01', forecast: false, payment: 0, invoice: 2, paymentEST: 9, invoiceEST: 9 },
    shows: '2024-03-01Payment$0.00Invoice$2.00',
  },
])('the tooltip of $case', ({ point, shows }) => {
  const { container } = render(
    <DailyTrendTooltip active payload={[{ payload: point }]} currency="USD" compareMetrics />,
  );
  expect(container.textContent).toBe(shows);
});
