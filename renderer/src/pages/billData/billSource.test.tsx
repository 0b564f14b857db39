import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { readCloudflareSource } from '#page/pages/accounts/index.ts';
import { BillApiSection } from './BillApiSection.tsx';
import { CloudflareBillingSettings } from './CloudflareBillingSettings.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
  queryClient.clear();
});

const show = (content: ReactNode) =>
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>{content}</ToastProvider>
    </QueryClientProvider>,
  );

const common = { id: 'a1', name: 'Shop', currency: 'USD', defaultGroupBy: 'service' };
const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });

test('an account without a bill API shows the first one, which can be saved', async () => {
  const billApi = [
    { id: 'instance', api: 'ByInstance', descEN: 'By day' },
    { id: 'split', api: 'BySplitItem', descEN: 'With tags' },
  ];
  const { requests } = fakeEngine(({ method }) =>
    success(method === 'GET' ? { defList: [{ name: 'AlibabaCloud', credFields: [], billApi }] } : {}),
  );
  const account = { ...common, type: 'AlibabaCloud', billApi: '' };
  const { rerender } = show(<BillApiSection account={account} />);
  await screen.findByText('Unsaved');
  screen.getByText('By day');
  expect(button('Save').disabled).toBe(false);

  fireEvent.click(screen.getByRole('radio', { name: 'BySplitItem' }));
  fireEvent.click(button('Save'));
  await screen.findByText('Saved');
  expect(requests.find(({ method }) => method === 'POST')?.body).toEqual({ billApi: 'split' });
  rerender(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <BillApiSection account={{ ...account, billApi: 'split' }} />
      </ToastProvider>
    </QueryClientProvider>,
  );
  screen.getByText('In use');
  expect(button('Save').disabled).toBe(true);
});

test.each([
  { case: 'without a source', ext: null, email: '', is: ['cdn-contract', 'api-token'] },
  { case: 'from before, with an e-mail', ext: {}, email: 'a@example.com', is: ['cdn-contract', 'global-key'] },
  {
    case: 'with a source',
    ext: { billingMode: 'official', authMode: 'api-token' },
    email: 'a@example.com',
    is: ['official', 'api-token'],
  },
])('a stored Cloudflare account $case is read as $is', ({ ext, email, is }) => {
  const { billingMode, authMode } = readCloudflareSource({ ext, credentials: { email } });
  expect([billingMode, authMode]).toEqual(is);
});

test('official bills need an account id; the other settings of the account are not sent', async () => {
  const ext = { billingMode: 'official', authMode: 'api-token', price: [{ price: 1 }] };
  const account = { ...common, type: 'Cloudflare', ext };
  const { requests } = fakeEngine(() => success({ account: { ...account, ext: { ...ext, authMode: 'global-key' } } }));
  const onSaved = vi.fn(async () => true);
  show(<CloudflareBillingSettings account={account} onSaved={onSaved} />);
  const id = screen.getByPlaceholderText(/^32-character/);
  fireEvent.change(id, { target: { value: 'abc' } });
  fireEvent.click(button('Save billing source'));
  screen.getByText('Enter a valid 32-character Cloudflare Account ID.');
  expect(requests).toEqual([]);

  const cloudflareAccountId = '0123456789ABCDEF0123456789ABCDEF';
  fireEvent.change(id, { target: { value: ` ${cloudflareAccountId} ` } });
  fireEvent.click(button('Save billing source'));
  await waitFor(() => expect(onSaved).toHaveBeenCalledOnce());
  // A colleague has chosen another kind of key meanwhile.
  expect(requests.at(-1)?.body).toEqual({
    ext: { billingMode: 'official', authMode: 'global-key', cloudflareAccountId },
  });
});
