import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { StrictMode } from 'react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { abill } from '#common/billFixtures.ts';
import type { AnomalyDay } from '#common/billRecords.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { AnomalyTab } from './AnomalyTab.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
  vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(1400);
  return () => vi.restoreAllMocks();
});

function day(date: string, curr: number, isAnomaly = false): AnomalyDay {
  const none = { isAnomaly: false, skipped: false, curr: 0, prev: 0, expected: 0, upper: 0, lower: 0 };
  const ranges = { onDemand: { range: { ...none, isAnomaly, curr } }, subscription: { range: none } };
  return { ...abill(date, []), currency: 'USD', anomaly: { payment: ranges, invoice: ranges } };
}

const summary = (minIncreaseThreshold: number, anomalyCountPayment = 0, sensitivity = 100) => ({
  onDemand: { anomalyCountPayment, algoParams: { minIncreaseThreshold, sensitivity } },
});

function open(type = 'AWS') {
  const engine = { flagged: '2026-03-05', subscriptions: 0, sensitivity: 100, isDown: false };
  const fake = fakeEngine(({ method, path }) => {
    if (path.endsWith(`/account/${type}`)) {
      return success({ account: { id: type, name: 'Shop', type, currency: 'USD', defaultGroupBy: 'service' } });
    }
    if (path.endsWith('/bills/anomaly')) {
      const anomalies = [day('2026-03-04', 10), day(engine.flagged, 90, true)];
      const groups = ['EC2', 'S3', ''].map((key, index) => ({
        groupKey: { key, desc: '' },
        summary: summary(50 + index, 0, engine.sensitivity),
        anomalies,
      }));
      return success({ dataPlane: { summary: summary(30, 1), anomalies, groups } });
    }
    if (path.endsWith('/notification/webhook')) {
      const channel = { id: 'c1', name: 'Costs', type: 'Slack', enabled: true, language: 'en' };
      return success({ webhookList: [channel, { ...channel, id: 'c2', name: 'Auditors', enabled: false }] });
    }
    if (path.endsWith('/subscription') && method === 'GET') {
      if (engine.isDown) return { status: 500, data: { error: { message: 'The engine is busy' } } };
      const list = Array.from({ length: engine.subscriptions }, (_, index) => ({
        id: `s${index}`,
        title: `No. ${index}`,
        webhook: index ? { id: 'c1', name: 'Costs', type: 'Slack' } : { id: 'c2', name: 'Auditors', type: 'Slack' },
      }));
      return success({ list });
    }
    if (method === 'DELETE') engine.subscriptions -= 1;
    return success({});
  });
  const router = createMemoryRouter([{ path: '/anomaly/account/:accountId', element: <AnomalyTab /> }], {
    initialEntries: [`/anomaly/account/${type}?month=2026-03`],
  });
  render(
    <StrictMode>
      <QueryClientProvider client={queryClient}>
        <ToastProvider>
          <RouterProvider router={router} />
        </ToastProvider>
      </QueryClientProvider>
    </StrictMode>,
  );
  return { ...fake, engine, user: userEvent.setup() };
}

const groupOf = (column: number) => screen.findAllByLabelText('Select group').then(all => all[column]!);
const reload = () => act(() => queryClient.refetchQueries());

async function choose(user: ReturnType<typeof userEvent.setup>, group: string) {
  await user.click(await groupOf(0));
  await user.click(await screen.findByRole('option', { name: new RegExp(group) }));
}

test('a chosen group stays through every reload, in its own column alone', async () => {
  const { user, engine } = open();
  await choose(user, 'S3');
  engine.flagged = '2026-03-06';
  await reload();
  await screen.findAllByText('2026-03-06');
  expect((await groupOf(0)).textContent).toContain('S3');
  expect((await groupOf(1)).textContent).toContain('All groups');
});

test('another month is judged on the bill that was chosen', async () => {
  const { user, requests } = open();
  const billTypes = async () => (await screen.findAllByLabelText('Bill type')).map(({ textContent }) => textContent);
  await user.click((await screen.findAllByLabelText('Bill type'))[0]!);
  await user.click(await screen.findByRole('option', { name: 'Invoice' }));
  await user.click(screen.getByRole('button', { name: 'Previous period' }));
  await vi.waitFor(() => expect(JSON.stringify(requests)).toContain('2026-02-28'));
  expect(await billTypes()).toEqual(['Invoice', 'Payment']);
});

