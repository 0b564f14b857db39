import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { AccountHeader } from './AccountHeader.tsx';

test.each([
  { type: 'CustomCloud', leadsTo: 'edit' },
  { type: 'ECloudValley', leadsTo: 'upload' },
  { type: 'AWS', leadsTo: undefined },
])('an account of $type leads to where people bring its bills: $leadsTo', ({ type, leadsTo }) => {
  fakeEngine(() => success({}));
  const account = { id: 'a1', name: 'Dental lab', type, currency: 'EUR', defaultGroupBy: 'service' };
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <AccountHeader account={account} />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  const link = screen.queryByRole('link')?.getAttribute('href');
  expect(link).toBe(leadsTo && `/bills/account/a1?tab=dataManagement&manage=${leadsTo}`);
});
