/*
 * Renders a single PanelCard per case and compares the heading and the element right after it with
 * the expected texts. The filters and the tag are the same in all cases; only the type and the
 * props given by the case differ.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { createNewPanel } from '../DashboardPanel.ts';
import { source } from '../panelFixtures.ts';
import { PanelCard } from './PanelCard.tsx';

test.each([
  { type: 'vIzoze', notes: 'Invoice (billed) · Service: CDN · Region: eu · Tag team: web' },
  { type: 'chargeItemUsage', notes: 'Region: eu · Tag team: web' },
  { type: 'pBills', notes: 'Invoice (billed)' },
  // The end of a long title isn't seen.
  { type: 'pBills', title: 'Shop · Invoice (billed)', notes: 'Invoice (billed)' },
  { type: 'pBills', subject: 'Sho', notes: 'Sho · Invoice (billed)' },
] as const)('a panel of $type names what its figures go by beside its title', async ({ type, notes, ...given }) => {
  // The expected notes are English, so the language is set before rendering.
  await i18n.changeLanguage('en');
  // Every request gets an empty success: the cases are about the header, not the figures.
  fakeEngine(() => success({}));
  const filterDimensions = [
    { key: 'service', values: ['CDN'] },
    { key: 'region', values: ['eu'] },
  ];
  const dataSource = source({
    type,
    metric: 'invoice',
    filterDimensions,
    filterTags: { key: 'team', values: ['web'] },
  });
  // The data source replaces the one that a new panel comes with, so the case decides the type.
  const panel = { ...createNewPanel(1, []), dataSource };
  const range = { granularity: 'daily', from: '2026-12-01', to: '2026-12-03', toCurrency: '' } as const;
  // The props of the case are spread after title, so a title of its own wins over "Shop".
  render(
    <QueryClientProvider client={queryClient}>
      <PanelCard panel={panel} title="Shop" {...given} onEdit={() => {}} onRemove={() => {}} {...range} />
    </QueryClientProvider>,
  );
  const heading = screen.getByRole('heading');
  expect([heading.textContent, heading.nextElementSibling!.textContent]).toEqual(['Shop', notes]);
});
