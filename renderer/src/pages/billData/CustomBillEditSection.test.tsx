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
  const bills = [
    ...['2025-03', '2025-06'].map(month => abill(month, [group('total', 12.5)])),
    abill('2025-04', [], { noData: true }),
  ];
  const older = abill('2023-05', [group('total', 80)]);
  const engine = fakeEngine(({ path, body }) => {
    // The answer is lost, not what it was asked for.
    if (path.endsWith('/raw') && JSON.stringify(body).includes('18.5')) {
      bills[0] = abill('2025-03', [group('total', 18.5)]);
      return { status: 503 };
    }
    const { start = '' } = (body as { timePeriod?: { start: string } }).timePeriod ?? {};
    return success({ dataPlane: { bills: start === '2023-05' ? [older] : bills } });
  });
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
  form().getByText('CNY');
  await save('-1');
  form().getByText('Enter a valid amount');
  // A colleague has entered another amount meanwhile.
  bills[0] = abill('2025-03', [group('total', 15)]);
  await save('20.05');
  await form().findByText('This month already has a bill of ¥15.00. Saving changes it.');
  await save('18.5');
  await waitFor(() => expect(bills[0]!.payment?.curr?.total).toBe(18.5));
  await waitFor(() => expect(form().getByRole('button', { name: 'Save' })).toHaveProperty('disabled', false));
  await save('20.05');
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());

  // This month has a bill already: nobody replaces it without seeing it.
  fireEvent.click(screen.getByRole('button', { name: 'Add bill' }));
  form().getByText('This month already has a bill of ¥12.50. Saving changes it.');
  expect(form().getByLabelText('Amount')).toHaveProperty('value', '12.5');
  fireEvent.click(form().getByRole('button', { name: 'Cycle' }));
  fireEvent.click(await screen.findByRole('button', { name: /Dec/ }));
  await form().findByText('December 2025 is still to come.');
  fireEvent.click(form().getByRole('button', { name: 'Cycle' }));
  fireEvent.click(await screen.findByRole('button', { name: /May/ }));
  const amount = form().getByLabelText<HTMLInputElement>('Amount');
  expect(amount.value).toBe('0');
  // What is typed takes the place of the 0, wherever it was clicked.
  amount.setSelectionRange(0, 0);
  fireEvent.mouseDown(amount);
  expect([amount.selectionStart, amount.selectionEnd]).toEqual([0, 1]);
  // An invoice that has come may be for the month before.
  form().getByText('There is no bill for April 2025 yet.');
  await save('30');
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());

  // Nor one of a month that isn't listed any more.
  fireEvent.click(screen.getByRole('button', { name: 'Add bill' }));
  fireEvent.click(form().getByRole('button', { name: 'Cycle' }));
  fireEvent.click(await screen.findByRole('button', { name: 'Previous year' }));
  fireEvent.click(screen.getByRole('button', { name: 'Previous year' }));
  fireEvent.click(await screen.findByRole('button', { name: /May/ }));
  expect(form().getByRole('button', { name: 'Save' })).toHaveProperty('disabled', true);
  await form().findByText('This month already has a bill of ¥80.00. Saving changes it.');
  expect(form().getByLabelText('Amount')).toHaveProperty('value', '80');

  // What was typed stays with another month, also the amount that was there.
  for (const value of ['90', '80']) fireEvent.change(form().getByLabelText('Amount'), { target: { value } });
  fireEvent.click(form().getByRole('button', { name: 'Cycle' }));
  fireEvent.click(await screen.findByRole('button', { name: /Apr/ }));
  expect(form().getByLabelText('Amount')).toHaveProperty('value', '80');

  const written = engine.requests.filter(({ path }) => path.endsWith('/raw'));
  expect(written.map(({ body }) => body)).toEqual([
    { accountId: 'a1', billList: [{ month: '2025-03', amount: 18.5 }] },
    { accountId: 'a1', billList: [{ month: '2025-03', amount: 20.05 }] },
    { accountId: 'a1', billList: [{ month: '2025-05', amount: 30 }] },
  ]);
});
