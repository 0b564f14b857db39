/*
 * Checks that edited filters reach the view on Save and are dropped on Cancel, and in what order
 * the saved dimensions come. The component sits in a small view with real state, so its callbacks
 * feed back into its props, while the listing of dimensions is replaced by a fixed reply.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { BillFilters, DimensionFilter } from '#common/billRecords.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { BillGroupSelector } from './BillGroupSelector.tsx';

beforeEach(async () => {
  // The buttons below are looked up by their English names.
  await i18n.changeLanguage('en');
  // The client is shared, so a reply cached earlier could otherwise be used in place of the mock.
  queryClient.clear();
});
afterEach(() => {
  vi.restoreAllMocks();
});

test('filters are edited apart from the view, and the dimension edited last comes last', async () => {
  const groups = (...keys: string[]) => keys.map(key => ({ key, desc: '' }));
  const groupDimList = [
    { groupBy: 'total', groups: groups('total') },
    { groupBy: 'region', groups: groups('Frankfurt', 'London') },
    { groupBy: 'service', groups: groups('Compute') },
  ];
  const listed = vi.spyOn(BillsService, 'listABillDims').mockResolvedValue({ code: 0, data: { groupDimList } });
  let filters: BillFilters | undefined;
  function View() {
    const [filterDimensions, setDimensions] = useState<DimensionFilter[]>([
      { key: 'region', values: ['Frankfurt'] },
      { key: 'service', values: ['Compute'] },
    ]);
    const [filterTags, setTags] = useState<DimensionFilter | undefined>({ key: 'env', values: [] });
    // Copies each render's state out of the component, so that the test can compare it after the
    // clicks.
    filters = { filterDimensions, filterTags };
    return (
      <BillGroupSelector
        part="chips"
        account={{ id: '1' }}
        monthStart="2025-03"
        month="2025-05"
        activeGroup="region"
        onActiveGroupChange={() => undefined}
        {...filters}
        onFilterDimensionsChange={setDimensions}
        onFilterTagsChange={setTags}
      />
    );
  }
  render(
    <QueryClientProvider client={queryClient}>
      <View />
    </QueryClientProvider>,
  );
  const before = filters;
  // Opens the drawer by a chip's text, waits until the dimensions have loaded, then ticks London
  // beside Frankfurt.
  const addLondon = async () => {
    fireEvent.click(screen.getByRole('button', { name: 'Tag env' }));
    fireEvent.click(await screen.findByRole('button', { name: 'Region' }));
    fireEvent.click(screen.getByRole('option', { name: 'London' }));
  };
  await addLondon();
  // A service may have ended before the last month of a range.
  expect(listed.mock.lastCall![1].timePeriod).toEqual({ start: '2025-03', end: '2025-05' });
  // `hidden` finds the button even if the open list of options takes the rest of the page out of
  // the accessibility tree.
  fireEvent.click(screen.getByRole('button', { name: 'Cancel', hidden: true }));
  expect(filters).toEqual(before);

  // Starts from the view's filters again. Had the cancelled draft survived, this click would
  // untick London.
  await addLondon();
  fireEvent.click(screen.getByRole('button', { name: 'Save', hidden: true }));
  // Region was edited, so it moves behind service; the tag filter comes back as it was.
  expect(filters).toEqual({
    filterDimensions: [
      { key: 'service', values: ['Compute'] },
      { key: 'region', values: ['Frankfurt', 'London'] },
    ],
    filterTags: { key: 'env', values: [] },
  });
  expect(screen.getByTitle('Region：Frankfurt、London')).toBeDefined();
});
