import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { abill, group } from '#common/billFixtures.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { CustomBillEditSection } from './CustomBillEditSection.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
  queryClient.clear();
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2025, 5, 20, 12) });
  return () => void vi.useRealTimers();
});

test('amounts of the last two years are listed, newest first, and each month can be set', async () => {
  const bills = ['2025-03', '2025-06'].map(month => abill(month, [group('total', 12.5)]));
  const engine = fakeEngine(() => success({ dataPlane: { bills } }));
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <CustomBillEditSection
          account={{ id: 'a1', name: 'Office', type: 'CustomCloud', currency: 'CNY', defaultGroupBy: 'total' }}
        />
      </ToastProvider>
    </QueryClientProvider>,
  );
  await screen.findByText('2025-06');
  expect(engine.requests[0]!.body).toMatchObject({ timePeriod: { start: '2023-07', end: '2025-06' } });
  expect(screen.getAllByText(/^2025-/).map(({ textContent }) => textContent)).toEqual(['2025-06', '2025-03']);

  const form = () => within(screen.getByRole('dialog'));
  const save = async (value: string) => {
    fireEvent.change(form().getByLabelText('Amount'), { target: { value } });
    fireEvent.click(form().getByRole('button', { name: 'Save' }));
  };
  fireEvent.click(screen.getAllByRole('button', { name: 'Edit' })[1]!);
  expect(form().getByRole('button', { name: 'Cycle' })).toHaveProperty('disabled', true);
  expect(form().getByLabelText('Amount')).toHaveProperty('value', '12.5');
  await save('-1');
  form().getByText('Enter a valid amount');
  await save('20.05');
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());

  // This month has a bill already: nobody replaces it without seeing it.
  fireEvent.click(screen.getByRole('button', { name: 'Add bill' }));
  expect(form().getByLabelText('Amount')).toHaveProperty('value', '12.5');
  fireEvent.click(form().getByRole('button', { name: 'Cycle' }));
  fireEvent.click(await screen.findByRole('button', { name: /May/ }));
  await save('4.447,30');
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  const written = engine.requests.filter(({ path }) => path.endsWith('/raw'));
  expect(written.map(({ body }) => body)).toEqual([
    { accountId: 'a1', billList: [{ month: '2025-03', amount: 20.05 }] },
    { accountId: 'a1', billList: [{ month: '2025-05', amount: 4447.3 }] },
  ]);
});
