import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { money } from '#common/billFixtures.ts';
import type { ResourceSummaryQuery } from '#common/billRequests.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { ResourceBillSummaryTable, type ResourceBillSummaryTableProps } from './ResourceBillSummaryTable.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

const region = { groupBy: 'region', groupKey: { key: 'eu', desc: '' } };
const resource = (mrn: string, accountType: string) => ({
  ...money(10),
  mrn,
  accountType,
  resourceId: 'i-1',
  alias: 'web',
  currency: '',
  dimList: [region],
});
const regions = { groupBy: 'region', groups: [{ key: 'eu' }, { key: 'us' }] };
const bill = (timestamp: string, payment: number) => ({
  ...money(payment),
  timestamp,
  granularity: 'daily',
  currency: 'USD',
});

function engineOfResources({ hasResourceBill = true, mrn = 'mrn-1', type = 'AWS' } = {}) {
  const engine = fakeEngine(({ path }) => {
    if (path.endsWith('/list-resource-bill-summary')) {
      return success({ summaries: [resource(mrn, type)], total: 25, dimList: [regions] });
    }
    if (path.endsWith('/bill/resource')) {
      const list = type === 'AWS' ? [bill('2024-06-10', 0), bill('2024-06-11', 5)] : [];
      return success({ dataPlane: { list } });
    }
    return success({ account: { hasResourceBill } });
  });
  const asked = (call: string) => engine.requests.filter(({ path }) => path.endsWith(call)).map(({ body }) => body);
  return { asked, pages: () => asked('/list-resource-bill-summary') as ResourceSummaryQuery[] };
}

const show = (props: Partial<ResourceBillSummaryTableProps> = {}) =>
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <ResourceBillSummaryTable
          accountId="shop"
          groupBy="service"
          groupKey="EC2"
          abill={{ timestamp: '2024-06', granularity: 'monthly' }}
          currency="USD"
          filterDimensions={[]}
          {...props}
        />
      </ToastProvider>
    </QueryClientProvider>,
  );
const press = (name: string) => userEvent.click(screen.getByRole('button', { name }));

test('the engine searches, filters and sorts, each time from the first page', async () => {
  const { pages } = engineOfResources();
  show();
  await screen.findByText('1 / 3');
  await press('Next page');
  await screen.findByText('2 / 3');
  await userEvent.click(screen.getByPlaceholderText('Search resources…'));
  await userEvent.paste(' web ');
  await screen.findByText('1 / 3');
  await press('Filter');
  await userEvent.click(within(screen.getByRole('dialog')).getByRole('button', { name: 'Region' }));
  await userEvent.click(screen.getByRole('checkbox', { name: 'us' }));
  await userEvent.click(screen.getByRole('checkbox', { name: 'eu' }));
  await waitFor(() => expect(pages()).toHaveLength(5));
  await userEvent.keyboard('{Escape}');
  // Descending is followed by ascending, then by no sort at all.
  const sort = () => within(screen.getByRole('columnheader', { name: 'Payment' })).getByRole('button');
  await userEvent.click(sort());
  await userEvent.click(sort());
  await waitFor(() => expect(pages()).toHaveLength(7));
  const scopes = pages().map(({ scope }) => scope);
  expect(scopes.map(({ paginator }) => paginator.page)).toEqual([1, 2, 1, 1, 1, 1, 1]);
  expect(scopes.at(-1)).toEqual({
    paginator: { page: 1, pageSize: 10 },
    sort: { column: 'payment', desc: true },
    globalFilter: { query: 'web' },
    columnFilters: '[{"id":"region","value":["us","eu"]}]',
  });
});

test('an account without resource bills says so, but lists what a virtual tag holds', async () => {
  const { pages } = engineOfResources({ hasResourceBill: false });
  const { unmount } = show();
  expect(await screen.findByText(/does not include resource-level bills/)).toBeTruthy();
  unmount();
  show({ groupBy: 'vtag::team', groupKey: 'N/A' });
  expect(await screen.findByText('i-1')).toBeTruthy();
  expect(pages().at(-1)!.includes).toEqual({
    dimensions: [
      { key: 'vtag::team', values: [] },
      { key: 'vtag::team', values: ['N/A'] },
    ],
  });
});

test('a range shows one day, the newest, and a resource its days with the month before', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 5, 18, 9) });
  const { pages, asked } = engineOfResources();
  show({
    abill: {
      timestamp: '2024-06',
      granularity: 'monthly',
      span: { start: '2024-06-10', end: '2024-06-20' },
    },
  });
  await screen.findByText('i-1');
  expect(pages()).toMatchObject([{ timestamp: '2024-06-18', granularity: 'daily' }]);

  await press('Resource history');
  expect(await screen.findByText('2024-06-11')).toBeTruthy();
  expect(asked('/bill/resource')).toMatchObject([{ timePeriod: { start: '2024-05-21', end: '2024-06-18' } }]);
  expect(screen.queryByText('2024-06-10')).toBeNull();
  await userEvent.click(screen.getByRole('switch', { name: 'Hide zero amounts' }));
  expect(screen.getByText('2024-06-10')).toBeTruthy();
  vi.useRealTimers();
});

test('the history of a resource without an identity is not asked for', async () => {
  const { asked } = engineOfResources({ mrn: '' });
  show();
  await screen.findByText('i-1');
  await press('Resource history');
  expect(await screen.findByText('Missing resource MRN; cannot load bill history')).toBeTruthy();
  expect(asked('/get-resource-bill-history')).toEqual([]);
});

test('of a resource that is billed by the month the daily history says that nobody knows its days', async () => {
  engineOfResources({ type: 'Linode' });
  show();
  await screen.findByText('i-1');
  await press('Resource history');
  await userEvent.click(screen.getByRole('radio', { name: 'Daily history' }));
  expect(await screen.findByText('This account does not provide daily cost details.')).toBeTruthy();
});
