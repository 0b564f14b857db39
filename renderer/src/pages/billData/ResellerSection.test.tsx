import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ApiResponse } from '#bridge/api.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { useProvAccount } from '#page/api/useProvAccount.ts';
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

/** The engine keeps the account, which the section shows as it was read last. */
function open(refusal: () => Partial<ApiResponse> | false = () => false) {
  const held = { account };
  const engine = fakeEngine(({ method, path, body }) => {
    if (method === 'GET') return success({ account: held.account, resellerList: [period] });
    const refused = refusal();
    if (refused) return refused;
    if (path.endsWith('/a1')) held.account = { ...held.account, ...(body as object) };
    return {};
  });
  function Shown() {
    const { data, refresh } = useProvAccount('a1');
    return data?.data?.account && <ResellerSection account={data.data.account} onSaved={refresh} />;
  }
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <Shown />
      </ToastProvider>
    </QueryClientProvider>,
  );
  const writes = () => engine.requests.filter(({ method }) => method !== 'GET');
  return { held, writes };
}

const button = (name: string | RegExp) => screen.getByRole<HTMLButtonElement>('button', { name });
const refusal = { status: 409, data: { code: 409, error: { message: 'Locked' } } };

const enabled = (name: string) => {
  expect(button(name).disabled).toBe(false);
  return button(name);
};
const isFree = async (is: boolean) => waitFor(() => expect(button('Free tier').ariaPressed).toBe(String(is)));

test('mode and credits are saved at once, and leave alone what others have set meanwhile', async () => {
  const { held } = open();
  const toggle = await screen.findByRole('switch', { name: 'Billed through a reseller' });
  held.account = { ...account, ext: { ...account.ext, kept: 2 } };
  fireEvent.click(button('Contract discount'));
  fireEvent.click(await waitFor(() => enabled('Free tier')));
  await isFree(true);
  expect(held.account.ext).toEqual({ fromReseller: true, resellerCreditTypes: ['PROMOTION', 'FREE_TIER'], kept: 2 });

  await waitFor(() => expect(toggle).toHaveProperty('disabled', false));
  fireEvent.click(toggle);
  await waitFor(() => expect(held.account.ext.fromReseller).toBe(false));
  expect(held.account.ext).toEqual({ fromReseller: false, resellerCreditTypes: ['PROMOTION', 'FREE_TIER'], kept: 2 });
  expect(button('Free tier').disabled).toBe(true);
});

test('what the engine refuses goes back, and along with no later change', async () => {
  let answer: Partial<ApiResponse> | false = refusal;
  const { held } = open(() => answer);
  const toggle = await screen.findByRole('switch', { name: 'Billed through a reseller' });
  fireEvent.click(toggle);
  await screen.findByText('Locked');
  await waitFor(() => expect(toggle.ariaChecked).toBe('true'));

  answer = false;
  fireEvent.click(button('Free tier'));
  await isFree(true);
  expect(held.account.ext.fromReseller).toBe(true);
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
  let answer: Partial<ApiResponse> | false = refusal;
  const { writes } = open(() => answer);
  fireEvent.click(await screen.findByRole('button', { name: 'Add period' }));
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
  answer = false;
  confirm();
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  const duration = { start: '2025-06-20', end: '2025-06-20' };
  expect(writes().at(-1)).toMatchObject({ method: 'PUT', body: { desc: '', enabled: true, duration, factor: 0 } });
});
