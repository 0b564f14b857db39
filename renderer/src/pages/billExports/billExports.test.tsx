import { QueryClientProvider } from '@tanstack/react-query';
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ApiRequest } from '#bridge/api.ts';
import type { BillExportConfig, BillExportDraft } from '#page/api/BillExportService.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { unstored } from '#page/api/unstored.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { BillExportsPage } from './BillExportsPage.tsx';
import { BillExportTab } from './BillExportTab.tsx';

const ROOT = '/v1/qan/export/bill';
const accounts = [
  { id: 'a1', name: 'Shop', type: 'AlibabaCloud' },
  { id: 'a2', name: 'Lab', type: 'GCP' },
];
const KEY = { provider: 'AWS', accessKey: 'key', secretKey: ' old ' };
const PLACE = { region: 'eu', bucket: 'bills', filePrefix: '', folderName: '' };
const bucket = (id: string, name: string, accountIds: string[]): BillExportConfig => ({
  id,
  name,
  ...KEY,
  ...PLACE,
  accountIds,
});

let configs: BillExportConfig[];

beforeEach(async () => {
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(1200);
  queryClient.clear();
  unstored.clear();
  configs = [bucket('b1', 'Archive', ['gone', 'a1', 'a2']), bucket('b2', 'Audit', []), bucket('b3', 'Spare', ['a1'])];
  await i18n.changeLanguage('en');
});

/** An engine that keeps configurations, unless it is told to answer a call otherwise. */
function open(address: string, answer: (request: ApiRequest) => object | undefined = () => undefined) {
  const engine = fakeEngine(request => {
    const { method, path, body } = request;
    const own = answer(request);
    if (own) return own;
    if (path === '/v1/qan/prov/account') return success({ accountList: accounts });
    if (path === '/v1/qan/prov/account/a1') return success({ account: accounts[0] });
    if (path.endsWith('/files')) return success({});
    const { pathname, searchParams } = new URL(path, 'http://engine');
    const id = pathname.slice(ROOT.length + 1);
    if (method === 'GET') {
      const accountId = searchParams.get('accountId');
      return success({ billExportList: configs.filter(each => !accountId || each.accountIds?.includes(accountId)) });
    }
    if (method === 'PUT') configs.push({ ...(body as BillExportDraft), id: 'new' });
    if (method === 'POST') configs = configs.map(each => (each.id === id ? { ...each, ...(body as object) } : each));
    return success({ billExport: configs.find(each => each.id === (id || 'new')) });
  });
  const router = createMemoryRouter(
    [
      { path: '/bill-exports', element: <BillExportsPage /> },
      { path: '/account/:accountId', element: <BillExportTab /> },
    ],
    { initialEntries: [address] },
  );
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <RouterProvider router={router} />
      </ToastProvider>
    </QueryClientProvider>,
  );
  const writes = () =>
    engine.requests
      .filter(({ method, path }) => method !== 'GET' && !path.endsWith('/files'))
      .map(({ method, path, body }) => [`${method} ${path.replace(ROOT, '')}`, body] as const);
  return { ...engine, router, writes };
}

const dialog = () => within(screen.getByRole('dialog'));
const press = (name: string | RegExp) => fireEvent.click(dialog().getByRole('button', { name }));
const type = (label: RegExp, value: string) => fireEvent.change(dialog().getByLabelText(label), { target: { value } });
const rowOf = async (name: string) => (await screen.findByText(name)).closest('tr')!;
const refused = { status: 400, data: { code: 400, error: { message: 'No such account' } } };

test('a new configuration whose accounts could not be linked is not created a second time', async () => {
  let failing = true;
  const { writes } = open('/bill-exports', ({ method }) => (method === 'POST' && failing ? refused : undefined));
  fireEvent.click((await screen.findAllByRole('button', { name: 'Add bucket' }))[0]!);
  const save = dialog().getByRole<HTMLButtonElement>('button', { name: 'Save' });
  type(/^Name/, 'Tax');
  type(/^Region/, 'eu-1');
  type(/^Bucket/, ' bills ');
  type(/^File prefix/, 'raw/');
  type(/^Access Key/, 'k');
  type(/^Secret Key/, '  ');
  expect(save.disabled).toBe(true);
  type(/^Secret Key/, 's');
  fireEvent.change(dialog().getByPlaceholderText('Search accounts…'), { target: { value: 'ALIBABA cloud' } });
  expect(dialog().queryByText('Lab')).toBeNull();
  fireEvent.click(dialog().getByRole('checkbox', { name: /Shop/ }));
  press(/Permissions/);
  expect(dialog().getByText(/"acs:oss:oss-eu-1:\*:bills\/\*"/)).toBeTruthy();

  fireEvent.click(save);
  expect(await dialog().findByText('No such account')).toBeTruthy();
  failing = false;
  type(/^File prefix/, '');
  fireEvent.click(save);
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  const fields = { name: 'Tax', provider: 'AlibabaCloud', accessKey: 'k', secretKey: 's', region: 'eu-1' };
  const draft = { ...fields, bucket: 'bills', filePrefix: 'raw/', folderName: '' };
  const linked = { ...draft, accountIds: ['a1'] };
  expect(writes()).toEqual([
    ['PUT ', draft],
    ['POST /new', linked],
    ['POST /new', { ...linked, filePrefix: '' }],
  ]);
  expect(await screen.findByText('Tax')).toBeTruthy();
});

