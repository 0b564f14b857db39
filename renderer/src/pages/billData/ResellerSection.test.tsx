import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ApiRequest, ApiResponse } from '#bridge/api.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { ResellerSection } from './ResellerSection.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
  queryClient.clear();
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2025, 5, 20, 12) });
  return () => void vi.useRealTimers();
});

const account = {
  id: 'a1',
  name: 'Data',
  type: 'GCP',
  currency: 'USD',
  defaultGroupBy: 'service',
  ext: { fromReseller: true, resellerCreditTypes: ['PROMOTION', 'DISCOUNT'], kept: 1 },
};
const period = {
  id: 'r1',
  accountId: 'a1',
  desc: 'Contract',
  enabled: true,
  duration: { start: '2025-02-02', end: '2025-05-31' },
  factor: 0.95,
};

function open(write: (request: ApiRequest) => Partial<ApiResponse> = () => ({})) {
  const engine = fakeEngine(request =>
    request.method === 'GET' ? success({ resellerList: [period] }) : write(request),
  );
  const onSaved = vi.fn(async () => true);
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <ResellerSection account={account} onSaved={onSaved} />
      </ToastProvider>
    </QueryClientProvider>,
  );
  const writes = () => engine.requests.filter(({ method }) => method !== 'GET');
  return { onSaved, writes };
}

const button = (name: string | RegExp) => screen.getByRole<HTMLButtonElement>('button', { name });
const refusal = { status: 409, data: { code: 409, error: { message: 'Locked' } } };

test('mode and credits are saved at once, with the rest of the settings', async () => {
  const { onSaved, writes } = open();
  fireEvent.click(button('Contract discount'));
  await waitFor(() => expect(onSaved).toHaveBeenCalledTimes(1));
  fireEvent.click(button('Free tier'));
  await waitFor(() => expect(onSaved).toHaveBeenCalledTimes(2));
  fireEvent.click(screen.getByRole('switch', { name: 'Billed through a reseller' }));
  await waitFor(() => expect(onSaved).toHaveBeenCalledTimes(3));
  expect(writes().map(({ body }) => body)).toEqual([
    { ext: { fromReseller: true, resellerCreditTypes: ['PROMOTION'], kept: 1 } },
    { ext: { fromReseller: true, resellerCreditTypes: ['PROMOTION', 'FREE_TIER'], kept: 1 } },
    { ext: { fromReseller: false, resellerCreditTypes: ['PROMOTION', 'FREE_TIER'], kept: 1 } },
  ]);
  expect(button('Free tier').disabled).toBe(true);
});

test('a choice that could not be saved stays, and says so until it is', async () => {
  let answer: Partial<ApiResponse> = refusal;
  const { onSaved } = open(() => answer);
  fireEvent.click(button('Free tier'));
  await screen.findByText('Locked');
  screen.getByText('Save failed');
  expect(button('Free tier').ariaPressed).toBe('true');
  expect(onSaved).not.toHaveBeenCalled();

  answer = {};
  fireEvent.click(button('Promotion / credit'));
  await waitFor(() => expect(screen.queryByText('Save failed')).toBeNull());
});

test('the months of the last time show their price, and those without one are named', async () => {
  open();
  await screen.findByText('×0.95 · 02-02 → 05-31');
  expect(screen.getAllByText('Actual')).toHaveLength(5);
  screen.getByText(
    "Nov, Dec, Jan, Feb, Jun use GCP's actual cost. Feb isn't covered because its period starts on 2025-02-02.",
  );
});

test('a new period is checked, then sent; a refusal stays in the form', async () => {
  let answer: Partial<ApiResponse> = refusal;
  const { writes } = open(() => answer);
  fireEvent.click(button('Add period'));
  const form = within(screen.getByRole('dialog'));
  form.getByText(/doesn't cover the 1st day/);
  const factor = form.getByLabelText('Reseller discount');
  const confirm = () => fireEvent.click(form.getByRole('button', { name: 'Confirm' }));
  for (const value of ['', '-0.1']) {
    fireEvent.change(factor, { target: { value } });
    confirm();
    form.getByText('Enter a valid factor (>= 0)');
  }
  expect(writes()).toEqual([]);

  fireEvent.change(factor, { target: { value: '0' } });
  confirm();
  await form.findByText('Locked');
  answer = {};
  confirm();
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  const duration = { start: '2025-06-20', end: '2025-06-20' };
  expect(writes().at(-1)).toMatchObject({ method: 'PUT', body: { desc: '', enabled: true, duration, factor: 0 } });
});
