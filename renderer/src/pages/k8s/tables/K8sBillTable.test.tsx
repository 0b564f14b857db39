/*
 * Renders the bill table against a fake engine and works it as a user would: open a group, pick
 * values, open dialogs. The show helper answers both kinds of request, cost rows and resource
 * bills, and hands back the engine so that requests can be checked. Since the query client is
 * shared by all tests, its cache is emptied before each.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, within } from '@testing-library/react';
import type { ComponentProps } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { amount, money } from '#common/billFixtures.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { k8sRow } from '../k8sFixtures.ts';
import { K8sBillTable } from './K8sBillTable.tsx';

beforeEach(async () => {
  queryClient.clear();
  // The tests look for English texts.
  await i18n.changeLanguage('en');
});

/**
 * The second key is one that labelKeysOf leaves out.
 */
const labels = { app: 'web', 'pod-template-hash': '7d9' };
/**
 * Resource i-1 is shared: shop pays 25 and mail 75, together the 100 that the engine bills for it.
 * The second row has no resource id and is listed by its node, n-2.
 */
const bills = [
  k8sRow({ namespace: 'shop', product: 'gpu', resourceId: 'i-1', labels, payment: 25 }),
  k8sRow({ namespace: 'shop', product: 'gpu', resourceId: '', nodeInstanceId: 'n-2', payment: 5 }),
  k8sRow({ namespace: 'shop', product: 'disk', resourceId: 'd-1', payment: 4 }),
  k8sRow({ namespace: 'mail', product: 'gpu', resourceId: 'i-1', payment: 75 }),
];

/**
 * Failing is a function, asked anew at each request for resource bills, so a test can let the
 * engine recover after rendering.
 */
function show(props: Partial<ComponentProps<typeof K8sBillTable>> = {}, failing = () => false, rows = bills) {
  const bill = { ...money(100), currency: 'USD' };
  const elements = [
    { key: 'k', spec: 'large', chargeType: 'PayAsYouGo', regionCode: 'eu', regionName: 'Europe', bill },
  ];
  const chargeItems = [{ code: 'cpu', name: 'Computing', bill, elements }];
  const engine = fakeEngine(({ path }) => {
    if (!path.endsWith('/rbills')) return success({ bills: rows });
    if (failing()) return { status: 500, data: { code: 1, error: { message: 'The engine is busy' } } };
    return success({ rbills: [{ ...bill, resourceId: 'i-1', chargeItems }] });
  });
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <K8sBillTable
          accountId="a1"
          clusterId="c-1"
          currency="USD"
          month="2026-11"
          groupBy="namespace"
          labelKey=""
          {...props}
        />
      </ToastProvider>
    </QueryClientProvider>,
  );
  return engine;
}

const open = async (group: string) => fireEvent.click(await screen.findByText(group));
/**
 * A button's name is the value directly followed by its amount, as in "gpu$30.00". Anchoring both
 * ends of the value keeps it from matching a longer one. The value goes into the pattern
 * unescaped, so it must hold no special characters.
 */
const pick = async (value: string) =>
  fireEvent.click(await screen.findByRole('button', { name: new RegExp(`^${value}\\$`) }));

// The table is grouped by namespace, so the columns follow as product, resource and the app label,
// whose value is web; after it no dimension is left and the charge items open.
test('a group is taken apart down to the charge items, of which it bears its share', async () => {
  const { requests } = show();
  await open('shop');
  await pick('gpu');
  await pick('i-1');
  await pick('web');

  await screen.findByText('Computing');
  // The last request names i-1 alone, because the picks have ruled out n-2 and d-1.
  expect(requests.at(-1)?.body).toEqual({ month: '2026-11', resourceIds: ['i-1'], toCurrency: 'USD' });
  // The label column has one entry too and thus the same button; that of the charge items comes
  // last.
  fireEvent.click(screen.getAllByRole('button', { name: 'View all (1)' }).at(-1)!);
  const dialog = within(await screen.findByRole('dialog', { name: 'shop · gpu · i-1 · web · Charge items' }));
  dialog.getByText('of $100.00 · 25.00% allocated');
  const row = within(dialog.getByRole('row', { name: /Computing/ }));
  row.getByText('PayAsYouGo');
  // The item costs 100 in all, of which shop bears 25 / 100.
  expect(row.getAllByRole('cell').at(-1)?.textContent).toContain('$25.00');
});

test('another choice in an earlier column closes those after it', async () => {
  show();
  await open('shop');
  await pick('gpu');
  await pick('i-1');
  // The product column is still there to choose from. Its new pick drops the resource and label
  // steps and opens a fresh resource column, where only d-1 is left.
  await pick('disk');
  await screen.findByRole('button', { name: /^d-1/ });
  expect(screen.queryByRole('button', { name: /^web/ })).toBeNull();
  expect(screen.queryByRole('button', { name: /^n-2/ })).toBeNull();
});

test('charge items that cannot be read say so and are asked for again', async () => {
  let busy = true;
  show({}, () => busy);
  await open('shop');
  // The first column goes by product, so its closed menu bears that name. Taking the charge items
  // there replaces the column at once, with no value picked.
  fireEvent.keyDown(await screen.findByRole('button', { name: /product/i, expanded: false }), { key: 'Enter' });
  fireEvent.click(await screen.findByRole('menuitem', { name: 'Charge items' }));
  await screen.findByText('The engine is busy');
  // Has to change before the click, since the retry asks the engine again.
  busy = false;
  fireEvent.click(screen.getByRole('button', { name: 'Retry' }));
  await screen.findByText('Computing');
});

test.each([
  { case: 'one month tells', months: ['2026-11', '2026-11'], payment: '$30.00▲$10.00' },
  { case: 'several months tell no', months: ['2026-10', '2026-11'], payment: '$30.00' },
])('$case change since the period before', async ({ months, payment }) => {
  // Two such rows add up to 30 now against 20 before, hence a rise of 10.
  const paid = { curr: amount(15), prev: amount(10) };
  show(
    {},
    undefined,
    months.map(timestamp => ({ ...k8sRow({ payment: 15, timestamp }), payment: paid })),
  );
  const row = within(await screen.findByRole('row', { name: /shop/ }));
  // The amount and its change are separate texts in one cell, which textContent joins without a
  // space.
  expect(row.getAllByRole('cell').at(-1)?.textContent).toBe(payment);
});
