import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { group, uaccount, ubill } from '#common/billFixtures.ts';
import type { UBillQuery } from '#common/billRequests.ts';
import { bucketsOf } from '#common/segments.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { TabsContext, type TabsContextValue } from '#page/app/context/TabsContext.tsx';
import { KeptChoices } from '#page/components/KeptChoices.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { OrganisationBillsPage } from './OrganisationBillsPage.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 5, 10, 9) });
  return () => void vi.useRealTimers();
});

const mountPoint = { id: 'mount-1', nameOverride: 'Shared', domainIdRemote: 'far', unitIdRemote: 'unit-far' };
const groups = [group('Compute', 6)];

/** An organisation that one account reaches twice, of its own and through a mount with refunds; another has no bill yet. */
function open(
  address: string,
  engine: {
    rulesets: string;
    lacksDays?: boolean;
    /** Of this month nothing is known. */
    unknown?: string;
  } = { rulesets: 'there' },
) {
  const fake = fakeEngine(({ path, body }) => {
    if (path.endsWith('/ruleset')) {
      if (engine.rulesets === 'refused') return { status: 403, data: { code: 1, error: { message: 'Not yours' } } };
      if (engine.rulesets === 'broken') return { status: 500, data: { code: 1, error: { message: 'No connection' } } };
      return success({
        domainName: 'Larkfield',
        list: engine.rulesets === 'there' ? [{ id: 'rules', name: 'Rules' }] : [],
      });
    }
    if (path.endsWith('/tree')) return success({ tree: { id: 'team', shortName: 'Team', fullName: '/Group/Team' } });
    if (!path.endsWith('/bills')) return success({});
    const { timePeriod, granularity } = body as UBillQuery;
    if (engine.lacksDays && granularity === 'daily') return { status: 500, data: { error: { message: 'No days' } } };
    const shop = { groups, groupBy: 'service' };
    const billByAccount = [
      uaccount('shop', 6, shop),
      uaccount('shop', -1, { ...shop, mountPoint }),
      uaccount('late', 0, { noData: true }),
    ];
    const bills = bucketsOf(timePeriod, granularity).map(stamp =>
      stamp === engine.unknown
        ? ubill(stamp, 'org', 0, { noData: true, billByAccount: [] })
        : ubill(stamp, 'org', granularity === 'daily' ? 12 : 400, { billByAccount }),
    );
    return success({ dataPlane: { bills } });
  });
  const paths = ['/bills/domain/:domainId', '/bills/domain/:domainId/unit/:unitId'];
  const router = createMemoryRouter(
    paths.map(path => ({ path, element: <OrganisationBillsPage /> })),
    { initialEntries: [`/bills/domain/org${address}`] },
  );
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <TabsContext value={{} as TabsContextValue}>
          <KeptChoices>
            <RouterProvider router={router} />
          </KeptChoices>
        </TabsContext>
      </ToastProvider>
    </QueryClientProvider>,
  );
  const billsOf = (granularity: string) =>
    fake.requests
      .filter(({ path }) => path.endsWith('/bills'))
      .map(({ body }) => body as UBillQuery)
      .filter(query => query.granularity === granularity)
      .map(({ timePeriod: { start, end } }) => `${start}~${end}`);
  return { ...fake, billsOf, router };
}

test('a ruleset that could not be read is no organisation without one', async () => {
  const engine = { rulesets: 'broken' };
  open('', engine);
  await screen.findByRole('alert');
  expect(screen.queryByText('No ruleset')).toBeNull();

  engine.rulesets = 'none';
  fireEvent.click(screen.getByRole('button', { name: 'Retry' }));
  await screen.findByText('No ruleset');
  expect(screen.queryByRole('button', { name: 'View ruleset' })).toBeNull();
});

test('an organisation keeps its name when its share is withdrawn', async () => {
  const engine = { rulesets: 'there' };
  open('?grant=access-1', engine);
  await screen.findByText('Larkfield');
  engine.rulesets = 'refused';
  await act(() => queryClient.invalidateQueries());
  await screen.findByText("You don't have access to this content");
  expect(screen.getByText('Larkfield')).toBeTruthy();
});

test('costs without single resources are not said to be paid for', async () => {
  open('?month=2024-05');
  const card = await screen.findByRole('region', { name: 'By resource' });
  await waitFor(() => expect(card.textContent).toContain('No resource costs'));
});

test('a past month is read once by month and once by day', async () => {
  const { billsOf } = open('?month=2024-04');
  await screen.findByText('By usage');
  const pieces = ['2024-04-01~2024-04-08', '2024-04-09~2024-04-16', '2024-04-17~2024-04-24', '2024-04-25~2024-04-30'];
  await waitFor(() => expect(billsOf('daily')).toEqual(pieces));
  expect(billsOf('monthly')).toEqual(['2024-04~2024-04']);
  expect(screen.queryByText('Period-end estimate')).toBeNull();
});

test('days that could not be read are not told as days without a bill', async () => {
  open('?month=2024-04', { rulesets: 'there', lacksDays: true });
  await waitFor(() => expect(screen.getAllByText('No days').length).toBeGreaterThan(1));
  expect(screen.queryByText('No bill data for this period')).toBeNull();
});

