/*
 * Edits the threshold of a single rule through the real table and dialog, then looks at what is
 * sent to the faked engine. The helper renders, submits and hands back a function that lists the
 * writes, so the test can ask repeatedly until one has arrived.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { afterEach, expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { BudgetAlertRulesTable } from './BudgetAlertRulesTable.tsx';

/**
 * Has no isEnabled, which is the case under test. Its threshold of 80 differs from the 90 typed
 * later, so the form has a change to send.
 */
const rule = { id: 'r', budgetId: 'b', thresholdPercentage: 80, webhookId: 'gone', webhookType: 'Slack' };

/** Types another threshold into the form of the only rule. */
async function changeThreshold(webhookList: object[]) {
  await i18n.changeLanguage('en');
  const { requests } = fakeEngine(({ path }) =>
    success(path.endsWith('/alert-rules') ? { alertRules: [{ ...rule }] } : { webhookList }),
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
  fireEvent.click(await screen.findByRole('button', { name: /^Edit/ }));
  fireEvent.change(screen.getByLabelText(/^Threshold/), { target: { value: '90' } });
  fireEvent.click(screen.getByRole('button', { name: 'Update' }));
  // Filters anew at each call, as the write may reach requests only after this function has
  // returned.
  return () => requests.filter(({ method }) => method !== 'GET');
}

// The client is shared by the module, so cached rules would otherwise carry over into a following
// test.
afterEach(() => queryClient.clear());

test('a rule stays off with a new threshold where an engine leaves out that it is off', async () => {
  const writes = await changeThreshold([{ id: 'gone', name: 'Ops', type: 'Slack', enabled: true }]);
  await waitFor(() => expect(writes()).toHaveLength(1));
  // Only the threshold was edited, yet the body must also say that the rule is off.
  expect(writes()[0]!.body).toMatchObject({ thresholdPercentage: 90, isEnabled: false });
});
