/*
 * Tests the tones of job states, the sync button and the schedule form against a fake engine. The
 * components run with the real query client and toasts, and the requests that the fake engine
 * records show what was sent.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { AccountCronSection } from './AccountCronSection.tsx';
import { SyncStatusButton } from './SyncStatusButton.tsx';
import { jobTone } from './syncTone.ts';

beforeEach(async () => {
  // The client is shared by the whole module, so answers cached in one test would otherwise show
  // up in the next.
  queryClient.clear();
  // The tests find buttons by their English names.
  await i18n.changeLanguage('en');
});

const show = (content: React.ReactNode) =>
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>{content}</ToastProvider>
    </QueryClientProvider>,
  );

// States come in several spellings and cases. A cancelled or empty one counts neither as success
// nor as failure.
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
    // From the first POST on, the engine reports a job that waits, so the later reads see
    // 'created'.
    if (method === 'POST') state = 'created';
    return success({ latestBillsJob: { id: 'j', type: 'SyncBills', state } });
  });
  show(<SyncStatusButton account={{ id: 'a1' }} month="2026-12" readOnly={false} />);
  // The trigger opens by keyboard here. Waiting for "Synced" in its name makes sure that the first
  // read is done.
  fireEvent.keyDown(await screen.findByRole('button', { name: 'Sync status · Synced' }), { key: 'Enter' });
  const sync = await screen.findByRole('menuitem', { name: 'Sync' });
  fireEvent.click(sync);
  fireEvent.click(sync);
  // The last request is a GET again once the button reads the state after its POST.
  await waitFor(() => expect(requests.at(-1)?.method).toBe('GET'));
  expect(screen.getByRole('menuitem', { name: 'Sync' }).ariaDisabled).toBe('true');
  const sent = requests.filter(({ method }) => method === 'POST').map(({ body }) => body);
  // One body for two clicks: the second one sent nothing. The month is both start and end of the
  // period.
  expect(sent).toEqual([
    expect.objectContaining({ accountIds: ['a1'], timePeriod: { start: '2026-12', end: '2026-12' } }),
  ]);
});

test('a schedule can be saved only while it differs, and a refused one stays to be tried again', async () => {
  // What the engine holds. The component below gets just the id, so the time in the sent schedule
  // can only come from the read made while saving.
  const account = { id: 'a1', cronSpec: { enabled: false, spec: '30 2 * * *' } };
  const { requests } = fakeEngine(({ method }) =>
    method === 'GET' ? success({ account }) : { status: 500, data: { error: { message: 'No disk' } } },
  );
  show(<AccountCronSection account={{ id: 'a1' }} />);
  const toggle = screen.getByRole('switch', { name: 'Enable auto sync' });
  // On and off again equals the stored state, so there is nothing to save.
  fireEvent.click(toggle);
  fireEvent.click(toggle);
  expect(screen.queryByRole('button', { name: 'Save' })).toBeNull();

  fireEvent.click(toggle);
  fireEvent.click(screen.getByRole('button', { name: 'Save' }));
  await screen.findByText('No disk');
  // The time is what a colleague has set meanwhile.
  expect(requests.at(-1)?.body).toEqual({ cronSpec: { enabled: true, spec: '30 2 * * *', scheduled: false } });
  // After the refusal the switch keeps the user's choice and the Save button comes back.
  expect(toggle.ariaChecked).toBe('true');
  await screen.findByRole('button', { name: 'Save' });
});
