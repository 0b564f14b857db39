import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import type { RbacUser } from '#page/api/SharingService.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { UsersPanel } from './UsersPanel.tsx';

const USERS = '/v1/qan/rbac/users';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
  vi.useFakeTimers();
  return () => void vi.useRealTimers();
});

const pass = (time: number) => act(() => vi.advanceTimersByTimeAsync(time));

/** An engine that knows mei@x.io and, after a while, refuses everybody else. */
async function open() {
  const users: RbacUser[] = [{ rbacUserId: 'r1', userId: 'u1', userName: 'Tomas', userEmail: 'Tomas@x.io' }];
  const fake = fakeEngine(async ({ method, path, body }) => {
    if (method === 'GET') return success(path === USERS ? { rbacUsers: [...users] } : {});
    const { userEmail } = body as { userEmail: string };
    if (userEmail !== 'mei@x.io') {
      await new Promise(resolve => setTimeout(resolve, 1000));
      return { status: 404, data: { code: 1, error: { message: 'User not found' } } };
    }
    const added = { rbacUserId: 'r2', userId: 'u2', userEmail };
    users.push(added);
    return success({ rbacUser: added });
  });
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <UsersPanel />
      </ToastProvider>
    </QueryClientProvider>,
  );
  await pass(0);
  const field = screen.getByRole<HTMLInputElement>('textbox');
  const type = (value: string) => fireEvent.change(field, { target: { value } });
  const asked = () =>
    fake.requests.flatMap(({ method, body }) => (method === 'POST' ? [(body as { userEmail: string }).userEmail] : []));
  return { field, type, asked };
}

test('whoever has the typed address is added, once the user stops typing', async () => {
  const { field, type, asked } = await open();
  for (const text of ['tomas@X.io', 'mei@x', 'mei lin@x.io']) {
    type(text);
    await pass(700);
  }
  type('mei@x.i');
  await pass(500);
  type('mei@x.io');
  await pass(599);
  expect(asked()).toEqual([]);
  await pass(1);
  expect(asked()).toEqual(['mei@x.io']);
  expect(screen.getByText('Looking up the user…')).not.toBeNull();
  await pass(600);
  expect(screen.getByText('User added')).not.toBeNull();
  expect(field.value).toBe('');
  await pass(1);
  const added = within(screen.getAllByRole('listitem')[1]!);
  expect(added.getAllByText('mei@x.io')).not.toEqual([]);
});

test('a refusal concerns the address that was asked for, which is asked for again only when it is typed anew', async () => {
  const { type, asked } = await open();
  type('a@x.io');
  await pass(700);
  type('b@x.io');
  await pass(1000);
  expect(screen.queryByText('User not found')).toBeNull();
  await pass(1600);
  expect(asked()).toEqual(['a@x.io', 'b@x.io']);
  expect(screen.getByText('User not found')).not.toBeNull();
  await pass(5000);
  expect(asked()).toHaveLength(2);
  type('b@x.i');
  type('b@x.io');
  await pass(600);
  expect(asked()).toEqual(['a@x.io', 'b@x.io', 'b@x.io']);
});
