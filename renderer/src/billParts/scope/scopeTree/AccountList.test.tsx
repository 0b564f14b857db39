/*
 * Opens an account far down a long list by navigation and checks that its row is drawn and the
 * scroller moved to it, with visibility and positions faked.
 */
import { act, render, screen } from '@testing-library/react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { expect, onTestFinished, test, vi } from 'vitest';
import { AccountList } from './AccountList.tsx';

test('in a long list the account on show is brought into sight, also when it is opened from elsewhere', async () => {
  // Nothing but the list's beginning is near what can be seen.
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      /**
       * Never reports anything, so only the first block and the one with the open account are
       * drawn.
       */
      observe() {}
      disconnect() {}
    },
  );
  const place = vi.spyOn(Element.prototype, 'getBoundingClientRect');
  // The row's bottom is at 5000 and the scroller's at 400; the difference is the expected 4600.
  place.mockImplementation(function (this: Element) {
    return new DOMRect(0, 0, 200, this.textContent.startsWith('Account 170') ? 5000 : 400);
  });
  onTestFinished(() => place.mockRestore());
  const accounts = Array.from({ length: 200 }, (_, index) => {
    const id = String(index);
    return { id, name: `Account ${id}`, type: 'AWS', to: `/bills/account/${id}` };
  });
  const element = (
    <div data-scope-scroller="">
      <AccountList accounts={accounts} />
    </div>
  );
  const router = createMemoryRouter([{ path: '*', element }]);
  render(<RouterProvider router={router} />);
  expect(screen.queryByText('Account 170')).toBeNull();
  // Account 170 is in the fourth block, 150 to 199.
  await act(() => router.navigate('/bills/account/170'));
  expect(document.querySelector('[data-scope-scroller]')!.scrollTop).toBe(4600);
});
