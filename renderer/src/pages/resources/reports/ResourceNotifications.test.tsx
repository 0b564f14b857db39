/*
 * Runs the whole page section against a fake engine and checks both what is on screen and what is
 * sent. `openReports` answers reads by path and keeps the requests, and `writes` picks out those
 * that aren't reads, in the order they were sent. The fake doesn't carry out writes: its lists
 * stay as they were given, so the tests judge a change by its request and not by the list
 * afterwards. The query client is shared by all tests and has to be emptied between them.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { cleanup, render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import type { ApiRequest } from '#bridge/api.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { ResourceNotifications } from './ResourceNotifications.tsx';

// The tests find controls by their English names, so the language must be set before the first
// render.
beforeAll(async () => {
  await i18n.changeLanguage('en');
});
// The old page is unmounted before the cache is emptied, so that nothing still on screen reads
// from it. Without the clearing, a test could be shown the lists of the one before.
beforeEach(() => {
  cleanup();
  queryClient.clear();
});

const webhooks = '/v1/qan/notification/webhook';
const channel = { id: 'c', name: 'Ops', type: 'slack', enabled: false };
/**
 * Accounts default to null, as for a report that names none. The default schedule is 06:30 each
 * day.
 */
const report = (
  id: string,
  name: string,
  type = 'resource',
  accounts: object[] | null = null,
  spec = '30 6 * * *',
) => ({
  id,
  name,
  type,
  spec,
  enabled: true,
  payload: { accounts },
});

/**
 * The order of the checks matters: the list of channels is matched exactly and the two failing
 * channels by their full path, before the prefix check that would take them all. Any other channel
 * gets the same `notificationList`, and a path outside the webhooks gets the accounts.
 */
function openReports(webhookList: object[], notificationList: object[] = []) {
  const engine = fakeEngine(({ method, path }: ApiRequest) => {
    if (method !== 'GET') return {};
    if (path === webhooks) return success({ webhookList });
    if (path === `${webhooks}/broken/nf`) return { status: 500, data: { error: { message: 'disk full' } } };
    if (path === `${webhooks}/gone/nf`) return { status: 404, data: { error: { message: 'No such channel' } } };
    if (path.startsWith(webhooks)) return success({ notificationList });
    return success({ accountList: [{ id: 'a', name: 'Shop', type: 'AWS' }] });
  });
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <ResourceNotifications />
      </ToastProvider>
    </QueryClientProvider>,
  );
  // Filters anew at each call, so that `waitFor` sees requests sent after the page was opened.
  const writes = () => engine.requests.filter(({ method }) => method !== 'GET');
  return { writes };
}
const newReport = () => screen.getByRole<HTMLButtonElement>('button', { name: 'New' });

test('a new report goes to any channel and covers all accounts unless some are chosen', async () => {
  const user = userEvent.setup();
  const { writes } = openReports([channel]);
  await screen.findByText(/No scheduled report yet/);
  await user.click(newReport());
  const dialog = within(screen.getByRole('dialog', { name: 'New scheduled report' }));
  const save = dialog.getByRole<HTMLButtonElement>('button', { name: 'Save' });
  // No channel has been chosen yet.
  expect(save.disabled).toBe(true);
  await user.click(dialog.getByRole('combobox', { name: /Channel/ }));
  await user.click(await screen.findByRole('option', { name: /Ops/ }));
  const name = dialog.getByRole('textbox', { name: /Name/ });
  // With the channel chosen, an emptied name is enough by itself to keep Save disabled.
  await user.clear(name);
  expect(save.disabled).toBe(true);
  // The spaces are there to be trimmed: `draftFields` turns this into "Servers".
  await user.type(name, ' Servers ');
  await user.click(save);
  await waitFor(() => expect(writes()).toHaveLength(1));
  // An empty `accounts` stands for all of them, and the schedule is the default one since nobody
  // touched it. PUT without a report id in the path creates.
  expect(writes()[0]).toMatchObject({
    method: 'PUT',
    path: `${webhooks}/c/nf`,
    body: { name: 'Servers', type: 'resource', spec: '0 0 * * *', language: '', payload: { accounts: [] } },
  });
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
});

test('reports on bills stay out, an edited one keeps its channel and schedule, a deleted one goes at once', async () => {
  const user = userEvent.setup();
  // The name and grouping are filled in to show that they don't survive an edit: the draft keeps
  // just the account id, and the payload is built from empty accounts again.
  const named = [{ accountId: 'a', accountName: 'Old name', groupBy: 'service' }];
  const { writes } = openReports(
    [channel],
    [report('1', 'Weekly', 'resource', named, '0 9 * * 1'), report('2', 'Bill', 'aBill'), report('3', 'Daily')],
  );
  // Three reports come back but two items are found, as "Bill" has another type.
  const [weekly, daily] = await screen.findAllByRole('listitem');
  expect(screen.queryByText('Bill')).toBeNull();
  expect(weekly!.textContent).toContain('Daily at 09:00Accounts: 1');
  expect(daily!.textContent).toContain('Daily at 06:30Accounts: All');

  await user.click(within(weekly!).getByRole('button', { name: 'More actions' }));
  await user.click(await screen.findByRole('menuitem', { name: 'Edit' }));
  const dialog = within(screen.getByRole('dialog', { name: 'Edit scheduled report' }));
  // A report is saved under the path of its channel, so an edit can't move it to another.
  expect(dialog.getByRole<HTMLButtonElement>('combobox', { name: /Channel/ }).disabled).toBe(true);
  await user.click(dialog.getByRole('button', { name: 'Save' }));
  await waitFor(() => expect(writes()).toHaveLength(1));
  expect(writes()[0]).toMatchObject({
    path: `${webhooks}/c/nf/1`,
    body: { spec: '0 9 * * 1', payload: { accounts: [{ accountId: 'a', accountName: '', groupBy: '' }] } },
  });

  // The menu item sends the request with no question in between. It is the second write, after the
  // edit above; until it is there, `writes()[1]` is undefined and `waitFor` tries again.
  await user.click(within(daily!).getByRole('button', { name: 'More actions' }));
  await user.click(await screen.findByRole('menuitem', { name: 'Delete' }));
  await waitFor(() => expect(writes()[1]).toMatchObject({ method: 'DELETE', path: `${webhooks}/c/nf/3` }));
});

// The first two cases end in a message, the third in a list: one channel answers 404, yet the
// report of the other is still shown. A new report can be made whenever there is a channel, even
// if its reports can't be read.
test.each([
  { case: 'no channel', channels: [], shows: /No notification channel yet/, canCreate: false },
  {
    case: 'a channel that can’t be read',
    channels: [{ ...channel, id: 'broken' }],
    shows: 'disk full',
    canCreate: true,
  },
  {
    case: 'what is left when a colleague deletes a channel',
    channels: [{ ...channel, id: 'gone' }, channel],
    shows: 'Stock',
    canCreate: true,
  },
])('$case is told', async ({ channels, shows, canCreate }) => {
  openReports(channels, [report('1', 'Stock')]);
  await screen.findByText(shows);
  expect(newReport().disabled).toBe(!canCreate);
});
