import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { StrictMode } from 'react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { WorkspaceProvider } from '#page/app/context/WorkspaceContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { writeSettings } from '#page/config/settingsStorage.ts';
import { AccountNewForm } from './AccountNewForm.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

function open(provType: string) {
  const router = createMemoryRouter(
    [
      { path: '/accounts/new', element: <AccountNewForm provType={provType} /> },
      { path: '*', element: null },
    ],
    { initialEntries: ['/accounts/new'] },
  );
  render(
    <StrictMode>
      <QueryClientProvider client={queryClient}>
        <ToastProvider>
          <WorkspaceProvider>
            <RouterProvider router={router} />
          </WorkspaceProvider>
        </ToastProvider>
      </QueryClientProvider>
    </StrictMode>,
  );
  return router;
}

test.each([
  { case: 'a new account opens', leaves: false, says: 'Added cloud account "Shop"', to: '/accounts/a1' },
  {
    case: 'a user who has left hears of it where he is',
    leaves: true,
    says: 'Added cloud account "Shop"',
    to: '/accounts',
  },
  {
    case: 'a user who has left hears of a failure',
    leaves: true,
    failure: 'No disk',
    says: 'No disk',
    to: '/accounts',
  },
])('$case', async ({ leaves, failure, says, to }) => {
  const created = Promise.withResolvers<void>();
  fakeEngine(async ({ method }) => {
    if (method === 'GET') return success({ defList: [{ name: 'AWS', credFields: [] }] });
    await created.promise;
    if (failure) throw new Error(failure);
    return success({ account: { id: 'a1' } });
  });
  const router = open('AWS');
  fireEvent.change(await screen.findByRole('textbox', { name: /Account name/i }), { target: { value: 'Shop' } });
  fireEvent.click(screen.getByRole('button', { name: i18n.t('account:addModal.confirmAdd') }));
  if (leaves) fireEvent.click(screen.getByRole('button', { name: 'Cancel' }));
  await act(async () => created.resolve());
  await screen.findByText(says);
  expect(router.state.location.pathname).toBe(to);
});

test('who comes back while an account is being connected and presses again gets that one, not a second', async () => {
  const created = Promise.withResolvers<void>();
  const { calls } = fakeEngine(async ({ method }) => {
    if (method === 'GET') return success({ defList: [{ name: 'AWS', credFields: [] }] });
    await created.promise;
    return success({ account: { id: 'a1' } });
  });
  const router = open('AWS');
  const add = () => fireEvent.click(screen.getByRole('button', { name: i18n.t('account:addModal.confirmAdd') }));
  fireEvent.change(await screen.findByRole('textbox', { name: /Account name/i }), { target: { value: 'Shop' } });
  add();
  await act(() => router.navigate('/accounts'));
  await act(() => router.navigate('/accounts/new'));
  add();
  await act(async () => created.resolve());
  await waitFor(() => expect(router.state.location.pathname).toBe('/accounts/a1'));
  expect(calls().filter(call => call.startsWith('PUT'))).toHaveLength(1);
});

test('a key that was copied from a chat is sent without the invisible characters around it', async () => {
  const sent: unknown[] = [];
  fakeEngine(async ({ method, body }) => {
    if (method === 'GET') {
      return success({ defList: [{ name: 'TencentCloud', credFields: [{ name: 'accessKey', required: true }] }] });
    }
    sent.push(body);
    return success({ account: { id: 'a1' } });
  });
  open('TencentCloud');
  fireEvent.change(await screen.findByRole('textbox', { name: /Account name/i }), { target: { value: 'Shop' } });
  const key = document.getElementById('credential-accessKey')!;
  fireEvent.change(key, { target: { value: '\u200BAKID7\u2060' } });
  fireEvent.click(screen.getByRole('button', { name: i18n.t('account:addModal.confirmAdd') }));
  await waitFor(() => expect(sent).toMatchObject([{ credential: { accessKey: 'AKID7' } }]));
});

