import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { abill, group } from '#common/billFixtures.ts';
import type { BillQuery } from '#common/billRequests.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { GrantContext } from '#page/api/GrantContext.tsx';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { ABillGroupTable } from './ABillGroupTable.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

const region = { key: 'region', values: ['north'] };

function show(groupBy: string, groups = [group('N/A', 3), group('', 2), group('', 1)]) {
  const fake = fakeEngine(({ path }) =>
    success(
      path.endsWith('/webhook') ? { webhookList: [{ id: 'c1', name: 'Team', type: 'Slack', enabled: true }] } : {},
    ),
  );
  const table = (shown: typeof groups) => (
    <QueryClientProvider client={queryClient}>
      <GrantContext value={{ isShared: true, rbacAccessId: 'g1' }}>
        <ToastProvider>
          <ABillGroupTable
            account={{ id: 'a1', type: 'AWS' }}
            abill={abill('2024-05', shown)}
            groupBy={groupBy}
            currency="USD"
            filterDimensions={[region]}
            filterTags={null}
            onRefresh={async () => true}
          />
        </ToastProvider>
      </GrantContext>
    </QueryClientProvider>
  );
  const { rerender } = render(table(groups));
  return { ...fake, refresh: (next: typeof groups) => rerender(table(next)) };
}

const openRows = () => screen.queryAllByRole('button', { name: 'Collapse' }).length;

test('groups without a key open one by one, and not by a click on what a row offers', async () => {
  show('service');
  const [, unnamed] = screen.getAllByRole('button', { name: 'Expand' });
  fireEvent.click(unnamed!);
  expect(openRows()).toBe(1);

  fireEvent.click(screen.getAllByText('75.00%')[0]!);
  fireEvent.click(screen.getAllByRole('button', { name: "Send this group's bill report" })[0]!);
  expect(openRows()).toBe(1);
  fireEvent.click(screen.getByText('N/A'));
  expect(openRows()).toBe(2);
});

test('an open group stays open when a refresh changes its amount', async () => {
  const { refresh } = show('service', [group('vm', 3), group('disk', 2)]);
  fireEvent.click(screen.getByText('vm'));
  refresh([group('vm', 1), group('disk', 2)]);
  await screen.findByText('33.33%');
  // What has been opened would fold only after the table was drawn.
  await act(async () => {});
  expect(openRows()).toBe(1);
});

test.each(['Breakdown', 'Resource bills', 'Charge items & usage'])(
  '"%s" of a group without a key shows its own costs, not the whole bill',
  async tab => {
    const { requests } = show('service', [group('', 2)]);
    fireEvent.click(screen.getByRole('button', { name: 'Expand' }));
    const before = requests.length;
    fireEvent.click(screen.getByRole('tab', { name: tab }));
    const own = () => requests.slice(before).filter(({ body }) => (body as Partial<BillQuery> | undefined)?.includes);
    await waitFor(() => expect(own()).toHaveLength(1));
    expect(own()[0]?.body).toMatchObject({ includes: { dimensions: [region, { key: 'service', values: [''] }] } });
  },
);

test.each(['N/A', 'Unassigned'])("a virtual tag's group %s is sent under the engine's name for it", async key => {
  const { requests } = show('vtag::stage', [group(key, 3)]);
  const [send] = await screen.findAllByRole('button', { name: "Send this group's bill report" });
  fireEvent.keyDown(send!, { key: 'Enter' });
  fireEvent.click(await screen.findByRole('menuitem', { name: /Team/ }));
  await screen.findByText('Sent to Team');
  expect(requests.find(({ path }) => path.endsWith('/notify'))).toMatchObject({
    headers: { 'X-Rbac-Access-ID': 'g1' },
    body: { webhookId: 'c1', payload: { topic: 'ABillGroup', groupKey: key, dims: [region], toCurrency: 'USD' } },
  });
});

test.each([
  { answer: { ok: true, filePath: '/home/list.csv' }, says: 'Saved to /home/list.csv' },
  { answer: { ok: false, error: 'Disk full' }, says: 'Disk full' },
  { answer: { ok: false, canceled: true }, says: '' },
  { answer: new Error('No route'), says: 'No route' },
])('the export of untagged resources says "$says"', async ({ answer, says }) => {
  show('tag::env');
  const save = vi.fn(async () => {
    if (answer instanceof Error) throw answer;
    return answer;
  });
  Object.assign(window.qan.bills, { exportUntaggedCsv: save });
  const button = screen.getByRole('button', { name: 'Export untagged resources' });
  fireEvent.click(button);
  await waitFor(() => expect(button).toHaveProperty('disabled', false));
  expect(within(button.parentElement!).queryByRole('status')?.textContent ?? '').toBe(says);
  expect(save).toHaveBeenCalledWith({
    accountId: 'a1',
    rbacAccessId: 'g1',
    body: { granularity: 'monthly', tagKey: 'env', timestamp: '2024-05', includes: { dimensions: [region] } },
  });
});