test('an open editor keeps its group and what was typed, and leaves alone what others set meanwhile', async () => {
  const { user, engine, requests } = open();
  await choose(user, 'S3');
  await user.click(screen.getAllByText('Edit parameters')[0]!);
  const field = await screen.findByLabelText('Minimum cost increase · USD');
  await user.clear(field);
  await user.type(field, '75');
  engine.flagged = '2026-03-06';
  await reload();
  engine.sensitivity = 60;
  await user.click(screen.getByRole('button', { name: 'Confirm' }));
  await screen.findByText('Parameters saved');
  expect(requests.find(({ path }) => path.endsWith('/params/ondemand'))?.body).toMatchObject({
    groupKey: 'S3',
    applyToAll: false,
    params: { minIncreaseThreshold: 75, sensitivity: 60, enabled: true },
  });
});

test('a day is sent under the name of the whole scope, and explained without one', async () => {
  const { user, requests } = open();
  const row = (await screen.findByText('2026-03-05')).closest('tr')!;
  await user.click(within(row).getByLabelText('Tools'));
  await user.click(await screen.findByText('Notify'));
  fireEvent.click(await screen.findByText('Costs'));
  await screen.findByText('Sent to Costs');
  expect(screen.queryByText('Anomaly analysis')).toBeNull();
  const bodyOf = (end: string) => requests.find(({ path }) => path.endsWith(end))?.body;
  expect(bodyOf('/notify')).toMatchObject({ groupKey: 'All Groups(service)', webhookId: 'c1' });

  await user.keyboard('{Escape}{Escape}');
  act(() => row.focus());
  await user.keyboard('{Enter}');
  await screen.findByText('Anomaly analysis');
  expect(bodyOf('/cause')).toMatchObject({ groupKey: '', timePeriod: { start: '2026-03-05', end: '2026-03-05' } });
});

test('a day of the group without a name is sent and explained by what that group cost, not by the whole', async () => {
  const { user, requests } = open();
  await choose(user, '↳ —');
  const includes = { dimensions: [{ key: 'service', values: [''] }] };
  const bodyOf = (end: string) => requests.find(({ path }) => path.endsWith(end))?.body;
  const row = (await screen.findByText('2026-03-05')).closest('tr')!;
  await user.click(within(row).getByLabelText('Tools'));
  await user.click(await screen.findByText('Notify'));
  fireEvent.click(await screen.findByText('Costs'));
  await screen.findByText('Sent to Costs');
  expect(bodyOf('/notify')).toMatchObject({ includes });

  await user.keyboard('{Escape}{Escape}');
  act(() => row.focus());
  await user.keyboard('{Enter}');
  await screen.findByText('Anomaly analysis');
  expect(bodyOf('/cause')).toMatchObject({ includes });
});

test('an account without daily costs is told so, and nothing is asked of the engine', async () => {
  const { calls } = open('Linode');
  await screen.findByText('Daily cost anomaly diagnosis unavailable');
  // The way to another scope.
  screen.getByRole('button', { name: /Shop/ });
  expect(calls().filter(call => /status|anomaly/.test(call))).toEqual([]);
});

test('deleting the last subscription of a page leads to the page before', async () => {
  const { user, engine } = open();
  engine.subscriptions = 11;
  await user.click(await screen.findByText('Manage subscriptions'));
  const next = await screen.findByLabelText('Next page');
  await user.click(next);
  await user.click(next);
  await screen.findByText('3 / 3');
  await user.click(screen.getByLabelText('More actions'));
  await user.click(await screen.findByText('Delete subscription'));
  await user.click(await screen.findByRole('button', { name: 'Confirm' }));
  await screen.findByText('Subscription deleted');
  await screen.findByText('2 / 2');
});

test('a subscription says when its channel is off', async () => {
  const { engine, user } = open();
  engine.subscriptions = 2;
  await user.click(await screen.findByText('Manage subscriptions'));
  expect((await screen.findByText('Off')).parentElement?.textContent).toContain('Auditors');
});

test('a failed refresh of the subscriptions is told above those that are known', async () => {
  const { user, engine } = open();
  engine.subscriptions = 1;
  await user.click(await screen.findByText('Manage subscriptions'));
  const panel = within(await screen.findByRole('dialog'));
  await panel.findByText('No. 0');
  engine.isDown = true;
  await user.click(panel.getByLabelText('Refresh'));
  await panel.findByText('The engine is busy');
  panel.getByText('No. 0');
});
