import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen, waitFor } from '@testing-library/react';
import { beforeAll, expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { createNewPanel } from '../DashboardPanel.ts';
import { source } from '../panelFixtures.ts';
import { PanelGrid } from './PanelGrid.tsx';

beforeAll(() => i18n.changeLanguage('en'));

const target = { accountId: 'a1', accountName: 'Shop', accountType: 'AWS' };
const attributes = { dimensions: [{ key: 'service', values: ['EC2'] }] };

/** Panels of the shared account, one by each of the grants. */
function show(sharedAccounts: object[], grants: string[]) {
  queryClient.clear();
  const { requests } = fakeEngine(({ path }) =>
    success(path.endsWith('/shared/targets') ? { userTargets: { sharedAccounts } } : {}),
  );
  const panels = grants.map((rbacAccessId, place) => ({
    ...createNewPanel(place + 1, []),
    title: `Shop · Total cost (${rbacAccessId})`,
    titleAuto: false,
    dataSource: source({ accountId: 'a1', rbacAccessId }),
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

test('a panel of an account that is shared in part names that part', async () => {
  show(
    [
      { ...target, rbacAccessId: 'whole' },
      { ...target, rbacAccessId: 'part', attributes },
    ],
    ['whole', 'part'],
  );
  const part = await screen.findByTitle('Service: EC2');
  expect(part.closest('section')?.getAttribute('aria-label')).toBe('Shop · Total cost (part)');
});

test('a panel of an account that was shared anew reads it by the new grant, and names what that covers', async () => {
  const requests = show([{ ...target, rbacAccessId: 'new', attributes }], ['withdrawn']);
  await screen.findByTitle('Service: EC2');
  await waitFor(() => {
    const asked = requests.filter(({ path }) => path.includes('/account/a1/'));
    expect(asked.at(-1)?.headers).toMatchObject({ 'X-Rbac-Access-ID': 'new' });
  });
});
