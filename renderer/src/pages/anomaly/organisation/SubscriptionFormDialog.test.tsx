import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { SubscriptionFormDialog } from './SubscriptionFormDialog.tsx';

test('nobody subscribes to an organisation whose rulesets could not be read', async () => {
  await i18n.changeLanguage('en');
  fakeEngine(() => success({ webhookList: [{ id: 'c1', name: 'Costs', type: 'Slack', enabled: true }] }));
  const refresh = vi.fn(async () => true);
  const form = (rulesets: { data: unknown; cause: unknown }, rulesetId: string) => (
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter>
          <SubscriptionFormDialog
            domainId="org"
            unitId=""
            rulesetId={rulesetId}
            rulesets={{ ...rulesets, loading: false, refresh }}
            currency="USD"
            onClose={() => {}}
          />
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>
  );
  const { rerender } = render(form({ data: null, cause: new Error('The engine is busy') }, ''));
  await screen.findByText('Costs');
  const confirm = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Confirm' });
  expect(confirm().disabled).toBe(true);
  fireEvent.click(screen.getByRole('button', { name: 'Retry' }));
  expect(refresh).toHaveBeenCalledOnce();
  rerender(form({ data: {}, cause: null }, 'rules'));
  expect(confirm().disabled).toBe(false);
});
