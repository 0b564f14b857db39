/*
 * Renders the chart shells against a fake engine and checks both what appears and what was asked.
 * The first test walks through the tabs of a single day; the second lets one of several questions
 * fail and then recover. All requests go through the shared query client, so its cache must be
 * emptied before each test, or answers of an earlier one would be reused.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { type ReactNode } from 'react';
import { ResponsiveContainer } from 'recharts';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { k8sRow } from '../k8sFixtures.ts';
import { K8sTrendChartShell } from '../trend/K8sTrendChartShell.tsx';
import { K8sTrendOverview } from '../trend/K8sTrendOverview.tsx';
import { K8sChartTabShell } from './K8sChartTabShell.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
  queryClient.clear();
  // jsdom lays nothing out: there is room for the wide form.
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(1000);
  // Vitest runs a function returned from `beforeEach` after the test, which takes the faked width
  // away again.
  return () => void vi.restoreAllMocks();
});

const cluster = { accountId: 'a1', clusterId: 'c1', currency: 'USD', groupBy: 'namespace', labelKey: '' } as const;
const quarter = { granularity: 'monthly', from: '2026-07-01', to: '2026-08-31' } as const;

const show = (view: ReactNode) =>
  render(
    <QueryClientProvider client={queryClient}>
      {/* Stands in for the layout that jsdom lacks. */}
      <ResponsiveContainer width={800} height={360}>
        <>{view}</>
      </ResponsiveContainer>
    </QueryClientProvider>,
  );
const openTab = (name: string) => fireEvent.click(screen.getByRole('radio', { name }));

test('a day shows what it consists of, and the trend of its month', async () => {
  // Bills get one row and all other paths an empty trend, so the trend tab ends in its message of
  // no data, which names the period asked for.
  const engine = fakeEngine(({ path }) =>
    success(path.endsWith('/bills') ? { bills: [k8sRow({ namespace: 'storefront', payment: 7 })] } : { trend: [] }),
  );
  show(<K8sChartTabShell {...cluster} month="2026-02" day="2026-02-03" />);
  await screen.findByText('storefront');
  openTab('Daily trend');
  await screen.findByText('No K8S cost data for 2026-02-01 ~ 2026-02-28.');
  openTab('Money flow');
  await screen.findAllByText('Total');
  // Two requests for three tabs: the money flow is built from the rows that the composition has
  // already fetched. The trend asks for the whole of February although the view shows the 3rd.
  expect(engine.requests.map(({ body }) => body)).toMatchObject([
    { granularity: 'daily', from: '2026-02-03', to: '2026-02-03' },
    { granularity: 'daily', from: '2026-02-01', to: '2026-02-28', groupBy: 'namespace' },
  ]);
});

test('a longer period that could not be read is no period without cost', async () => {
  // Read anew at each request, so that the retry below meets an engine that has recovered.
  let down = true;
  const month = { timestamp: '2026-07', total: 40, idle: 10, invoice: 45, gross: 60, coupon: 5 };
  const engine = fakeEngine(({ path, body }) => {
    // The path `/trend-grouped` does not end with `/trend`, so the grouped question succeeds while
    // the plain one fails.
    if (path.endsWith('/trend') && down) return { status: 500, data: { message: 'The engine is busy' } };
    const { granularity } = body as { granularity: string };
    // By days there is nothing, so what is shown must come from the answer by months.
    if (granularity === 'daily') return success({ trend: [] });
    if (path.endsWith('/trend')) return success({ trend: [month] });
    return success({
      trend: [{ timestamp: '2026-07', groupKey: 'storefront', subKey: 'ecs', total: 30, invoice: 31 }],
    });
  });
  show(
    <>
      <K8sTrendOverview {...cluster} {...quarter} />
      <K8sTrendChartShell {...cluster} {...quarter} />
    </>,
  );
  const retry = await screen.findByRole('button', { name: 'Retry' });
  // A failure must not be drawn as an amount of zero.
  expect(screen.queryByText('$0.00')).toBeNull();
  // The part whose own question succeeded stays in place beside the error.
  expect(screen.getByRole('region', { name: 'Cost structure · Namespace' }).textContent).toContain('storefront');
  down = false;
  fireEvent.click(retry);
  await screen.findAllByText('2026-07 · $40.00');
  // The structure and the chart share one question, which a span of months asks by days and by months.
  expect(engine.calls().filter(call => call.endsWith('/trend-grouped'))).toHaveLength(2);
});
