import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { money } from '#common/billFixtures.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { KeptChoices } from '#page/components/KeptChoices.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { BillOverrideTable } from './BillOverrideTable.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
  queryClient.clear();
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(1000);
  return () => void vi.restoreAllMocks();
});

const account = { id: 'a1', name: 'Shop', type: 'AWS', currency: 'USD', defaultGroupBy: 'service' };
const region = { key: 'region', values: ['eu'] };
const field = (group: string) => screen.findByRole<HTMLInputElement>('textbox', { name: `Override · ${group}` });
const type = async (group: string, value: string) => fireEvent.input(await field(group), { target: { value } });
const save = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Save' });

/** EC2 is set to 5; what is saved shows in the next answer, unless it is refused. */
function open({ refuses = false, groups: count = 3, stops = Promise.resolve() } = {}) {
  const stored = new Map([['EC2', 5]]);
  const engine = fakeEngine(async ({ path, body }) => {
    if (path.endsWith('/list')) {
      const names = ['EC2', 'S3', 'SQS', ...Array.from({ length: count - 3 }, (_, index) => `G${index}`)];
      const groups = names.map(key => ({
        origin: { groupKey: { key, desc: '' }, currency: 'USD', ...money(100) },
        // Some engines leave out what is 0.
        paymentOverride: { exist: stored.has(key), value: stored.get(key) || undefined },
      }));
      return success({ override: { groups } });
    }
    await stops;
    if (refuses) return { status: 500, data: { error: { message: 'No disk' } } };
    stored.clear();
    for (const entry of (body as { overrides: { groupKey: string; payment: number; disabled: boolean }[] }).overrides) {
      if (!entry.disabled) stored.set(entry.groupKey, entry.payment);
    }
    return success({});
  });
  /** "" for another view of the account. */
  const table = (month: string) => (
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <KeptChoices>
          {month && (
            <BillOverrideTable
              account={account}
              month={month}
              groupBy="service"
              filterDimensions={[region]}
              filterTags={undefined}
            />
          )}
        </KeptChoices>
      </ToastProvider>
    </QueryClientProvider>
  );
  const { rerender } = render(table('2026-05'));
  return { ...engine, stored, turnTo: (month: string) => rerender(table(month)) };
}

test('saving sends the whole list, also what the search hides', async () => {
  const { requests } = open();
  await type('EC2', '');
  await type('S3', '0');
  screen.getByText('2 changed');
  fireEvent.change(screen.getByPlaceholderText('Search groups…'), { target: { value: 'sqs' } });
  await waitFor(() => expect(screen.queryByText('EC2')).toBeNull());
  fireEvent.click(save());
  await screen.findByText('Saved');
  const includes = { dimensions: [region] };
  expect(requests.find(({ path }) => path.endsWith('/override'))?.body).toEqual({
    timestamp: '2026-05',
    groupBy: 'service',
    overrides: [
      { groupKey: 'EC2', payment: 0, includes, disabled: true },
      { groupKey: 'S3', payment: 0, includes, disabled: false },
      { groupKey: 'SQS', payment: 0, includes, disabled: true },
    ],
  });
  expect(screen.queryByText(/changed/)).toBeNull();
  expect(save().disabled).toBe(true);
});

test('only what differs from the stored override is a change', async () => {
  open();
  expect((await field('EC2')).value).toBe('5');
  expect(save().disabled).toBe(true);
  fireEvent.click(screen.getByRole('button', { name: 'Remove override' }));
  screen.getByText('1 changed');
  expect(screen.queryByRole('button', { name: 'Remove override' })).toBeNull();
  await type('EC2', '5');
  expect(screen.queryByText(/changed/)).toBeNull();

  // Nothing to pay is an amount, too.
  await type('S3', '0');
  fireEvent.click(save());
  await screen.findByText('Saved');
  expect((await field('S3')).value).toBe('0');
  expect(screen.queryByText(/changed/)).toBeNull();
});

test('what could not be saved stays in its field', async () => {
  open({ refuses: true });
  await type('S3', '12.5');
  fireEvent.click(save());
  await screen.findByText('No disk');
  expect((await field('S3')).value).toBe('12.5');
  expect(save().disabled).toBe(false);
});

test('text that is no number is neither saved nor forgotten on another page', async () => {
  const { requests } = open({ groups: 12 });
  await type('EC2', '12e');
  fireEvent.click(screen.getByRole('button', { name: 'Next page' }));
  await waitFor(() => expect(screen.queryByText('EC2')).toBeNull());

  fireEvent.click(save());
  await screen.findByText('EC2: Enter a valid amount');
  expect((await field('EC2')).getAttribute('aria-invalid')).toBe('true');
  expect(requests.some(({ path }) => path.endsWith('/override'))).toBe(false);
  await type('EC2', '7');
  fireEvent.click(save());
  await screen.findByText('Saved');
});

test('an amount that is typed into another row while a save runs stays', async () => {
  const { promise: stops, resolve: goOn } = Promise.withResolvers<void>();
  const { stored } = open({ stops });
  await type('S3', '12.5');
  fireEvent.click(save());
  await type('SQS', '7');
  goOn();
  await screen.findByText('Saved');
  expect((await field('SQS')).value).toBe('7');
  screen.getByText('1 changed');
  expect(stored.get('S3')).toBe(12.5);
});

test('what was typed waits with its list while another month or another view is open', async () => {
  const { turnTo } = open();
  await type('S3', '12.5');
  turnTo('2026-04');
  expect((await field('S3')).value).toBe('');
  expect(save().disabled).toBe(true);
  turnTo('');
  turnTo('2026-05');
  expect((await field('S3')).value).toBe('12.5');
  screen.getByText('1 changed');
});

test('who turns to another month while a save runs finds its amounts saved', async () => {
  const { promise: stops, resolve: goOn } = Promise.withResolvers<void>();
  const { turnTo, requests } = open({ stops });
  await type('S3', '12.5');
  fireEvent.click(save());
  await waitFor(() => expect(requests.some(({ path }) => path.endsWith('/override'))).toBe(true));
  turnTo('2026-04');
  goOn();
  await screen.findByText('Saved');
  turnTo('2026-05');
  await waitFor(async () => expect((await field('S3')).value).toBe('12.5'));
  expect(screen.queryByText(/changed/)).toBeNull();
});

test('what a colleague sets meanwhile is neither undone nor costs what was typed', async () => {
  const { stored, turnTo } = open();
  await type('S3', '12.50');
  stored.set('SQS', 70);
  await act(() => queryClient.invalidateQueries());
  await waitFor(async () => expect((await field('SQS')).value).toBe('70'));
  expect((await field('S3')).value).toBe('12.50');
  stored.set('EC2', 6);
  // Nor is their amount for the same costs replaced unseen.
  turnTo('');
  stored.set('S3', 9);
  await act(() => queryClient.invalidateQueries());
  turnTo('2026-05');
  await waitFor(async () => expect((await field('EC2')).value).toBe('6'));
  stored.set('S3', 8);
  fireEvent.click(save());
  await screen.findByText(/^This was changed/);
  expect(stored.get('S3')).toBe(8);
  fireEvent.click(save());
  await screen.findByText('Saved');
  expect([...stored]).toEqual([
    ['EC2', 6],
    ['S3', 12.5],
    ['SQS', 70],
  ]);
  expect(screen.queryByText(/^\d changed/)).toBeNull();
});
