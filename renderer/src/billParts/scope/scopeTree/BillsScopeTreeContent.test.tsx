/*
 * Renders the whole scope tree against a stubbed service layer, in a memory router whose address
 * decides which scope is open. The first test follows a failed read through its message and its
 * retry, with an account that is both owned and shared. The second holds one answer back to see
 * what shows in the meantime.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AccountService } from '#page/api/AccountService.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { SharingService } from '#page/api/SharingService.ts';
import { i18n } from '#page/config/i18n.ts';
import { BillsScopeTreeContent } from './BillsScopeTreeContent.tsx';

beforeEach(async () => {
  cleanup();
  await i18n.changeLanguage('en');
  // The client is one object for all tests, so an answer cached by one would otherwise be served
  // to the next.
  queryClient.clear();
});
afterEach(() => {
  vi.restoreAllMocks();
});

/**
 * Wraps data as the services answer it; `never` lets the partial data pass as any answer type.
 */
const answer = <Data,>(data: Data) => ({ code: 0, data }) as never;

test('an account that is owned and shared is two scopes, and scopes that cannot be read are not "none"', async () => {
  const shared = { accountId: '1', accountName: 'Shop', accountType: 'AWS', rbacAccessId: 'g' };
  const accountList = [{ id: '1', name: 'Shop', type: 'AWS' }];
  vi.spyOn(AccountService, 'listProvAccounts').mockResolvedValue(answer({ accountList }));
  vi.spyOn(SharingService, 'listSharedTargets').mockResolvedValue(
    answer({ userTargets: { sharedAccounts: [shared] } }),
  );
  // Fails just once: the answer set further down is what the retry gets.
  const domains = vi.spyOn(BillsService, 'listDomains').mockRejectedValueOnce(new Error('The engine is busy'));
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={['/bills/account/1?grant=g&tab=anomaly']}>
        <BillsScopeTreeContent />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  // A function, because `waitFor` has to read the rows afresh on each attempt.
  const rows = () =>
    screen
      .queryAllByRole('link', { name: /Shop/ })
      .map(row => [row.getAttribute('href'), row.getAttribute('aria-current')]);
  // Both rows keep the `tab` of the address. Only the one whose grant is `g` is current; the own
  // account has no grant, so it is a different scope although its path is the same.
  await waitFor(() =>
    expect(rows()).toEqual([
      ['/bills/account/1?tab=anomaly', null],
      ['/bills/account/1?grant=g&tab=anomaly', 'page'],
    ]),
  );

  expect(screen.getAllByText('The engine is busy')).not.toHaveLength(0);
  expect(screen.queryByText('No organizations yet')).toBeNull();
  domains.mockResolvedValue([{ id: '3', name: 'Fernhill' }]);
  vi.spyOn(BillsService, 'listUnits').mockResolvedValue(answer({ tree: null }));
  fireEvent.click(screen.getByRole('button', { name: 'Retry' }));
  expect(await screen.findByRole('link', { name: /Fernhill/ })).toBeDefined();
});

test('accounts come with the cost centres above them, not before', async () => {
  vi.spyOn(AccountService, 'listProvAccounts').mockResolvedValue(
    answer({ accountList: [{ id: '1', name: 'Shop', type: 'AWS' }] }),
  );
  vi.spyOn(SharingService, 'listSharedTargets').mockResolvedValue(answer({}));
  vi.spyOn(BillsService, 'listDomains').mockResolvedValue([
    { id: '3', name: 'Fernhill' },
    { id: '4', name: 'Oakdale' },
  ]);
  // Settled by the test itself, so that it can look at the page while the cost centres are still
  // being read.
  const units = Promise.withResolvers<never>();
  const listUnits = vi.spyOn(BillsService, 'listUnits').mockReturnValue(units.promise);
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={['/bills/domain/4']}>
        <BillsScopeTreeContent />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  // Of the two organisations, the one in the address is read from the start.
  await waitFor(() => expect(listUnits).toHaveBeenCalledWith('4'));
  expect(screen.queryAllByRole('link')).toEqual([]);
  units.resolve(answer({ tree: { id: 'u', children: [{ id: 'u1', shortName: 'Web shop' }] } }));
  await screen.findByRole('link', { name: /Web shop/ });
  // The logo may put the provider's name before the account's. `Web shop` doesn't match: it
  // neither begins with `Shop` nor has a capital S.
  expect(screen.getByRole('link', { name: /^Shop|AWS.*Shop/ })).toBeDefined();
});
