/*
 * Drives the share dialog for account a1 against a fake engine: listing holders, sharing with a
 * new address and telling why a request failed. The helper open renders the dialog and takes a set
 * of requests that are to fail; a test can empty that set later to let a retry through. Writes are
 * collected apart from reads, so their order and bodies can be compared.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { TabsContext, type TabsContextValue } from '#page/app/context/TabsContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { ShareAccountDialog } from './ShareAccountDialog.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

const grant = (id: string, targetId: string, attributes = {}) => ({ id, targetType: 'account', targetId, attributes });
/**
 * Keyed by the path after /v1/qan/rbac/. Tomas holds a1 himself through g1, while g2 is for
 * another account and g3 comes from his team, so he should get one row; Finance gets its own row
 * for g3.
 */
const ANSWERS: Record<string, object> = {
  users: {
    rbacUsers: [
      {
        rbacUserId: 'r1',
        userId: 'u1',
        userName: 'Tomas',
        userEmail: 'tomas@x.io',
        userAccesses: [grant('g1', 'a1', { tag: { key: 'team', values: ['shop'] } }), grant('g2', 'a2')],
        teamAccesses: [{ ...grant('g3', 'a1'), rbacTeamId: 't1' }],
        teams: [{ rbacTeamId: 't1', teamName: 'Finance' }],
      },
    ],
  },
  teams: {
    rbacTeamSummaries: [
      { rbacTeamId: 't1', teamName: 'Finance', memberCount: 1, accessCount: 1 },
      { rbacTeamId: 't2', teamName: 'Idle', teamDesc: 'Auditors', memberCount: 1, accessCount: 0 },
    ],
  },
  'teams/t1': { rbacTeam: { rbacTeamId: 't1', teamName: 'Finance', access: [grant('g3', 'a1')] } },
};

function open(broken: Set<string>, { message = 'Busy' } = {}) {
  const fake = fakeEngine(({ method, path, body }) => {
    const call = path.replace('/v1/qan/rbac/', '');
    // Looked up at the time of each request, with keys such as 'GET users', so clearing the set
    // takes effect at once.
    if (broken.has(`${method} ${call}`)) return { status: 500, data: { code: 1, error: { message } } };
    if (method === 'GET') return success(ANSWERS[call] ?? {});
    // Adding a user echoes the posted address with the ids r9 and u9, which the following access
    // request must carry.
    return success(call === 'users' ? { rbacUser: { rbacUserId: 'r9', userId: 'u9', ...(body as object) } } : {});
  });
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <TabsContext value={{ open: vi.fn() } as unknown as TabsContextValue}>
          <ShareAccountDialog account={{ id: 'a1', name: 'Shop' }} onClose={vi.fn()} />
        </TabsContext>
      </ToastProvider>
    </QueryClientProvider>,
  );
  const writes = () => fake.requests.filter(({ method, path }) => method !== 'GET' && path.includes('/rbac/'));
  return { ...fake, writes };
}

test('people and teams that hold the account are listed; what could not be read is not taken for nobody', async () => {
  const broken = new Set(['GET users', 'GET teams/t1']);
  const { calls } = open(broken);
  const retry = await screen.findByRole('button', { name: 'Retry' });
  // With the people and one team unread, an empty list must not be presented as nobody having the
  // account.
  expect(screen.queryByText(/isn't shared with anyone/)).toBeNull();
  broken.clear();
  fireEvent.click(retry);
  await screen.findByText('Finance');
  // The texts of a row run together: mark, name, address, kind and, for a narrowed grant, Partial
  // data.
  expect(screen.getAllByRole('listitem').map(row => row.textContent)).toEqual([
    'TTomastomas@x.ioShare to usersPartial data',
    'FinanceShare to teams',
  ]);
  expect(screen.getByTitle('team: shop').textContent).toBe('Partial data');
  // Idle has an accessCount of 0, so its grants are not fetched.
  expect(calls()).not.toContain('GET /v1/qan/rbac/teams/t2');
});

test('a new address is added and gets the share, also when the share itself fails at first', async () => {
  const broken = new Set(['POST users/r9/access']);
  const { writes } = open(broken);
  fireEvent.click(await screen.findByRole('button', { name: 'Share with a user / team' }));
  const field = await screen.findByRole('textbox');
  // Both lists should be there before typing, as the offer of a new address depends on who is
  // already known.
  await screen.findByText('tomas@x.io');
  await screen.findByText('Auditors');
  fireEvent.change(field, { target: { value: 'Mei@x.io' } });
  fireEvent.click(await screen.findByRole('button', { name: 'Add new user Mei@x.io' }));
  const share = screen.getByRole('button', { name: 'Share' });
  // A part of which nothing is named yet would be the whole.
  const part = screen.getByRole('checkbox');
  fireEvent.click(part);
  expect(share).toHaveProperty('disabled', true);
  fireEvent.click(part);
  fireEvent.click(share);
  await screen.findByText('Busy');
  broken.clear();
  await waitFor(() => expect(share).toHaveProperty('disabled', false));
  fireEvent.click(share);
  await screen.findByText('Shared with Mei@x.io');
  const access = { userId: 'u9', rbacUserId: 'r9', targetType: 'account', targetId: 'a1', attributes: {} };
  // The failed share leaves the recipient a new address, so the second press sends the user and
  // the access again: four writes in all.
  expect(writes().map(({ body }) => body)).toEqual([
    { userEmail: 'Mei@x.io' },
    access,
    { userEmail: 'Mei@x.io' },
    access,
  ]);
  await screen.findByText('Current shares');
});

test('why an address was refused is told in the user’s language', async () => {
  await i18n.changeLanguage('de');
  // The engine answers in English; the German text expected below shows that the message is
  // translated on the page.
  open(new Set(['POST users']), { message: 'User not found' });
  fireEvent.click(await screen.findByRole('button', { name: 'Für Benutzer / Team freigeben' }));
  fireEvent.change(await screen.findByRole('textbox'), { target: { value: 'mei@x.io' } });
  fireEvent.click(await screen.findByRole('button', { name: /mei@x\.io/ }));
  fireEvent.click(screen.getByRole('button', { name: 'Freigeben' }));
  await screen.findByText('Benutzer nicht gefunden');
});
