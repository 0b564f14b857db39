import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import type { ComponentProps } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ApiRequest } from '#bridge/api.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { GrantDialog } from './GrantDialog.tsx';

const wholeOrganisation = {
  id: 'g1',
  targetType: 'unit',
  targetId: 'd1',
  attributes: { domainId: 'd1', unitId: '' },
} as const;

const reads: Record<string, object> = {
  '/v1/qan/prov/account': {
    accountList: [
      { id: 'a1', name: 'Shop', type: 'AWS' },
      { id: 'a2', name: 'Office', type: 'Azure' },
      { id: 'a3', name: 'Live', type: 'Agora', isFilterSupported: false },
    ],
  },
  '/v1/qan/domain': { domainList: [{ id: 'd1', name: 'Group' }] },
  '/v1/qan/rbac/users/r1': { rbacUser: { userAccesses: [wholeOrganisation] } },
  '/v1/qan/domain/d1/unit': { list: [{ id: 'u1', name: 'Commerce' }] },
};

function open(
  props: Partial<ComponentProps<typeof GrantDialog>>,
  write: (request: ApiRequest) => Promise<object> = async () => ({}),
) {
  const isWrite = ({ path, method }: ApiRequest) => method !== 'GET' && path.includes('/rbac/');
  const engine = fakeEngine(request => (isWrite(request) ? write(request) : success(reads[request.path] ?? {})));
  const [onGranted, onClose] = [vi.fn(), vi.fn()];
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <GrantDialog
          recipient={{ kind: 'team', rbacTeamId: 't1', label: 'Finance' }}
          onGranted={onGranted}
          onClose={onClose}
          {...props}
        />
      </ToastProvider>
    </QueryClientProvider>,
  );
  return { onGranted, onClose, writes: () => engine.requests.filter(isWrite) };
}

const press = (name: string | RegExp) => userEvent.click(screen.getByRole('button', { name }));

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

test('a new grant is sent once; refused, the dialog keeps what was picked', async () => {
  let answer: (response: object) => void;
  const { onGranted, onClose, writes } = open({}, () => new Promise(resolve => (answer = resolve)));
  const grant = screen.getByRole<HTMLButtonElement>('button', { name: 'Grant' });
  expect(grant.disabled).toBe(true);
  await press('Cloud account');
  await userEvent.click(await screen.findByRole('button', { name: /Office/ }));
  await userEvent.dblClick(grant);
  const body = { rbacTeamId: 't1', role: 'viewer', targetType: 'account', targetId: 'a2', attributes: {} };
  expect(writes()).toEqual([expect.objectContaining({ method: 'POST', path: '/v1/qan/rbac/teams/t1/access', body })]);

  answer!({ status: 409, data: { code: 409, error: { message: 'Shared already' } } });
  await screen.findByText('Shared already');
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.click(grant);
  answer!({});
  await waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  expect(onGranted).toHaveBeenCalledOnce();
});

test('the share of a whole organisation becomes that of one cost centre', async () => {
  const { writes } = open({
    recipient: { kind: 'user', rbacUserId: 'r1', userId: 'u', label: 'Mei' },
    editing: wholeOrganisation,
  });
  expect(screen.queryByRole('radio')).toBeNull();
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Pick an organization' }).disabled).toBe(true);
  await userEvent.click(screen.getByRole('checkbox', { name: /Share all/ }));
  await press('Cost center');
  await userEvent.click(await screen.findByRole('button', { name: /Commerce/ }));
  await press('Save');
  const attributes = { domainId: 'd1', unitId: 'u1' };
  expect(writes()).toEqual([
    expect.objectContaining({
      method: 'PUT',
      path: '/v1/qan/rbac/users/r1/access',
      body: { id: 'g1', rbacUserId: 'r1', userId: 'u', targetType: 'unit', targetId: 'u1', attributes },
    }),
  ]);
});

test('of an account whose bills can’t be filtered no part is offered: all of it would be shared', async () => {
  open({});
  await press('Cloud account');
  await userEvent.click(await screen.findByRole('button', { name: /Live/ }));
  expect(screen.getByRole<HTMLInputElement>('checkbox').disabled).toBe(true);
  expect(screen.getByText('Filtering is not supported for this account')).toBeTruthy();
});
