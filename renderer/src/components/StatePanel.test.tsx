import { act, fireEvent, render, screen } from '@testing-library/react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeAll, expect, test, vi } from 'vitest';
import { ApiError } from '../api/apiRequest.ts';
import { i18n } from '../config/i18n.ts';
import { PageErrorBoundary } from './PageErrorBoundary.tsx';
import { QueryErrorState } from './QueryErrorState.tsx';
import { StatePanel } from './StatePanel.tsx';

beforeAll(async () => {
  await i18n.changeLanguage('en');
});

test('a retry runs once at a time, and its failure replaces the details', async () => {
  const attempt = Promise.withResolvers<void>();
  const onRetry = vi.fn(() => attempt.promise);
  render(<StatePanel kind="error" error={new Error('timed out')} onRetry={onRetry} />);
  const button = screen.getByRole<HTMLButtonElement>('button', { name: 'Retry' });
  fireEvent.click(button);
  fireEvent.click(button);
  expect(onRetry).toHaveBeenCalledTimes(1);
  expect(button).toMatchObject({ disabled: true, textContent: 'Loading…' });
  await act(async () => attempt.reject(new Error('still down')));
  expect(button.disabled).toBe(false);
  expect(screen.queryByText('timed out')).toBeNull();
  screen.getByText('still down');
});

test('a failed read shows what its status means', () => {
  const error = Object.assign(Object.create(ApiError.prototype), { message: 'no such page', status: 404 });
  render(<QueryErrorState error={error} />);
  screen.getByText('Page not found');
  screen.getByText('no such page');
});

test('a crashed page leaves the rest alone and goes away with the next address', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  let broken = true;
  function Fragile() {
    if (broken) throw new Error('no payment');
    return <p>Repaired</p>;
  }
  const page = (content: React.ReactNode) => (
    <>
      <p>Title bar</p>
      <PageErrorBoundary>{content}</PageErrorBoundary>
    </>
  );
  const router = createMemoryRouter(
    [
      { path: '/', element: page('Home') },
      { path: '/bills', element: page(<Fragile />) },
    ],
    { initialEntries: ['/bills'] },
  );
  render(<RouterProvider router={router} />);
  screen.getByText('Title bar');
  screen.getByText('Something went wrong');
  await act(async () => fireEvent.click(screen.getByRole('button', { name: 'Back to home' })));
  screen.getByText('Home');

  await act(() => router.navigate('/bills'));
  broken = false;
  await act(async () => fireEvent.click(screen.getByRole('button', { name: 'Retry' })));
  screen.getByText('Repaired');
});
