import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { BudgetAlertRulesTable } from './BudgetAlertRulesTable.tsx';

test('a rule whose channel was deleted takes a new threshold only with another channel', async () => {
  await i18n.changeLanguage('en');
  const rule = { id: 'r', budgetId: 'b', thresholdPercentage: 80, webhookId: 'gone', webhookType: 'Slack' };
  const { requests } = fakeEngine(({ path }) =>
    success(path.endsWith('/alert-rules') ? { alertRules: [rule] } : { webhookList: [] }),
  );
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter>
          <BudgetAlertRulesTable budgetId="b" />
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>,
  );
  await screen.findByText('Notification method not found');
  fireEvent.click(screen.getByRole('button', { name: /^Edit/ }));
  fireEvent.change(screen.getByLabelText(/^Threshold/), { target: { value: '90' } });
  fireEvent.click(screen.getByRole('button', { name: 'Update' }));
  await screen.findByRole('alert');
  expect(requests.filter(({ method }) => method !== 'GET')).toEqual([]);
  queryClient.clear();
});
