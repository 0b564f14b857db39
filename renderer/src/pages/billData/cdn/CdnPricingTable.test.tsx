import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, test } from 'vitest';
import type { ProvAccount } from '#common/accountRecords.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { CdnPricingTable } from './CdnPricingTable.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
  queryClient.clear();
});

/** The page never reads the account again, as if that took forever. `meanwhile`: what others have made of its settings. */
function open(type: string, ext: ProvAccount['ext'], meanwhile = ext) {
  let account = { id: 'a1', name: 'CDN', type, currency: 'USD', defaultGroupBy: 'service', ext: meanwhile };
  const { requests } = fakeEngine(({ method, body }) => {
    if (method === 'POST') account = { ...account, ext: { ...account.ext, ...(body as Pick<ProvAccount, 'ext'>).ext } };
    return success({ account });
  });
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <CdnPricingTable account={{ ...account, ext }} onRefresh={() => new Promise(() => {})} />
      </ToastProvider>
    </QueryClientProvider>,
  );
  return () => requests.filter(({ method }) => method === 'POST').map(({ body }) => body);
}

const form = () => within(screen.getByRole('dialog'));
const isClosed = () => waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
const always = { start: '2000-01-01', end: '2099-01-01' };

async function add(price: string) {
  fireEvent.click(screen.getByRole('button', { name: 'Add price' }));
  fireEvent.change(form().getByLabelText(/^Unit price/), { target: { value: price } });
  fireEvent.click(form().getByRole('button', { name: 'Save' }));
}

test('a second price is added to the first, even before the account has been read again', async () => {
  const written = open('BaishanCloud', { cdnPriceCNY: 'none' });
  screen.getByText('No CDN pricing tiers yet');
  await add('0');
  form().getByText('Enter a valid unit price');
  fireEvent.change(form().getByLabelText('Unit price (CNY)'), { target: { value: '0.12' } });
  fireEvent.click(form().getByRole('button', { name: 'Save' }));
  await isClosed();
  await add('0.1');
  await isClosed();
  const [first, second] = [0.12, 0.1].map(price => ({ ...always, price }));
  expect(written()).toEqual([{ ext: { cdnPriceCNY: [first] } }, { ext: { cdnPriceCNY: [first, second] } }]);
});

test('a price on the second page is deleted by its place in the whole list', async () => {
  const stored = Array.from({ length: 12 }, (_, index) => ({ ...always, cdnPriceUSD: index + 1 }));
  const written = open('Cloudflare', { price: stored, billingMode: 'cdn-contract' });
  fireEvent.click(screen.getByRole('button', { name: 'Next page' }));
  const row = screen.getByText('USD 12').closest('tr')!;
  await userEvent.click(within(row).getByRole('button'));
  await userEvent.click(screen.getByRole('menuitem', { name: 'Delete' }));
  form().getByText('2000-01 → 2099-01');
  fireEvent.click(form().getByRole('button', { name: 'Delete' }));
  await isClosed();
  const price = stored.slice(0, 11).map(each => ({ ...each, cdnBaseUsageGB: 0, cdnBaseAmount: 0 }));
  expect(written()).toEqual([{ ext: { price } }]);
});

test('what a colleague has changed since the page was opened stays', async () => {
  const [mine, theirs, added] = [0.1, 0.2, 0.3].map(price => ({ ...always, price }));
  const written = open('BaishanCloud', { cdnPriceCNY: [mine, theirs] }, { cdnPriceCNY: [added, mine] });
  const edit = async (price: string) => {
    await userEvent.click(within(screen.getByText(price).closest('tr')!).getByRole('button'));
    await userEvent.click(screen.getByRole('menuitem', { name: 'Edit' }));
    fireEvent.change(form().getByLabelText(/^Unit price/), { target: { value: '0.5' } });
    fireEvent.click(form().getByRole('button', { name: 'Save' }));
  };
  await edit('CNY 0.2');
  await screen.findByText(/^This was changed/);
  fireEvent.click(form().getByRole('button', { name: 'Cancel' }));
  await edit('CNY 0.1');
  await isClosed();
  expect(written()).toEqual([{ ext: { cdnPriceCNY: [added, { ...always, price: 0.5 }] } }]);
});