test('manual entries are in the currency that the user reads amounts in, unless another is chosen', async () => {
  writeSettings({ currency: 'EUR' });
  const location = ['USD', 'CNY', 'EUR'].map(name => ({ name }));
  const { requests } = fakeEngine(({ method }) =>
    success(method === 'GET' ? { defList: [{ name: 'Custom', credFields: [], location }] } : { account: { id: 'a1' } }),
  );
  open('Custom');
  fireEvent.change(await screen.findByRole('textbox', { name: /Account name/i }), { target: { value: 'Coffee' } });
  expect(screen.getByRole('heading', { name: 'Currency' })).toBeTruthy();
  screen.getByText(/It can't be changed later/);
  expect(screen.queryByRole('heading', { name: 'Region' })).toBeNull();
  fireEvent.click(screen.getByRole('button', { name: i18n.t('account:addModal.confirmAdd') }));
  await screen.findByText('Added cloud account "Coffee"');
  expect(requests.find(({ method }) => method === 'PUT')?.body).toMatchObject({ location: 'EUR' });
});

test('a manual account whose creation had no answer is taken at the next attempt, not made twice', async () => {
  const accountList: object[] = [];
  const { calls } = fakeEngine(({ method, path }) => {
    if (path.endsWith('/types')) return success({ defList: [{ name: 'Custom', credFields: [] }] });
    if (method === 'GET') return success({ accountList });
    accountList.push({ id: 'a1', name: 'Coffee', type: 'CustomCloud' });
    throw new Error('The connection was lost');
  });
  const router = open('Custom');
  fireEvent.change(await screen.findByRole('textbox', { name: /Account name/i }), { target: { value: 'Coffee' } });
  const add = () => fireEvent.click(screen.getByRole('button', { name: i18n.t('account:addModal.confirmAdd') }));
  add();
  await screen.findByText('The connection was lost');
  add();
  await screen.findByText('Added cloud account "Coffee"');
  expect(calls().filter(call => call.startsWith('PUT'))).toHaveLength(1);
  expect(router.state.location.pathname).toBe('/accounts/a1');
});

test.each([
  { case: 'the next account leaves it alone', name: 'AWS China', key: 'other', removed: 0 },
  { case: 'other keys for it take its place', name: 'AWS', key: 'other', removed: 1 },
  { case: 'another name for it takes its place', name: 'Shop', key: 'first', removed: 1 },
])('after an account whose creation had no answer, $case', async ({ name, key, removed }) => {
  const accountList: { id: string; name: string; type: string }[] = [];
  const { calls } = fakeEngine(({ method, path, body }) => {
    const credFields = [{ name: 'accessKey', required: true, type: 'text' }];
    if (path.endsWith('/types')) return success({ defList: [{ name: 'AWS', credFields }] });
    if (method === 'GET') return success({ accountList });
    if (method === 'DELETE') return success({});
    accountList.push({ id: `a${accountList.length}`, name: (body as { name: string }).name, type: 'AWS' });
    if (accountList.length === 1) throw new Error('The connection was lost');
    return success({ account: accountList.at(-1) });
  });
  open('AWS');
  const fill = async (label: RegExp, value: string) =>
    fireEvent.change(await screen.findByLabelText(label), { target: { value } });
  const add = () => fireEvent.click(screen.getByRole('button', { name: i18n.t('account:addModal.confirmAdd') }));
  await fill(/Account name/i, 'AWS');
  await fill(/Access ?Key/i, 'first');
  add();
  await screen.findByText('The connection was lost');
  await fill(/Account name/i, name);
  await fill(/Access ?Key/i, key);
  add();
  await screen.findByText(`Added cloud account "${name}"`);
  expect(calls().filter(call => call.startsWith('DELETE'))).toHaveLength(removed);
});

test('a pasted export ARN is verified before the account is created', async () => {
  const arn = 'arn:aws:bcm-data-exports:us-east-1:1:export/costs';
  const credFields = ['accessKey', 'secretKey'].map(name => ({ name, required: true, type: 'text' }));
  const { requests } = fakeEngine(({ method, path }) => {
    if (path.endsWith('/types')) return success({ defList: [{ name: 'AWS', credFields }] });
    if (path.endsWith('/action')) return success({ data: { name: 'costs', arn, dataTable: 'CUR 2.0' } });
    return success(method === 'PUT' ? { account: { id: 'a1' } } : {});
  });
  const router = open('AWS');
  const fill = async (name: RegExp, value: string) =>
    fireEvent.change(await screen.findByLabelText(name), { target: { value } });
  await fill(/Account name/i, 'Shop');
  await fill(/Access ?Key/i, 'k');
  await fill(/Secret/i, 's');
  // A look elsewhere costs nothing that was typed.
  await act(() => router.navigate('/accounts'));
  await act(() => router.navigate('/accounts/new'));
  expect((await screen.findByLabelText<HTMLInputElement>(/Account name/i)).value).toBe('Shop');
  fireEvent.click(screen.getByRole('button', { name: i18n.t('account:awsSource.sourceModeArn') }));
  fireEvent.change(screen.getByRole('textbox', { name: /ARN/ }), { target: { value: ` ${arn} ` } });
  fireEvent.click(screen.getByRole('button', { name: i18n.t('account:addModal.confirmAdd') }));
  await screen.findByText('Added cloud account "Shop"');
  expect(requests.find(({ method }) => method === 'PUT')?.body).toMatchObject({ ext: { exportArn: arn } });
});
