/*
 * These tests drive the drill panel, and once the tabs around it, against a fake engine, and check
 * both what the reader sees and which requests went out. Most build the engine first, render the
 * panel, choose values by their buttons and then compare the recorded queries. The counts matter
 * as much as the texts, because the panel is meant to ask once for each scope. The query cache is
 * shared by the whole module, so it is emptied before each test.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { type ComponentProps, useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { abill, group, money } from '#common/billFixtures.ts';
import type { BillDetailRow } from '#common/billRecords.ts';
import type { BillQuery } from '#common/billRequests.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { ABillDrillPanel } from './ABillDrillPanel.tsx';
import { BillSliceTabs } from './BillSliceTabs.tsx';

// Answers left in the cache by one test would spare the next its requests and upset the counts.
// The language is fixed because buttons and menu items are found by their English names.
beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

/**
 * Stands for the whole bill of May in one account with no rows loaded, so that the engine has to
 * answer. The props of a test are spread last and override these.
 */
function Drill(props: Partial<ComponentProps<typeof ABillDrillPanel>>) {
  return (
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <ABillDrillPanel
          rows={[]}
          currency="USD"
          accountId="a1"
          accountType="AWS"
          abill={{ granularity: 'monthly', timestamp: '2024-05' }}
          baseGroupBy="total"
          baseGroupKey=""
          baseLabel="May"
          filterDimensions={[]}
          {...props}
        />
      </ToastProvider>
    </QueryClientProvider>
  );
}

/** Knows the dimensions region and project, the tag team, and two values of each. */
function engine(fails: (groupBy: string) => boolean = () => false) {
  // Whatever is neither the dimensions nor the tag keys is answered as a bill query. Each group
  // carries its dimension in its name, so finding "region one" proves that the region column was
  // read. The payments 3 and 1 give shares of 75% and 25%.
  const fake = fakeEngine(({ path, body }) => {
    if (path.endsWith('/bill/dims')) {
      const names = ['total', 'service', 'region', 'project', 'tag'];
      return success({ groupDimList: names.map(groupBy => ({ groupBy })) });
    }
    if (path.includes('/bill/tag/keys')) return success({ keys: ['team'] });
    const { groupBy } = body as BillQuery;
    if (fails(groupBy)) return { status: 500, data: { code: 1, error: { message: 'The engine is busy' } } };
    const groups = [group(`${groupBy} one`, 3), group(`${groupBy} two`, 1)];
    return success({ dataPlane: { bills: [abill('2024-05', groups)] } });
  });
  // Read anew at each call, so it also counts requests sent after the engine was built. The reads
  // of dimensions and tag keys end otherwise and are left out.
  const bills = () => fake.requests.filter(({ path }) => path.endsWith('/bills')).map(({ body }) => body as BillQuery);
  return { ...fake, bills };
}

/** Chooses a value, whose name is followed by its share. */
const pick = async (name: string) =>
  fireEvent.click(await screen.findByRole('button', { name: new RegExp(`^${name}\\s*[\\d.]+%`) }));
const openMenu = async (name: string) =>
  fireEvent.keyDown(await screen.findByRole('button', { name }), { key: 'Enter' });

test('a group without rows is drilled by the engine, which is asked once for each scope', async () => {
  const { bills, requests } = engine();
  render(<Drill baseGroupBy="vtag::stage" baseGroupKey="N/A" baseLabel="Unassigned" />);

  await screen.findByText('Unassigned');
  await pick('service one');
  await screen.findByText('region one');
  await pick('service two');
  await waitFor(() => expect(bills()).toHaveLength(3));
  // Going back to a value already read and switching the metric must both come from the cache: the
  // list expected below still has three queries.
  await pick('service one');
  fireEvent.click(screen.getByRole('radio', { name: 'Invoice' }));
  await screen.findByText('region one');

  // The engine calls the unassigned group otherwise than the reader does.
  const stage = { key: 'vtag::stage', values: ['N/A'] };
  expect(bills().map(({ groupBy, includes }) => [groupBy, includes.dimensions])).toEqual([
    ['service', [stage]],
    ['region', [stage, { key: 'service', values: ['service one'] }]],
    ['region', [stage, { key: 'service', values: ['service two'] }]],
  ]);
  // The list of dimensions is asked for within the group too, not for the whole bill.
  const dims = requests.find(({ path }) => path.endsWith('/bill/dims'));
  expect(dims?.body).toMatchObject({ includes: { dimensions: [stage] } });
});

test('loaded rows answer for themselves; a tag that they lack comes from the engine, and so does all after it', async () => {
  const { bills, calls } = engine();
  const row = (service: string, region: string, payment: number): BillDetailRow => ({
    ...money(payment),
    dims: [
      { groupBy: 'service', groupKey: { key: service, desc: '' } },
      { groupBy: 'region', groupKey: { key: region, desc: '' } },
    ],
  });
  // Within vm, north is 3 of 4, hence the 75.00% awaited below. Had the choice of vm not narrowed
  // the rows, north would be 3 of 13, about 23%.
  const rows = [row('vm', 'north', 3), row('vm', 'south', 1), row('mail', 'south', 9)];
  render(<Drill rows={rows} abill={{ granularity: 'daily', timestamp: '2024-05-03' }} />);
  await pick('vm');
  await screen.findByText('75.00%');
  expect(bills()).toEqual([]);

  // The second column changes from region to the tag team, which no row carries. Region then
  // follows as the third column and is asked of the engine although the rows have it, since they
  // can't be narrowed by the tag.
  await openMenu('Region');
  fireEvent.click(await screen.findByRole('menuitem', { name: 'team' }));
  await pick('tag::team one');
  await screen.findByText('region two');
  const service = { key: 'service', values: ['vm'] };
  expect(bills().map(({ groupBy, includes }) => [groupBy, includes])).toEqual([
    ['tag::team', { dimensions: [service] }],
    ['region', { dimensions: [service], tag: { key: 'team', values: ['tag::team one'] } }],
  ]);
  // The bill is of a single day, yet the tag keys are asked for by its month, and only once.
  expect(calls().filter(call => call.includes('/tag/keys'))).toEqual([
    'GET /v1/qan/prov/account/a1/bill/tag/keys?startMonth=2024-05&endMonth=2024-05',
  ]);
});

