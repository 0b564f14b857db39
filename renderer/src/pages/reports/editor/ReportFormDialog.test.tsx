/*
 * Drives the report dialog as a user would, against a fake engine that keeps its state in the
 * variables of this module. `reports` holds what is stored per channel, while `refused` and `lost`
 * choose which requests fail. `beforeEach` sets all of it back, `open` renders the dialog and
 * waits for its form, and the tests then look at what the engine stores or at the requests it got.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import {
  emptyNfAccount,
  type NotificationChannel,
  type ReportFields,
  type ReportSubscription,
} from '#page/api/notificationRecords.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { unstored } from '#page/api/unstored.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import type { ReportFixedScope } from './ReportFixedScope.ts';
import { ReportFormDialog } from './ReportFormDialog.tsx';

const W = '/v1/qan/notification/webhook';
const channels: NotificationChannel[] = [
  { id: 'w1', type: 'Slack', name: 'Costs', enabled: true },
  { id: 'w2', type: 'Email', name: 'Finance', enabled: true },
];
const accounts = [
  { id: 'a1', name: 'Shop', type: 'AWS', defaultGroupBy: 'service' },
  { id: 'a2', name: 'Office', type: 'Azure', defaultGroupBy: 'region' },
  { id: 'a3', name: 'Data', type: 'GCP' },
];
/**
 * Switched off, and with a schedule of six fields that starts with the seconds. The tests on
 * moving and on schedule texts lean on these two.
 */
const stored: ReportSubscription = {
  id: 'r1',
  type: 'aBill',
  name: 'Weekly',
  spec: '0 30 9 * * 1',
  enabled: false,
  payload: {
    account: { ...emptyNfAccount(), accountId: 'a1', groupBy: 'tag::team', enabled: true },
    toCurrency: 'USD',
  },
};

/** What each channel gets. */
let reports: Record<string, ReportSubscription[]>;
/**
 * Requests, written as "METHOD path", that fail before they change anything.
 */
let refused: string[];
/** Done, but not answered. */
let lost: string;
let domains: { id: string; name: string }[];

function engine() {
  return fakeEngine(({ method, path, body }) => {
    if (refused.includes(`${method} ${path}`)) return { status: 500, data: { error: { message: 'No disk' } } };
    // "/webhook/w1/nf/r1/disable" gives channel w1, report r1 and action "disable". A path without
    // "nf" gives an empty channel, which has no list, so the steps that need one are passed over.
    const [, channelId = '', id, action] = /webhook\/(\w+)\/nf(?:\/(\w+))?(?:\/(\w+))?$/.exec(path) ?? [];
    const list = reports[channelId];
    // A new report starts enabled whatever the body says, so one that was off needs a further
    // request to be off again. Its id comes from the length of the list: "new0" in an empty one.
    if (list && method === 'PUT') list.push({ ...(body as ReportFields), id: `new${list.length}`, enabled: true });
    // Stands after the PUT, so that the report is already stored when the answer is an error. The
    // other writes come later and would not happen at all if they were named in `lost`.
    if (lost === `${method} ${path}`) return { status: 504, data: { error: { message: 'No answer' } } };
    if (list && method === 'POST' && !action) Object.assign(list.find(report => report.id === id) ?? {}, body);
    if (list && method === 'DELETE') reports[channelId] = list.filter(report => report.id !== id);
    if (list && action === 'disable') list.find(report => report.id === id)!.enabled = false;
    if (list && method === 'GET') return success({ notificationList: list });
    if (path === W) return success({ webhookList: channels });
    if (path.endsWith('/prov/account')) return success({ accountList: accounts });
    if (path.endsWith('/domain')) return success({ domainList: domains });
    // Two rulesets in this order, so that a test can tell the first one from the one that a view
    // shows.
    if (path.endsWith('/d1/ruleset')) return success({ list: [{ id: 'first' }, { id: 'shown' }] });
    if (path.endsWith('/bill/dims')) {
      // Only the account a1 has a tag to group by.
      const tags = path.includes('/a1/') ? [{ groupBy: 'tag', tags: [{ key: 'team', values: [] }] }] : [];
      return success({ groupDimList: [{ groupBy: 'service' }, { groupBy: 'region' }, ...tags] });
    }
    return success({});
  });
}

beforeEach(async () => {
  // The query client outlives a test, so lists read by one test would otherwise be served to the
  // next.
  queryClient.clear();
  unstored.clear();
  // A copy, because the engine changes stored reports in place and `stored` is used by several
  // tests.
  reports = { w1: [structuredClone(stored)], w2: [] };
  refused = [];
  lost = '';
  domains = [{ id: 'd1', name: 'Works' }];
  await i18n.changeLanguage('en');
});

async function open({ fixed, nf, scope }: { fixed?: ReportFixedScope; nf?: ReportSubscription; scope?: string }) {
  const fake = engine();
  const onClose = vi.fn();
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <ReportFormDialog
          open
          fixed={fixed}
          initialScope={scope}
          editing={nf && { nf, channel: channels[0]! }}
          onClose={onClose}
          onSaved={() => {}}
        />
      </ToastProvider>
    </QueryClientProvider>,
  );
  // The name field is there only after the channels and accounts are loaded, so waiting for it
  // means that the form can be used.
  await screen.findByLabelText(/^Name/);
  // Leaves out reads and requests outside of the channels, and keeps the order in which the writes
  // were sent.
  const writes = () =>
    fake.requests
      .filter(({ method, path }) => method !== 'GET' && path.startsWith(W))
      .map(({ method, path }) => `${method} ${path}`);
  return { ...fake, onClose, writes };
}

