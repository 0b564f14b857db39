import { act, render, screen } from '@testing-library/react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { expect, test, vi } from 'vitest';
import { AccountList } from './AccountList.tsx';

test('in a long list the account on show is brought into sight, also when it is opened from elsewhere', async () => {
  // Nothing but the list's beginning is near what can be seen.
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
  const brought: (string | null)[] = [];
  Element.prototype.scrollIntoView = function () {
    brought.push(this.textContent);
  };
  const accounts = Array.from({ length: 200 }, (_, index) => {
    const id = String(index);
    return { id, name: `Account ${id}`, type: 'AWS', to: `/bills/account/${id}` };
  });
  const router = createMemoryRouter([{ path: '*', element: <AccountList accounts={accounts} /> }]);
  render(<RouterProvider router={router} />);
  expect(screen.queryByText('Account 170')).toBeNull();
  await act(() => router.navigate('/bills/account/170'));
  expect(brought).toEqual([expect.stringContaining('Account 170')]);
});