test('a column that failed says why, and asks again only when told to', async () => {
  let busy = true;
  const { bills } = engine(groupBy => busy && groupBy === 'region');
  render(<Drill />);
  await pick('service one');
  await screen.findByText('The engine is busy');
  // Choosing the same value twice more must bring back the stored failure. The two queries counted
  // are the one for service and the one for region; a third would mean that the failed column had
  // asked again by itself.
  await pick('service one');
  await pick('service one');
  await screen.findByText('The engine is busy');
  expect(bills()).toHaveLength(2);

  // The engine reads this variable at every request, so the retry is the first one to succeed.
  busy = false;
  fireEvent.click(screen.getByRole('button', { name: 'Retry' }));
  await screen.findByText('region one');
});

test('the rows behind a column of several months are one for each combination', async () => {
  const row: BillDetailRow = { ...money(3), dims: [{ groupBy: 'region', groupKey: { key: 'north', desc: '' } }] };
  fakeEngine(({ path, body }) => {
    if (path.endsWith('/bill/dims')) return success({ groupDimList: [{ groupBy: 'service' }] });
    const { timePeriod } = body as BillQuery;
    // One bill for each end of the range, both with the same group and row, so that April and May
    // each bring a "vm".
    const months = timePeriod ? [timePeriod.start, timePeriod.end] : [];
    return success({ dataPlane: { bills: months.map(month => abill(month, [{ ...group('vm', 3), rows: [row] }])) } });
  });
  render(<Drill range={{ start: '2024-04-01', end: '2024-05-31' }} />);
  fireEvent.click(await screen.findByRole('button', { name: 'View all (1)' }));
  // The search stays inside the dialog because the column behind it shows "vm" as well. Two
  // matches would mean that the months were listed one by one instead of being added up.
  expect(within(await screen.findByRole('dialog')).getAllByText('vm')).toHaveLength(1);
});

test('a closed panel keeps nothing of what it has read', async () => {
  engine();
  // Strict mode runs effects, their cleanup and the effects again on mounting. A cleanup that
  // empties the cache therefore also runs at the start, and the columns must still load after it.
  const { unmount } = render(<Drill />, { reactStrictMode: true });
  await pick('service one');
  await screen.findByText('region one');
  const kept = () => queryClient.getQueryCache().findAll({ queryKey: ['bills', 'drill'] });
  expect(kept()).toHaveLength(2);
  unmount();
  expect(kept()).toEqual([]);
});

test('a failed read of the dimensions ends the waiting', async () => {
  // Every request fails, the one for the dimensions included, so there is no column that could
  // show the error. The panel itself has to show it in place of the loading state.
  fakeEngine(() => ({ status: 500, data: { code: 1, error: { message: 'The engine is busy' } } }));
  render(<Drill />);
  await screen.findByText('The engine is busy');
});

test('over several accounts a choice sends the later questions to that account', async () => {
  const { bills, calls } = engine();
  const account = (accountId: string, payment: number) => ({
    accountId,
    accountName: `${accountId} name`,
    accountType: 'AWS',
    rows: [],
    payment,
  });
  function Page() {
    // Kept in state so that each render hands over the same array.
    const [accounts] = useState([account('a1', 1), account('a2', 5)]);
    return <Drill accounts={accounts} />;
  }
  render(<Page />);
  await pick('a2 name');
  await screen.findByText('service one');
  // The chosen account decides the address of the query and isn't sent as a filter. With "total"
  // as the base no dimension remains.
  expect(bills()[0]?.includes).toEqual({ dimensions: [] });
  expect(calls()).toContain('POST /v1/qan/prov/account/a2/bills');
  expect(calls()).not.toContain('POST /v1/qan/prov/account/a1/bills');
});

test('another account’s part of a group is taken apart from its beginning', async () => {
  const { bills } = engine();
  const Part = ({ accountId }: { accountId: string }) => (
    <QueryClientProvider client={queryClient}>
      <BillSliceTabs
        accountId={accountId}
        accountType="AWS"
        abill={abill('2024-05', [])}
        currency="USD"
        groupBy="vtag::stage"
        groupKey="live"
        drill={{ rows: [], baseGroupBy: 'vtag::stage', baseGroupKey: 'live', baseLabel: 'live' }}
        filterDimensions={[]}
      />
    </QueryClientProvider>
  );
  const { rerender } = render(<Part accountId="a1" />);
  await pick('service one');
  await screen.findByText('region one');
  // Only the account changes here. The choice of "service one" must not outlive it, so the new
  // account is asked for service alone and never for region.
  rerender(<Part accountId="a2" />);
  await screen.findByText('service one');
  expect(screen.queryByText('region one')).toBeNull();
  expect(bills().map(({ groupBy }) => groupBy)).toEqual(['service', 'region', 'service']);
});