test.each(['', '&tab=explorer'])('whole months cost what their bills say, not their days%s', async tab => {
  open(`?period=2024-04-01~2024-05-31${tab}`);
  expect(await screen.findAllByTitle('¥800.00')).not.toHaveLength(0);
  // As many days: one of January, with February and March.
  await waitFor(() => expect(screen.getByText(/^Previous period/).textContent).toBe('Previous period ¥812.00'));
});

test('of a running year the rules of the months so far are read', async () => {
  const { requests } = open('?period=2024');
  await screen.findByText('Rule allocation ratio');
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  const asked = requests.flatMap(({ path }) => /\/mapping\/(.*)$/.exec(path)?.[1] ?? []);
  expect(asked).toEqual(bucketsOf({ start: '2024-01', end: '2024-06' }, 'monthly'));
});

test('a range is compared with nothing where the time before it lacks a bill', async () => {
  open('?period=2024-04-01~2024-05-31', { rulesets: 'there', unknown: '2024-03' });
  await waitFor(() => expect(screen.getByText(/^Previous period/).textContent).toBe('Previous period —'));
});

test('an explorer over a quarter reads the days of the month that its calendar shows', async () => {
  const { billsOf } = open('?tab=explorer&period=2024-Q1');
  fireEvent.click(await screen.findByRole('button', { name: 'Next month' }));
  await waitFor(() => expect(billsOf('daily')).toContain('2024-02-25~2024-02-29'));
  expect(billsOf('daily').some(span => span > '2024-03')).toBe(false);
});

test('an explorer over days has those of its calendar', async () => {
  const { billsOf } = open('?tab=explorer&period=2024-04-10~2024-04-14');
  await screen.findByText('Cost calendar');
  expect(billsOf('daily')).toEqual(['2024-04-10~2024-04-14', '2024-04-05~2024-04-09']);
});

test('an explorer expects of days in two months what the brief does', async () => {
  open('?tab=explorer&period=2024-05-25~2024-06-12&billType=invoice');
  const label = await screen.findByText('Period-end estimate');
  expect(label.parentElement!.textContent).toContain('≈');
});

test('a refresh reads the days of the calendar anew with the bill', async () => {
  const { billsOf } = open('?tab=explorer&month=2024-04');
  await screen.findByText('Cost calendar');
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  const days = billsOf('daily');
  vi.setSystemTime(Date.now() + 1000);
  fireEvent.click(screen.getByRole('button', { name: 'Refresh' }));
  await waitFor(() => expect(billsOf('daily')).toEqual([...days, ...days]));
  expect(billsOf('monthly')).toEqual(['2024-04~2024-04', '2024-04~2024-04']);
});

test('another range is shown in the chosen chart and table', async () => {
  const { router } = open('?tab=explorer&period=2024-Q1');
  fireEvent.click(await screen.findByRole('button', { name: /pie/i }));
  fireEvent.click(screen.getByRole('radio', { name: 'By provider' }));
  await act(() => router.navigate('/bills/domain/org?tab=explorer&period=2023-Q4'));
  expect(await screen.findByRole('button', { name: /pie/i, pressed: true })).toBeTruthy();
  expect(screen.getByRole('radio', { name: 'By provider', checked: true })).toBeTruthy();
});

test.each(['period=2024-Q1', 'month=2024-04'])(
  'without cost centres below a chart of them says so: %s',
  async period => {
    open(`?tab=explorer&${period}`);
    fireEvent.click(await screen.findByRole('button', { name: /pie/i }));
    fireEvent.click(screen.getByRole('combobox', { name: 'View' }));
    fireEvent.click(screen.getByRole('option', { name: 'Cost center' }));
    expect(screen.getByText('No child cost centers')).toBeTruthy();
  },
);

test('an account that has no bill in all of a range is not listed with costs of nothing', async () => {
  open('?tab=explorer&period=2024-Q1');
  fireEvent.click(await screen.findByRole('radio', { name: 'By Account' }));
  const name = screen.getAllByTitle('late').at(-1)!;
  expect(name.closest('tr')!.textContent).not.toContain('0.00');
});

test.each(['aws', 'service', '18', 'compu'])('a group is found by what its row shows: %s', async query => {
  open('?tab=explorer&month=2024-04');
  const search = await screen.findByPlaceholderText(/^Search/);
  fireEvent.change(search, { target: { value: 'azure' } });
  await screen.findByText('No matching results');
  fireEvent.change(search, { target: { value: query } });
  expect(await screen.findByTitle('Compute')).toBeTruthy();
});

test('an account and its mounted copy are asked for their resources apart, under the grant', async () => {
  const { requests } = open('?month=2024-04&grant=access-1');
  await waitFor(() =>
    expect(
      requests.filter(({ path }) => path.endsWith('/list-resource-bill-summary')).map(({ path }) => path.split('/')[6]),
    ).toEqual(['org', 'mount-1-unit-far']),
  );
  const granted = requests.filter(({ path }) => path.startsWith('/v1/qan/domain/'));
  expect(granted.every(({ headers }) => headers?.['X-Rbac-Access-ID'] === 'access-1')).toBe(true);
});

test('where credits have paid, the resources with the largest invoices are asked for', async () => {
  const { requests } = open('?month=2024-04&billType=invoice');
  const asked = await waitFor(() => requests.find(({ path }) => path.endsWith('/list-resource-bill-summary'))!.body);
  expect(asked).toMatchObject({ scope: { sort: { column: 'invoice', desc: true } } });
});
