import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { GrantContext } from '#page/api/GrantContext.tsx';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { BillDownloadModal } from './BillDownloadModal.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

const shared = { accountId: 'a2', accountName: 'Lab', accountType: 'AWS', currency: 'EUR', rbacAccessId: 'rta-1' };

const unit = { id: '', domainId: 'org', domainName: 'Lab group', rbacAccessId: 'rta-1' };

function open(
  outcome: object,
  own = [{ id: 'a1', name: 'Shop', type: 'AWS', groups: ['tag'], defaultGroupBy: 'tag' }],
  { accountId, grant, readsShared = true }: { accountId?: string; grant?: string; readsShared?: boolean } = {},
) {
  const { files } = fakeEngine(({ path }) => {
    if (path.endsWith('/prov/account')) return success({ accountList: own });
    if (path.endsWith('/domain')) return { status: 500, data: { error: { message: 'No organisations now' } } };
    if (path.endsWith('/shared/targets')) {
      if (!readsShared) return { status: 500, data: { error: { message: 'No shares now' } } };
      return success({
        teamTargetsList: [{ teamId: 't1', teamName: 'Review', sharedAccounts: [shared], sharedUnits: [unit] }],
      });
    }
    if (path.includes('/tag/keys')) return success({ keys: ['team'] });
    if (path.includes('/group/keys')) return success({ keys: [{ key: 'Compute' }] });
    return success({});
  });
  const save = window.qan.bills.exportBillExcel;
  Object.assign(window.qan.bills, {
    exportBillExcel: async (request: Parameters<typeof save>[0]) => {
      await save(request);
      return outcome;
    },
  });
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <GrantContext value={{ rbacAccessId: grant, isShared: grant !== undefined }}>
          <BillDownloadModal
            open
            onClose={() => {}}
            month="2024-05"
            {...(accountId && { accountId, currency: 'JPY' })}
          />
        </GrantContext>
      </ToastProvider>
    </QueryClientProvider>,
  );
  return files;
}

const download = async () => fireEvent.click(await screen.findByRole('button', { name: 'Download' }));

test('an account that is grouped by tags is downloaded by its first one', async () => {
  const files = open({ ok: true, filePath: '/home/shop.xlsx' });
  await screen.findByText('Tag · team');
  await download();
  // How it went is told, though another account is chosen meanwhile.
  fireEvent.click(screen.getByRole('button', { name: 'Select a cloud account' }));
  fireEvent.click(await screen.findByText('Lab'));
  expect(await screen.findByText('Saved to /home/shop.xlsx')).toBeTruthy();
  expect(files).toMatchObject([
    { path: expect.stringMatching(/account\/a1\/bill\/excel\?month=2024-05.*tag%3A%3Ateam/) },
  ]);
});

test('what a team shares is read under its grant, and a failure says why', async () => {
  const files = open({ ok: false, error: 'Export failed (HTTP 500)' }, []);
  await screen.findByText('a2');
  await download();
  expect((await screen.findByRole('alert')).textContent).toBe('Export failed (HTTP 500)');
  expect(files).toMatchObject([{ headers: { 'X-Rbac-Access-ID': 'rta-1' } }]);

  fireEvent.mouseDown(screen.getByRole('tab', { name: 'Cost allocation' }), { button: 0 });
  // The organisation that the team shares isn't taken for the user's own.
  await screen.findByRole('button', { name: 'Retry' });
  expect(screen.queryByText('Lab group')).toBeNull();

  fireEvent.mouseDown(screen.getByRole('tab', { name: 'All cloud accounts' }), { button: 0 });
  expect(screen.getByRole('button', { name: 'Shared with me' }).hasAttribute('disabled')).toBe(true);
  fireEvent.click(screen.getByRole('button', { name: 'My teams' }));
  await download();
  await screen.findByRole('alert');
  expect(files.at(-1)).toMatchObject({
    body: { month: '2024-05', toCurrency: 'EUR', teamShareOnly: { enabled: true, teamId: 't1' } },
  });
});

test('an account that is owned and shared is downloaded as its view shows it', async () => {
  const own = [{ id: 'a2', name: 'Lab', type: 'AWS', groups: [], defaultGroupBy: 'total' }];
  const files = open({ ok: true }, own, { accountId: 'a2', grant: 'rta-1' });
  await download();
  expect(files).toMatchObject([{ path: expect.stringContaining('JPY'), headers: { 'X-Rbac-Access-ID': 'rta-1' } }]);
});

test('the usage of one service can be downloaded', async () => {
  const files = open({ ok: true });
  fireEvent.mouseDown(await screen.findByRole('tab', { name: 'Usage details' }), { button: 0 });
  fireEvent.click(await screen.findByRole('combobox', { name: 'Service' }));
  fireEvent.click(await screen.findByRole('option', { name: 'Compute' }));
  await download();
  expect(files).toMatchObject([{ path: expect.stringContaining('serviceName=Compute') }]);
});

test.each([{ own: undefined }, { own: [] }])(
  'shares that could not be read are no empty list: own $own',
  async given => {
    open({ ok: true }, given.own, { readsShared: false });
    expect(await screen.findByText('Shared with me')).toBeTruthy();
    expect(screen.getByRole('button', { name: 'Retry' })).toBeTruthy();
    expect(screen.queryByText(/^No cloud accounts/)).toBeNull();
  },
);
