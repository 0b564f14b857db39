import { QueryClientProvider, QueryObserver } from '@tanstack/react-query';
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { AccountCronSection } from './AccountCronSection.tsx';
import { PBillSyncButton } from './PBillSyncButton.tsx';
import { SyncStatusButton } from './SyncStatusButton.tsx';
import { jobTone } from './syncTone.ts';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

const show = (content: React.ReactNode) =>
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>{content}</ToastProvider>
    </QueryClientProvider>,
  );

test.each([
  ['Succeeded', 'ok'],
  ['sync_error', 'fail'],
  ['PENDING', 'run'],
  ['created', 'run'],
  ['canceled', 'none'],
  ['', 'none'],
])('a job that is "%s" has the tone %s', (state, tone) => {
  expect(jobTone({ id: 'j', type: 'SyncBills', state })).toBe(tone);
});

test('two quick clicks start one sync, which shows as running while it waits', async () => {
  let state = 'success';
  const { requests } = fakeEngine(({ method }) => {
    if (method === 'POST') state = 'created';
    return success({ latestBillsJob: { id: 'j', type: 'SyncBills', state } });
  });
  show(<SyncStatusButton account={{ id: 'a1' }} months={{ start: '2026-10', end: '2026-12' }} readOnly={false} />);
  fireEvent.keyDown(await screen.findByRole('button', { name: 'Sync status · Synced' }), { key: 'Enter' });
  const sync = await screen.findByRole('menuitem', { name: 'Sync' });
  fireEvent.click(sync);
  fireEvent.click(sync);
  await waitFor(() => expect(requests.at(-1)?.method).toBe('GET'));
  expect(screen.getByRole('menuitem', { name: 'Sync' }).ariaDisabled).toBe('true');
  const sent = requests.filter(({ method }) => method === 'POST').map(({ body }) => body);
  expect(sent).toEqual([
    expect.objectContaining({ accountIds: ['a1'], timePeriod: { start: '2026-10', end: '2026-12' } }),
  ]);
});

test('who sees an account through a share can neither sync it nor change its schedule', async () => {
  fakeEngine(() => success({ latestBillsJob: { id: 'j', type: 'SyncBills', state: 'success' } }));
  show(<SyncStatusButton account={{ id: 'a1' }} months={{ start: '2026-12', end: '2026-12' }} readOnly />);
  fireEvent.keyDown(await screen.findByRole('button', { name: 'Sync status · Synced' }), { key: 'Enter' });
  const offered = (await screen.findAllByRole('menuitem')).filter(({ ariaDisabled }) => ariaDisabled !== 'true');
  expect(offered.map(({ ariaLabel, title, textContent }) => ariaLabel || title || textContent)).toEqual(['Refresh']);
});

test('a shared account’s bill is read anew when its owner’s sync ends, which no task tells', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  let state = 'running';
  fakeEngine(() => success({ latestBillsJob: { id: 'j', type: 'SyncBills', state } }));
  const readBill = vi.fn(async () => 'bill');
  const stop = new QueryObserver(queryClient, { queryKey: ['bill'], queryFn: readBill }).subscribe(() => {});
  show(<SyncStatusButton account={{ id: 'a1' }} months={{ start: '2026-12', end: '2026-12' }} readOnly />);
  await screen.findByRole('button', { name: 'Sync status · Syncing' });
  state = 'success';
  await act(() => vi.advanceTimersByTimeAsync(4100));
  await screen.findByRole('button', { name: 'Sync status · Synced' });
  expect(readBill).toHaveBeenCalledTimes(2);
  stop();
  vi.useRealTimers();
});

test('after a cancelled job the sync before it tells how fresh the bills are', async () => {
  const job = (type: string, state: string) => ({ id: type + state, type, state });
  const canceled = job('SyncBills', 'canceled');
  fakeEngine(({ method }) =>
    method === 'GET'
      ? success({ latestBillsJob: canceled })
      : success({ jobList: [canceled, job('ExportBills', 'failed'), job('SyncAll', 'success')] }),
  );
  show(<SyncStatusButton account={{ id: 'a1' }} months={{ start: '2026-12', end: '2026-12' }} readOnly={false} />);
  await screen.findByRole('button', { name: 'Sync status · Synced' });
});

test('the same holds for all accounts together', async () => {
  const canceled = {
    id: 'j',
    type: 'SyncBills',
    state: 'canceled',
    accountId: 'a1',
    updatedAt: '2026-02-20T12:00:00',
  };
  const before = { id: 'b', type: 'SyncAll', state: 'success', updatedAt: '2026-01-10T12:00:00' };
  const answers: Record<string, object> = {
    '/v1/qan/job/latest-sync': { jobList: [canceled] },
    '/v1/qan/job': { jobList: [canceled, { ...before, accountList: [{ id: 'a1', name: 'One' }] }] },
    '/v1/qan/prov/account': { accountList: [{ id: 'a1', name: 'One', type: 'AWS' }] },
  };
  fakeEngine(({ path }) => success(answers[path]));
  show(<PBillSyncButton months={{ start: '2026-12', end: '2026-12' }} />);
  fireEvent.keyDown(await screen.findByRole('button', { name: /All accounts synced/ }), { key: 'Enter' });
  expect(await screen.findByTitle(/^2026.01.10/)).toBeTruthy();
});

test('a schedule can be saved only while it differs, and a refused one stays to be tried again', async () => {
  const account = { id: 'a1', cronSpec: { enabled: false, spec: '30 2 * * *' } };
  const { requests } = fakeEngine(({ method }) =>
    method === 'GET' ? success({ account }) : { status: 500, data: { error: { message: 'No disk' } } },
  );
  show(<AccountCronSection account={{ id: 'a1' }} />);
  const toggle = screen.getByRole('switch', { name: 'Enable auto sync' });
  fireEvent.click(toggle);
  fireEvent.click(toggle);
  expect(screen.queryByRole('button', { name: 'Save' })).toBeNull();

  fireEvent.click(toggle);
  fireEvent.click(screen.getByRole('button', { name: 'Save' }));
  await screen.findByText('No disk');
  // The time is what a colleague has set meanwhile.
  expect(requests.at(-1)?.body).toEqual({ cronSpec: { enabled: true, spec: '30 2 * * *', scheduled: false } });
  expect(toggle.ariaChecked).toBe('true');
  await screen.findByRole('button', { name: 'Save' });
});
