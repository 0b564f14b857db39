import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { amount, group, uaccount, ubill } from '#common/billFixtures.ts';
import type { UBillAccount } from '#common/billRecords.ts';
import type { UBillQuery } from '#common/billRequests.ts';
import { monthBefore } from '#common/period.ts';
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
const settled = (account: UBillAccount): UBillAccount => ({
  ...account,
  payment: { ...account.payment, est: account.payment.curr },
});

/** An organisation whose one account reaches it twice: of its own, and through a mount with refunds. */
function open(
  address: string,
  engine: {
    rulesets: string;
    lacksDays?: boolean;
    unbilled?: UBillAccount[];
    partAccounts?: string[];
    /** Of this month nothing is known. */
    unknown?: string;
    /** The month of the first bill. */
    first?: string;
    /** The first month of which another account has a bill, or the day within one. */
    joined?: string;
    /** The first month in which a cost centre bears that account, if not since then. */
    moved?: string;
    /** The month of which nobody has entered the rent. */
    unentered?: string;
    /** The type of the account that is rented. */
    rentedFrom?: string;
    /** The last day that another account has billed. */
    billedUpTo?: string;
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
    if (!path.endsWith('/bills') || path.includes('/unit/gone/')) return success({});
    const { timePeriod, granularity } = body as UBillQuery;
    if (engine.lacksDays && granularity === 'daily') return { status: 500, data: { error: { message: 'No days' } } };
    const shop = { groups, groupBy: 'service' };
    const shops = [uaccount('shop', 6, shop), uaccount('shop', -1, { ...shop, mountPoint })];
    const billByAccount = [...shops, ...(engine.unbilled ?? [])];
    const rentOf = (stamp: string) => {
      const noData = stamp === engine.unentered;
      const costs = { curr: amount(noData ? 0 : 5), prev: amount(monthBefore(stamp) === engine.unentered ? 0 : 5) };
      return uaccount('rent', costs.curr.total, {
        accountType: engine.rentedFrom ?? 'Custom',
        noData,
        payment: costs,
        invoice: { ...costs, est: costs.curr },
      });
    };
    const lateIn = (stamp: string, billedUpTo: string) =>
      stamp > billedUpTo
        ? uaccount('late', 0, { noData: true, payment: { curr: amount(0), prev: amount(5), est: amount(5) } })
        : settled(uaccount('late', 5));
    const noBillBefore = {
      payment: { curr: amount(5), prev: amount(0) },
      invoice: { curr: amount(5), prev: amount(0), est: amount(5) },
    };
    const borneSince = path.includes('/unit/') ? (engine.moved ?? engine.joined) : engine.joined;
    const accountsIn = (stamp: string) => [
      ...billByAccount,
      ...(engine.joined && borneSince && stamp >= borneSince
        ? [
            uaccount('lab', 5, {
              ...shop,
              ...(stamp === borneSince && noBillBefore),
              isPreviousBegun: engine.joined.startsWith(`${monthBefore(stamp)}-`),
            }),
          ]
        : []),
      // That of the running month hasn't come yet; without one of the month before, too, the account isn't listed.
      ...(engine.unentered && stamp < '2024-06' ? [rentOf(stamp)] : []),
    ];
    if (path.endsWith('/prov/bills')) {
      const bills = bucketsOf(timePeriod, granularity).map(timestamp => {
        const rent = engine.unentered ? [rentOf(timestamp)] : [];
        const accounts = engine.joined
          ? [uaccount('shop', 6), ...(timestamp >= engine.joined ? [uaccount('lab', 5)] : [])]
          : rent;
        return { timestamp, vIzoze: accounts.map(each => ({ ...each, id: each.accountId, type: each.accountType })) };
      });
      return success({ dataPlane: { bills } });
    }
    const bills = bucketsOf(timePeriod, granularity).map(stamp =>
      stamp === engine.unknown
        ? ubill(stamp, 'org', 0, { noData: true, billByAccount: [] })
        : ubill(stamp, 'org', granularity === 'daily' ? 12 : 400, {
            // Of what is over nothing more is expected.
            billByAccount: [
              ...(stamp < '2024-06' ? accountsIn(stamp).map(settled) : accountsIn(stamp)),
              ...(engine.billedUpTo ? [lateIn(stamp, engine.billedUpTo)] : []),
            ],
            partAccounts: engine.partAccounts,
            ...(stamp === engine.first && {
              payment: { curr: amount(400), prev: amount(0) },
              invoice: { curr: amount(400), prev: amount(0), est: amount(400) },
            }),
          }),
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

test('who is shared one cost centre is led back there from what is gone, not to its organisation', async () => {
  open('/unit/gone?grant=access-1&month=2024-05&currency=EUR');
  await screen.findByText('This was changed or deleted in the meantime');
  const link = screen.getByRole('link', { name: 'Team' });
  expect(link.getAttribute('href')).toBe('/bills/domain/org/unit/team?grant=access-1&month=2024-05&currency=EUR');
});

test.each([
  { whose: 'an organisation', path: '', note: /^First bill: \S+ \(2023-12\)$/ },
  { whose: 'a cost centre', path: '/unit/team', note: /^First bill: \S+ \(2023-12\)$/ },
  { whose: 'a cost centre that bears it since', path: '/unit/team', joined: '2023-09', moved: '2023-12' },
])(
  'an account with bills of the end of the quarter before is named beside that of $whose, or not',
  async ({ path, joined = '2023-12', moved, note }) => {
    open(`${path}?period=2024-Q1`, { rulesets: 'there', joined, ...(moved && { moved }) });
    await waitFor(() => expect(screen.getByText(/^Previous period/).textContent).toMatch(/\d/));
    await waitFor(() => expect(queryClient.isFetching()).toBe(0));
    if (note) expect(screen.getByText(note)).toBeTruthy();
    else expect(screen.queryByText(/^First bill/)).toBeNull();
  },
);

test.each([
  { whose: 'an organisation', path: '', joined: '2024-04', note: 'First bill: lab (2024-04)' },
  { whose: 'an organisation that had it before', path: '', joined: '2024-03', note: undefined },
  { whose: 'a cost centre', path: '/unit/team', joined: '2024-04', note: 'First bill: lab (2024-04)' },
  { whose: 'a cost centre that bears it since', path: '/unit/team', joined: '2024-02', moved: '2024-04' },
  { whose: 'a cost centre', path: '/unit/team', joined: '2024-03-16', note: 'First bill: lab (2024-03)' },
  {
    whose: 'a shared cost centre',
    path: '/unit/team',
    joined: '2024-03-16',
    grant: 'a',
    note: 'First bill: lab (2024-03)',
  },
])(
  'beside a single month of $whose, an account that begins on $joined is named, or not',
  async ({ path, joined, moved, grant = '', note }) => {
    open(`${path}?month=2024-04&grant=${grant}`, { rulesets: 'there', joined, ...(moved && { moved }) });
    await waitFor(() => expect(screen.getByText(/^Previous period/).textContent).toMatch(/\d/));
    await waitFor(() => expect(queryClient.isFetching()).toBe(0));
    expect(screen.queryByText(/^First bill/)?.textContent).toBe(note);
  },
);

test.each([
  { whose: 'an organisation', path: '', note: 'First bill: lab (2024-04-03)' },
  { whose: 'a cost centre', path: '/unit/team', note: 'First bill: lab (2024-04-03)' },
  // Its own bills are older.
  { whose: 'a cost centre that bears it since', path: '/unit/team', joined: '2024-02-01', moved: '2024-04-03' },
])('beside days of $whose, an account that was connected since the ones before is named, or not', async row => {
  const { path, joined = '2024-04-03', moved, note } = row;
  open(`${path}?period=2024-04-08~2024-04-14`, { rulesets: 'there', joined, ...(moved && { moved }) });
  await waitFor(() => expect(screen.getByText(/^Previous period/).textContent).toMatch(/\d/));
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  expect(screen.queryByText(/^First bill/)?.textContent).toBe(note);
});

test('where a cost centre had all its accounts before, the days of all others are not read', async () => {
  const { requests } = open('/unit/team?period=2024-04-08~2024-04-14');
  await waitFor(() => expect(screen.getByText(/^Previous period/).textContent).toMatch(/\d/));
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  expect(requests.filter(({ path }) => path.endsWith('/prov/bills'))).toEqual([]);
});

test('a past month is read once by month and once by day', async () => {
  const { billsOf } = open('?month=2024-04');
  await screen.findByText('By usage');
  const pieces = ['2024-04-01~2024-04-08', '2024-04-09~2024-04-16', '2024-04-17~2024-04-24', '2024-04-25~2024-04-30'];
  await waitFor(() => expect(billsOf('daily')).toEqual(pieces));
  expect(billsOf('monthly')).toEqual(['2024-04~2024-04']);
  expect(screen.queryByText('Period-end estimate')).toBeNull();
});

test('an estimate says that it lacks an account without a bill so far', async () => {
  const { payment, ...rent } = uaccount('rent', 0, { noData: true });
  open('', { rulesets: 'there', unbilled: [{ ...rent, payment: { ...payment, prev: amount(5) } }] });
  await screen.findByText('Partial account forecast');
});

test('a month names the account whose invoice nobody has entered since the one before it, either', async () => {
  const nothing = { curr: amount(0), prev: amount(0), est: amount(0) };
  const fields = { accountType: 'CustomCloud', noData: true, isUnentered: true, payment: nothing, invoice: nothing };
  open('?month=2024-04', { rulesets: 'there', unbilled: [uaccount('Rack', 0, fields)] });
  await screen.findByText('Bills are missing: Rack');
});

test('a month names whose bills the one before lacks since it was locked early, but not whose may still come', async () => {
  const cut = { isPreviousCut: true };
  open('?month=2024-05', { rulesets: 'there', unbilled: [uaccount('locked', 5, cut), uaccount('late', 0, cut)] });
  await screen.findByText('Bills are missing: locked (2024-04)');
});

test.each(['', '?grant=access-1', '?period=2024-Q2'])(
  'an estimate says so, too, while nobody has entered the last bill of an account%s',
  async address => {
    open(address, { rulesets: 'there', unentered: '2024-05' });
    await screen.findByText('Partial account forecast');
  },
);

test('an account of which a colleague shares only a part is marked where its costs are, and beside the total', async () => {
  const unbilled = [uaccount('lent', 5, { isPart: true })];
  open('?month=2024-05', { rulesets: 'there', unbilled, partAccounts: ['lent'] });
  await screen.findByText('Partial data: lent');
  const card = await screen.findByRole('region', { name: 'By Account' });
  expect(card.textContent).toContain('lentPartial data');
});

test('days that could not be read are not told as days without a bill', async () => {
  open('?month=2024-04', { rulesets: 'there', lacksDays: true });
  await waitFor(() => expect(screen.getAllByText('No days').length).toBeGreaterThan(1));
  expect(screen.queryByText('No bill data for this period')).toBeNull();
});

test.each(['', '&tab=explorer'])('whole months cost what their bills say, not their days%s', async tab => {
  open(`?period=2024-04-01~2024-05-31${tab}`);
  expect(await screen.findAllByTitle('¥800.00')).not.toHaveLength(0);
  // February and March.
  await waitFor(() => expect(screen.getByText(/^Previous period/).textContent).toBe('Previous period ¥800.00'));
});

test.each(['2024-05', '2024-03'])('without a bill of %s a range is compared with nothing', async unknown => {
  open('?period=2024-04-01~2024-05-31', { rulesets: 'there', unknown });
  await waitFor(() => expect(screen.getByText(/^Previous period/).textContent).toBe('Previous period —'));
});

test('the total of a quarter whose bills begin within it says of how many months it is', async () => {
  open('?period=2024-Q1', { rulesets: 'there', unknown: '2024-01' });
  expect(await screen.findAllByText('Total (2 months)')).not.toHaveLength(0);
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

test.each(['aws', 'service', '18', 'compu'])('a group is found by what its row shows: %s', async query => {
  open('?tab=explorer&month=2024-04');
  const search = await screen.findByPlaceholderText(/^Search/);
  fireEvent.change(search, { target: { value: 'azure' } });
  await screen.findByText('No matching results');
  fireEvent.change(search, { target: { value: query } });
  expect(await screen.findByTitle('Compute')).toBeTruthy();
});

test.each([
  { lacking: 'nothing', unbilled: [], compared: [false, true, true, false] },
  {
    lacking: 'a bill that nobody has entered yet',
    unbilled: [{ ...uaccount('rent', 0), noData: true, payment: { curr: amount(0), prev: amount(5), est: amount(0) } }],
    compared: [false, false, false, false],
  },
  { lacking: 'the rent of February', unbilled: [], unentered: '2024-02', compared: [false, false, false, false] },
  {
    lacking: 'what a cloud billed in February',
    unbilled: [],
    unentered: '2024-02',
    rentedFrom: 'AWS',
    compared: [false, false, false, false],
  },
  { lacking: 'any bill before March', unbilled: [], first: '2024-03', compared: [false, false, true, false] },
])('only a whole month is compared with the one before, lacking $lacking', async ({ compared, ...engine }) => {
  open('?tab=explorer&period=2024-01-10~2024-04-20', { rulesets: 'there', ...engine });
  const rows = await waitFor(() => {
    const found = screen.getAllByRole('row').filter(({ textContent }) => textContent.startsWith('2024-'));
    expect(found).toHaveLength(4);
    return found;
  });
  expect(rows.map(({ textContent }) => /[▲▼+]/.test(textContent))).toEqual(compared);
});

test('a month that has just begun names whose sync had stopped before, also where others share it', async () => {
  vi.setSystemTime(new Date(2024, 5, 4, 9));
  const stopped = { noData: true, payment: { curr: amount(0), prev: amount(5), est: amount(5) } };
  const unbilled = [{ ...uaccount('lab', 0), ...stopped }];
  open('?tab=explorer&period=2024-06&grant=access-1', { rulesets: 'there', unbilled });
  await screen.findByText('Bills are missing: lab');
});

test.each(['2024-05-31', '2024-03-01~2024-05-31'])(
  '%s names whose last bills are still to come, also where others share it and the calendar shows another time',
  async period => {
    vi.setSystemTime(new Date(2024, 5, 4, 9));
    open(`?tab=explorer&period=${period}&grant=access-1`, { rulesets: 'there', billedUpTo: '2024-05-30' });
    await screen.findByText('Bills still to come: late');
  },
);

test('three months that others share name the account of whose last month nobody has entered the invoice', async () => {
  vi.setSystemTime(new Date(2024, 5, 4, 9));
  open('?period=2024-03-01~2024-05-31&grant=access-1', { rulesets: 'there', unentered: '2024-05' });
  await screen.findByText('Bills still to come: rent');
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
