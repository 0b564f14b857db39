/*
 * Checks that the form shows, and can drop, filter values that the loaded dimensions lack. The
 * fake reply has just EC2 under service, so 'Gone', the region and the tag filter are known from
 * the props alone.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, within } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { BillsFiltersForm } from './BillsFiltersForm.tsx';

test('filters in force can be taken out, though the month has nothing that they choose', async () => {
  await i18n.changeLanguage('en');
  fakeEngine(() => success({ groupDimList: [{ groupBy: 'service', groups: [{ key: 'EC2', desc: '' }] }] }));
  // Nothing is fed back into the props, so each expected call starts from the full filters.
  const onChange = vi.fn();
  const service = { key: 'service', values: ['Gone', 'EC2'] };
  const region = { key: 'region', values: ['eu'] };
  const tags = { key: 'team', values: ['web'] };
  render(
    <QueryClientProvider client={queryClient}>
      <BillsFiltersForm accountId="a1" month="2025-06" dimensions={[service, region]} tags={tags} onChange={onChange} />
    </QueryClientProvider>,
  );
  // Requires the value to be listed as selected, and closes the list again so that the next field
  // finds a single listbox.
  const untick = (field: string, value: string) => {
    fireEvent.click(screen.getByRole('button', { name: field }));
    const list = within(screen.getByRole('listbox'));
    fireEvent.click(list.getByRole('option', { name: value, selected: true }));
    fireEvent.click(screen.getByRole('button', { name: field }));
  };
  await screen.findByText('2 selected');
  untick('Service', 'Gone');
  untick('Region', 'eu');
  untick('Tag values', 'web');
  // An emptied region goes altogether, while an emptied tag filter keeps its key.
  expect(onChange.mock.calls).toEqual([
    [[region, { key: 'service', values: ['EC2'] }], tags],
    [[service], tags],
    [[service, region], { key: 'team', values: [] }],
  ]);
});