const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }));
const pressed = (name: string) => screen.getByRole('button', { name }).getAttribute('aria-pressed');
const name = (value: string) => fireEvent.change(screen.getByLabelText(/^Name/), { target: { value } });
/** Chooses in a closed list. */
async function choose(label: RegExp, option: RegExp) {
  fireEvent.keyDown(screen.getByRole('combobox', { name: label }), { key: 'Enter' });
  fireEvent.keyDown(await screen.findByRole('option', { name: option }), { key: 'Enter' });
}
/**
 * A created report is added at the end, so this is the newest one of the first channel.
 */
const payload = () => reports['w1']!.at(-1)!.payload;

test("a cost centre's report is made under its organisation's first ruleset", async () => {
  const fixed = { scope: 'uBill', label: 'Robotics', domainId: 'd1', rulesetId: 'shown', unitId: 'u1' } as const;
  const { onClose } = await open({ fixed });
  expect(screen.getByText('Collection · Robotics')).toBeTruthy();
  press('Save');
  expect(screen.getByRole('alert').textContent).toBe('Please choose a channel');
  name(' Monthly ');
  await choose(/^Channel/, /Costs/);
  press('Save');
  await waitFor(() => expect(onClose).toHaveBeenCalled());
  // The view was open under the ruleset "shown", but the report takes "first", which leads the
  // engine's list.
  expect(payload()).toMatchObject({ domain: { domainId: 'd1', ruleset: 'first', unitId: 'u1' }, rbacAccessId: '' });
  expect(reports['w1']!.at(-1)).toMatchObject({ name: 'Monthly', spec: '0 9 * * *', language: '' });
});

test('a batch keeps the grouping of an account that is unticked and ticked again', async () => {
  const { onClose } = await open({ scope: 'pBill' });
  // The search leaves only Shop in sight, yet "Select all" then ticks all three accounts. It also
  // leaves a single "Dimension" button, so the tag goes to a1.
  fireEvent.change(screen.getByPlaceholderText('Search name / channel / ID'), { target: { value: 'shop' } });
  expect(screen.queryByText('Office')).toBeNull();
  press('Select all');
  expect(screen.getByText('3 / 3 selected')).toBeTruthy();
  fireEvent.click(screen.getByRole('button', { name: 'Dimension' }));
  fireEvent.click(await screen.findByRole('button', { name: /team/ }));
  press('Shop');
  press('Shop');
  name('All');
  await choose(/^Channel/, /Costs/);
  press('Save');
  await waitFor(() => expect(onClose).toHaveBeenCalled());
  // Ticked again, a1 moves to the end but still has its tag. Office keeps its default grouping,
  // and Data, which has none, is sent with an empty one.
  expect(payload()!.accounts!.map(({ accountId, groupBy }) => [accountId, groupBy])).toEqual([
    ['a2', 'region'],
    ['a3', ''],
    ['a1', 'tag::team'],
  ]);
});

test('what a colleague has changed since the editor was opened is not overwritten', async () => {
  const { writes } = await open({ nf: stored });
  // Changes the report in the engine only; the dialog still holds the one it was opened with.
  reports['w1'] = [{ ...stored, spec: '0 7 * * *' }];
  name('Monday');
  press('Save');
  await screen.findByText(/^This was changed/);
  // The comparison has to come before the first write, so not even the new name is sent.
  expect(writes()).toEqual([]);
});

// Six fields lose their leading seconds: "0 30 9 * * 1" is saved as "30 9 * * 1". The other two
// have five fields but a yearly date or a range of weekdays, which the simple choices can't hold,
// so they open as custom text and stay as they are.
test.each([
  { spec: '0 30 9 * * 1', opens: 'Weekly', text: '30 9 * * 1' },
  { spec: '0 9 1 1 *', opens: 'Custom', text: '0 9 1 1 *' },
  { spec: '0 9 * * 1-5', opens: 'Custom', text: '0 9 * * 1-5' },
])('"$spec" opens as $opens and stays "$text"', async ({ spec, opens, text }) => {
  reports['w1'] = [{ ...stored, spec }];
  const { onClose, requests, writes } = await open({ nf: { ...stored, spec } });
  expect(pressed(opens)).toBe('true');
  press('Save');
  await waitFor(() => expect(onClose).toHaveBeenCalled());
  // One write is enough when the channel stays the same.
  expect(writes()).toEqual([`POST ${W}/w1/nf/r1`]);
  expect(requests.find(({ path }) => path.endsWith('/r1'))?.body).toMatchObject({ spec: text });
});

test('a report that moves to another channel stays off there, and leaves nothing behind', async () => {
  const { onClose } = await open({ nf: stored });
  // The copy in the second channel can be made, but the old report can't be removed. The copy then
  // has to go again, or both channels would send it.
  refused = [`DELETE ${W}/w1/nf/r1`];
  await choose(/^Channel/, /Finance/);
  press('Save');
  await screen.findByText('No disk');
  await waitFor(() => expect([reports['w1']!.length, reports['w2']!.length]).toEqual([1, 0]));

  refused = [];
  // Here the copy is stored although its request seems to fail, so it has to be found and removed
  // without an id from the answer.
  lost = `PUT ${W}/w2/nf`;
  press('Save');
  await screen.findByText('No answer');
  await waitFor(() => expect([reports['w1']!.length, reports['w2']!.length]).toEqual([1, 0]));

  lost = '';
  press('Save');
  await waitFor(() => expect(onClose).toHaveBeenCalled());
  expect(reports['w1']).toEqual([]);
  // The engine enables what it creates, so `false` shows that the copy was switched off after it
  // was made.
  expect(reports['w2']).toMatchObject([{ name: 'Weekly', enabled: false }]);
});