test('the list names the first account of each configuration, and all of them on request', async () => {
  open('/bill-exports');
  const row = within(await rowOf('Archive'));
  expect(row.getByText('gone')).toBeTruthy();
  fireEvent.click(row.getByRole('button', { name: 'View all +2' }));
  expect(
    dialog()
      .getAllByRole('listitem')
      .map(item => item.textContent),
  ).toEqual(['gonegone', 'Shopa1', 'Laba2']);
  expect(within(await rowOf('Audit')).getAllByText('—')).toHaveLength(2);
  expect(within(await rowOf('Spare')).queryByRole('button', { name: /View all/ })).toBeNull();
});

test('a deletion and a read that fail say so in their place', async () => {
  open('/bill-exports', ({ method }) => (method === 'DELETE' ? refused : undefined));
  const actions = within(await rowOf('Audit')).getByRole('button', { name: 'More actions' });
  fireEvent.keyDown(actions, { key: 'Enter' });
  fireEvent.click(await screen.findByRole('menuitem', { name: 'Delete' }));
  press('Delete');
  expect(await dialog().findByText('No such account')).toBeTruthy();
  cleanup();
  queryClient.clear();

  let failing = true;
  open('/account/a1', ({ path }) => (failing && path.startsWith(ROOT) ? refused : undefined));
  fireEvent.click(await screen.findByRole('button', { name: 'Retry' }));
  expect(screen.queryByText('No export configs')).toBeNull();
  failing = false;
  fireEvent.click(await screen.findByRole('button', { name: 'Retry' }));
  expect(await screen.findByRole('button', { name: /Bucket ?Archive/ })).toBeTruthy();
});

test('an account is attached without undoing what others have changed since', async () => {
  const { writes } = open('/account/a1');
  expect(await screen.findByRole('button', { name: /Bucket ?Archive/ })).toBeTruthy();
  fireEvent.click(screen.getByRole('button', { name: 'Attach bucket' }));
  await dialog().findByText('Audit');
  configs[1]!.secretKey = ' new ';
  press('Attach');
  expect(await screen.findByText('Account attached to bucket')).toBeTruthy();
  const { id: _, ...stored } = configs[1]!;
  expect(writes()).toEqual([['POST /b2', { ...stored, secretKey: ' new ', accountIds: ['a1'] }]]);
  press('Close');
  expect(await screen.findByRole('button', { name: /Bucket ?Audit/ })).toBeTruthy();
});

test('a bucket is renamed without undoing what others have changed since', async () => {
  open('/bill-exports');
  const actions = within(await rowOf('Audit')).getByRole('button', { name: 'More actions' });
  fireEvent.keyDown(actions, { key: 'Enter' });
  fireEvent.click(await screen.findByRole('menuitem', { name: 'Edit' }));
  configs = configs.map(each => (each.id === 'b2' ? { ...each, region: 'us', accountIds: ['a2'] } : each));
  fireEvent.change(dialog().getByLabelText(/^Name/), { target: { value: 'Auditors' } });
  press('Save');
  await waitFor(() => expect(configs[1]).toMatchObject({ name: 'Auditors', region: 'us', accountIds: ['a2'] }));
});

test('a listing that never ends is read up to its 2000th file, and searched as a whole', async () => {
  const page = (nextToken: string) =>
    Array.from({ length: 100 }, (_, index) => ({
      key: `raw/${nextToken}/${index}.csv`,
      billExportId: 'b1',
      size: 1536,
    }));
  const { requests } = open('/account/a1', ({ path, body }) => {
    if (!path.endsWith('/files')) return undefined;
    const { nextToken } = body as { nextToken: string };
    return success({ billExportFileList: page(nextToken), nextToken: `${Number(nextToken) + 1 || 1}` });
  });
  expect(await screen.findByText('1–10 / 2000')).toBeTruthy();
  const asked = requests.filter(({ path }) => path.endsWith('/files')).map(({ body }) => body);
  const tokens = ['qan-first', ...Array.from({ length: 19 }, (_, index) => `${index + 1}`)];
  expect(asked).toEqual(tokens.map(nextToken => ({ pageCount: 100, nextToken, prefix: '', accountId: 'a1' })));
  fireEvent.change(screen.getByPlaceholderText('Search files…'), { target: { value: 'raw/19/99' } });
  expect(await screen.findByText('1–1 / 1')).toBeTruthy();
  expect(screen.getByText('1.5 KB')).toBeTruthy();
});

test('a download tells where the file went, and why there is none', async () => {
  const file = { key: 'raw/a1/2024-05.csv', billExportId: 'b1', size: 'abc' };
  let url: object = success({ url: 'https://bucket.test/x?sign=1' });
  open('/account/a1', ({ path }) => {
    if (path.endsWith('/files')) return success({ billExportFileList: [file] });
    return path === `${ROOT}/b1/files/url?fileKey=raw%2Fa1%2F2024-05.csv` ? url : undefined;
  });
  const downloadExternalFile = vi.fn(async (): Promise<object> => ({ ok: false, canceled: true }));
  Object.assign(window.qan.bills, { downloadExternalFile });
  const download = async () => fireEvent.click(await screen.findByRole('button', { name: 'Download' }));
  const free = () => waitFor(() => expect(screen.queryByText('Downloading…')).toBeNull());

  await download();
  await free();
  expect(downloadExternalFile).toHaveBeenCalledWith({
    url: 'https://bucket.test/x?sign=1',
    dialogTitle: 'Save the raw bill file',
    defaultFilename: '2024-05.csv',
  });
  expect([screen.queryByRole('alert'), screen.queryByText('Downloaded')]).toEqual([null, null]);
  downloadExternalFile.mockResolvedValue({ ok: true, filePath: '/home/me/2024-05.csv' });
  await download();
  expect(await screen.findByText('Downloaded')).toBeTruthy();
  url = refused;
  await download();
  expect((await screen.findByRole('alert')).textContent).toBe('No such account');
  expect(screen.queryByText('Downloaded')).toBeNull();
});
