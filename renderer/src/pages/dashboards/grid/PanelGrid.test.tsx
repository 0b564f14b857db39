/*
 * Renders a PanelGrid with panels on shared accounts and organisations, and checks which part,
 * grant or name each panel goes by. show() fakes the engine's answers and returns the requests
 * made, so a test can look both at the titles on the screen and at the grant sent in the
 * X-Rbac-Access-ID header. Panels are told apart by their numbered titles, "Total cost 1" and on.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen, waitFor } from '@testing-library/react';
import { beforeAll, expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { createNewPanel } from '../DashboardPanel.ts';
import type { PanelDataSource } from '../panelDataSource.ts';
import { source } from '../panelFixtures.ts';
import { PanelGrid } from './PanelGrid.tsx';

beforeAll(() => i18n.changeLanguage('en'));

const target = { accountId: 'a1', accountName: 'Shop', accountType: 'AWS' };
const attributes = { dimensions: [{ key: 'service', values: ['EC2'] }] };

function show(sources: Partial<PanelDataSource>[], targets: { sharedAccounts?: object[]; sharedUnits?: object[] }) {
  // The client is shared by all tests, so answers cached by one would otherwise serve the next.
  queryClient.clear();
  // Only the shared targets and the list of domains have content; other paths get an empty
  // success.
  const { requests } = fakeEngine(({ path }) => {
    if (path.endsWith('/shared/targets')) return success({ userTargets: targets });
    return success(path.endsWith('/domain') ? { domainList: [{ id: 'd1', name: 'Retail' }] } : {});
  });
  // Ids and titles count from 1 in the order of the sources, so the second source is "Total cost
  // 2".
  const panels = sources.map((fields, place) => ({
    ...createNewPanel(place + 1, []),
    title: `Total cost ${place + 1}`,
    titleAuto: false,
    dataSource: source(fields),
  }));
  const nothing = () => undefined;
  const range = { granularity: 'daily', from: '2026-03-01', to: '2026-03-02', toCurrency: '' } as const;
  const heard = { onLayoutChange: nothing, onSettle: nothing, onEditPanel: nothing, onRemovePanel: nothing };
  render(
    <QueryClientProvider client={queryClient}>
      <PanelGrid panels={panels} {...range} {...heard} />
    </QueryClientProvider>,
  );
  return requests;
}

/**
 * PanelCard labels its section with the panel's title, so the nearest section around a note tells
 * whose note it is.
 */
const panelOf = (note: HTMLElement) => note.closest('section')?.getAttribute('aria-label');

test('a panel of an account that is shared in part names that part', async () => {
  // Both grants are for account a1. Only the second has attributes, so the note must be found on
  // the second panel.
  const sharedAccounts = [
    { ...target, rbacAccessId: 'whole' },
    { ...target, rbacAccessId: 'part', attributes },
  ];
  const sources = ['whole', 'part'].map(rbacAccessId => ({ accountId: 'a1', rbacAccessId }));
  show(sources, { sharedAccounts });
  expect(panelOf(await screen.findByTitle('Service: EC2'))).toBe('Total cost 2');
});

test('a panel of an account that was shared anew reads it by the new grant, and names what that covers', async () => {
  const sharedAccounts = [{ ...target, rbacAccessId: 'new', attributes }];
  // The panel still names a grant that is not among the shared accounts; only the account id
  // matches.
  const requests = show([{ accountId: 'a1', rbacAccessId: 'withdrawn' }], { sharedAccounts });
  await screen.findByTitle('Service: EC2');
  await waitFor(() => {
    const asked = requests.filter(({ path }) => path.includes('/account/a1/'));
    // Looks at the latest request for the account, and tries again until that one carries the new
    // grant. Earlier requests aren't judged.
    expect(asked.at(-1)?.headers).toMatchObject({ 'X-Rbac-Access-ID': 'new' });
  });
});

test('a panel of one part of an account follows that part alone when its share ends', async () => {
  const partOf = (value: string) => ({ dimensions: [], tag: { key: 'hotel', values: [value] } });
  const sharedAccounts = ['Harbour', 'Park'].map(hotel => ({
    ...target,
    rbacAccessId: hotel,
    attributes: partOf(hotel),
  }));
  // The old grant is gone, but the panel remembers which part it covered. Park is still shared
  // under another grant; Lake is not shared at all, and must not fall back to Harbour or Park.
  const panelOfPart = (hotel: string) => ({
    accountId: 'a1',
    rbacAccessId: 'withdrawn',
    grantedPart: { filterDimensions: [], filterTags: { key: 'hotel', values: [hotel] } },
  });
  const requests = show([panelOfPart('Lake'), panelOfPart('Park')], { sharedAccounts });
  expect(panelOf(await screen.findByTitle('Tag hotel: Park'))).toBe('Total cost 2');
  expect(screen.queryByTitle('Tag hotel: Harbour')).toBeNull();
  const grants = () => requests.map(({ headers }) => headers?.['X-Rbac-Access-ID']);
  // Waits for Park's request first: checked at once, the absence of Harbour would prove nothing,
  // as no request might have been made yet.
  await waitFor(() => expect(grants()).toContain('Park'));
  expect(grants()).not.toContain('Harbour');
});

test('panels of several organisations name theirs', async () => {
  // The name of d2 comes from this shared unit, that of d1 from the faked list of domains.
  const sharedUnits = [{ rbacAccessId: 'r1', id: '', domainId: 'd2', domainName: 'Logistics' }];
  const sources = [{ domainId: 'd1' }, { domainId: 'd2', rbacAccessId: 'r1' }];
  show(
    sources.map(fields => ({ type: 'dBills', rulesetId: 'r', ...fields })),
    { sharedUnits },
  );
  expect(panelOf(await screen.findByTitle('Retail'))).toBe('Total cost 1');
  expect(panelOf(await screen.findByTitle('Logistics'))).toBe('Total cost 2');
});

test('panels of two accounts of one name tell them apart', async () => {
  const sources = ['a1', 'a2'].map(accountId => ({ accountId, rbacAccessId: `of ${accountId}` }));
  // The fields are spread last, so the second share becomes account a2 but keeps the name Shop.
  // With equal names, the expected titles add the account id.
  show(sources, { sharedAccounts: sources.map(fields => ({ ...target, ...fields })) });
  expect(panelOf(await screen.findByTitle('Shop · a1'))).toBe('Total cost 1');
  expect(panelOf(await screen.findByTitle('Shop · a2'))).toBe('Total cost 2');
});
