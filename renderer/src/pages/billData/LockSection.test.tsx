import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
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

function open(day: string, refusal?: object) {
  vi.setSystemTime(`${day}T12:00:00`);
  const engine = fakeEngine(({ method }) => (method === 'POST' && refusal) || success({ account }));
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <LockSection account={account} />
      </ToastProvider>
    </QueryClientProvider>,
  );
  const written = () => engine.requests.filter(({ method }) => method === 'POST').map(({ path }) => path);
  return { written };
}

const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });

test.each([
  { day: '2026-06-15', next: false },
  { day: '2026-12-15', next: true },
])('on $day the next year can be locked: $next', ({ day, next }) => {
  open(day);
  screen.getByText('2 locked this year');
  expect(button('Next year').disabled).toBe(!next);
  fireEvent.click(button('Previous year'));
  screen.getByText('1 locked this year');
  expect(button('Dec').ariaPressed).toBe('true');
});

test('a month shows its new lock at once, and the account has a lock of its own', async () => {
  const { written } = open('2026-06-15');
  fireEvent.click(button('Feb'));
  await screen.findByText('Locked', { selector: 'output *' });
  await waitFor(() => expect(button('Feb').ariaPressed).toBe('true'));
  fireEvent.click(screen.getByRole('switch', { name: 'Lock account' }));
  await waitFor(() => expect(screen.getByRole('switch').ariaChecked).toBe('true'));
  fireEvent.click(button('Mar'));
  await waitFor(() => expect(button('Mar').ariaPressed).toBe('false'));
  expect(written()).toEqual([
    '/v1/qan/prov/account/a1/bill/lock?month=2026-02',
    '/v1/qan/prov/account/a1/lock',
    '/v1/qan/prov/account/a1/bill/unlock?month=2026-03',
  ]);
});

test('a lock that the engine refuses stays open', async () => {
  open('2026-06-15', { status: 500, data: { error: { message: 'No disk' } } });
  fireEvent.click(button('Feb'));
  await screen.findByText('No disk');
  expect(button('Feb').ariaPressed).toBe('false');
});
