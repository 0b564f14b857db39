import { QueryClientProvider } from '@tanstack/react-query';
import { render, waitFor } from '@testing-library/react';
import { MemoryRouter, Route, Routes } from 'react-router';
import { expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { AiUsageTab } from './AiUsageTab.tsx';

const account = { id: 'a1', name: 'Assistants', type: 'OpenAI', currency: 'USD' };
const open = () =>
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter initialEntries={['/a1?period=2026-05']}>
          <Routes>
            <Route path="/:accountId" element={<AiUsageTab />} />
          </Routes>
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>,
  );

test('AI usage is shown in the currency of the bill, also when that is told after the account', async () => {
  const status = Promise.withResolvers<ReturnType<typeof success>>();
  const { requests } = fakeEngine(({ path }) => {
    if (path.includes('/bill/status')) return status.promise;
    return success(path.endsWith('/account/a1') ? { account } : { usageList: [] });
  });
  open();
  const currencies = () =>
    requests.flatMap(({ path, body }) =>
      path.endsWith('/usage/v2') ? (body as { toCurrency: string }).toCurrency : [],
    );
  await waitFor(() => expect(currencies().at(-1)).toBe('USD'));
  status.resolve(success({ status: { currency: 'EUR' } }));
  await waitFor(() => expect(currencies().at(-1)).toBe('EUR'));
});
