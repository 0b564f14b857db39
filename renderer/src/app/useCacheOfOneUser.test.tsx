/*
 * Checks that cached answers outlive a renewed session of the same user but not a change of user.
 * The fake host answers for whoever `user` names, and its pushed events clear the token and sign
 * in again.
 */
import { QueryClient, QueryClientProvider, useQuery } from '@tanstack/react-query';
import { act, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { AuthProvider, useAuth } from './context/AuthContext.tsx';
import { WorkspaceProvider } from './context/WorkspaceContext.tsx';
import { useCacheOfOneUser } from './useCacheOfOneUser.ts';

function Page() {
  // The key names no user, so an answer left in the cache would be shown to the next one as well.
  const { data } = useQuery({ queryKey: ['owner'], queryFn: () => window.qan.workspace.getLastUsed() });
  return <p>{data ?? 'waiting'}</p>;
}
/**
 * Draws the page only when signed in, so its query can't run before.
 */
function Layout() {
  useCacheOfOneUser();
  return useAuth().isAuthenticated ? <Page /> : null;
}

test('a renewed session keeps what was read; who signs in newly reads their own data, from the first page on', async () => {
  // Read anew by the host's answers at each call: changing it switches both the signed-in user and
  // the data.
  let user = 'mara';
  const host = fakeBridge({
    'workspace.list': [{ id: 'local', name: 'x', type: 'local' }],
    'workspace.getActive': 'local',
    'workspace.getLastUsed': () => user,
    'workspace.sessions': [],
    'auth.waitBootstrap': { status: 'success' },
    'auth.getToken': { accessToken: 'a', refreshToken: 'r' },
    'api.request': () => ({ status: 200, data: { data: { user: { id: user, language: 'zh' } } } }),
  });
  window.qan = host.qan;
  // Answers stay fresh for ever: what is shown to the second user can't be a late refresh.
  const client = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity } } });
  await act(async () => {
    render(
      <QueryClientProvider client={client}>
        <WorkspaceProvider>
          <AuthProvider>
            <Layout />
          </AuthProvider>
        </WorkspaceProvider>
      </QueryClientProvider>,
    );
  });
  expect(await screen.findByText('mara')).toBeTruthy();
  const reads = () => host.calls.filter(([method]) => method === 'workspace.getLastUsed').length;
  // Taken after the first answer is on screen, so any further read would show up as a difference.
  const before = reads();
  const signInAgain = () => act(async () => host.push('auth.onBootstrapChanged', { status: 'success' }));
  await act(async () => host.push('auth.onTokenCleared', 'refused'));
  await signInAgain();
  // The same count proves that the name came from the cache and was not fetched again.
  expect([screen.getByText('mara').isConnected, reads()]).toEqual([true, before]);

  // No token is cleared this time: the new user's id alone has to make the old answer go.
  user = 'leon';
  await signInAgain();
  expect(await screen.findByText('leon')).toBeTruthy();
});
