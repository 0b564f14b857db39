import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import { beforeAll, expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { createNewPanel } from '../DashboardPanel.ts';
import { source } from '../panelFixtures.ts';
import { PanelGrid } from './PanelGrid.tsx';

beforeAll(() => i18n.changeLanguage('en'));

test('a panel of an account that is shared in part names that part', async () => {
  const target = { accountId: 'a1', accountName: 'Shop', accountType: 'AWS' };
  const attributes = { dimensions: [{ key: 'service', values: ['EC2'] }] };
  const sharedAccounts = [
    { ...target, rbacAccessId: 'whole' },
    { ...target, rbacAccessId: 'part', attributes },
  ];
  fakeEngine(({ path }) => success(path.endsWith('/shared/targets') ? { userTargets: { sharedAccounts } } : {}));
  const panels = ['whole', 'part'].map((rbacAccessId, place) => ({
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
  const part = await screen.findByTitle('Service: EC2');
  expect(part.closest('section')?.getAttribute('aria-label')).toBe('Shop · Total cost (part)');
});
