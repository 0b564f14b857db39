import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { useProvAccount } from '#page/api/useProvAccount.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { LockSection } from './LockSection.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
  queryClient.clear();
  vi.useFakeTimers({ toFake: ['Date'] });
  return () => void vi.useRealTimers();
});

const account = {
  id: 'a1',
  name: 'Shop',
  type: 'AWS',
  currency: 'USD',
  defaultGroupBy: 'service',
  billLockMonthly: ['2025-12', '2026-01', '2026-03'],
};

/** The engine keeps the locks; the section shows them as they were read last. */
async function open(day: string, refusal?: object) {
  vi.setSystemTime(`${day}T12:00:00`);
  const held = { locked: false, months: account.billLockMonthly, isContested: false };
  fakeEngine(({ method, path }) => {
    if (method === 'GET') {
      return success({ account: { ...account, locked: held.locked, billLockMonthly: held.months } });
    }
    if (refusal) return refusal;
    // A colleague undoes it before it is read again.
    if (held.isContested) return {};
    const [, action, month] = /(\w+)(?:\?month=(.*))?$/.exec(path)!;
    if (!month) held.locked = action === 'lock';
    else held.months = action === 'lock' ? [...held.months, month] : held.months.filter(each => each !== month);
    return {};
  });
  function Shown() {
    const stored = useProvAccount('a1').data?.data?.account;
    return stored && <LockSection account={stored} />;
  }
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <Shown />
      </ToastProvider>
    </QueryClientProvider>,
  );
  await screen.findByRole('switch');
  return held;
}

const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });

test.each([
  { day: '2026-06-15', next: false },
  { day: '2026-12-15', next: true },
])('on $day the next year can be locked: $next', async ({ day, next }) => {
  await open(day);
  screen.getByText('2 locked this year');
  expect(button('Next year').disabled).toBe(!next);
  fireEvent.click(button('Previous year'));
  screen.getByText('1 locked this year');
  expect(button('Dec').ariaPressed).toBe('true');
});

test('a month shows its new lock at once, and the account has a lock of its own', async () => {
  const held = await open('2026-06-15');
  fireEvent.click(button('Feb'));
  expect(button('Feb').ariaPressed).toBe('true');
  await screen.findByText('Locked', { selector: 'output *' });
  fireEvent.click(screen.getByRole('switch', { name: 'Lock account' }));
  await waitFor(() => expect(held.locked).toBe(true));
  fireEvent.click(button('Mar'));
  await waitFor(() => expect(held.months).toEqual(['2025-12', '2026-01', '2026-02']));
  expect(button('Mar').ariaPressed).toBe('false');
});

test('a month that a colleague opens right after it was locked shows as open', async () => {
  const held = await open('2026-06-15');
  held.isContested = true;
  fireEvent.click(button('Feb'));
  await screen.findByText('Locked', { selector: 'output *' });
  await waitFor(() => expect(button('Feb').ariaPressed).toBe('false'));
});

test('a lock that the engine refuses stays open', async () => {
  await open('2026-06-15', { status: 500, data: { error: { message: 'No disk' } } });
  fireEvent.click(button('Feb'));
  await screen.findByText('No disk');
  expect(button('Feb').ariaPressed).toBe('false');
});
