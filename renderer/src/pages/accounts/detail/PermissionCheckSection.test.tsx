import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { DATA_CHANGED_EVENT } from '#page/api/apiRequest.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { PermissionCheckSection } from './PermissionCheckSection.tsx';

beforeEach(() => i18n.changeLanguage('en'));

test('the provider is asked when the user wants it, and what it said stays when it fails to say it again', async () => {
  let isDown = false;
  const { requests } = fakeEngine(() =>
    isDown
      ? { status: 500, data: { error: { message: 'Too many requests' } } }
      : success({ validationSupported: true, permissions: [{ code: 'ce:GetCostAndUsage', enabled: true }] }),
  );
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <PermissionCheckSection
          account={{ id: 'a1', name: 'Shop', type: 'AWS', currency: 'USD', defaultGroupBy: '' }}
        />
      </ToastProvider>
    </QueryClientProvider>,
  );
  await screen.findByText('ce:GetCostAndUsage');
  await act(async () => window.dispatchEvent(new Event(DATA_CHANGED_EVENT)));
  expect(requests).toHaveLength(1);

  isDown = true;
  fireEvent.click(screen.getByRole('button', { name: 'Refresh' }));
  await screen.findByText('Too many requests');
  screen.getByText('ce:GetCostAndUsage');
});
