import { QueryClient, QueryClientProvider, useQuery } from '@tanstack/react-query';
import { act, cleanup, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { writeSettings } from '#page/config/settingsStorage.ts';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { AuthProvider, useAuth } from './context/AuthContext.tsx';
import { PanesProvider, usePanes } from './context/PanesContext.tsx';
import { useWorkspace, WorkspaceProvider } from './context/WorkspaceContext.tsx';
import { useCacheOfOneUser } from './useCacheOfOneUser.ts';

function Page() {
  const { data } = useQuery({ queryKey: ['owner'], queryFn: () => window.qan.workspace.getLastUsed() });
  const paths = usePanes().groups.flatMap(({ tabs }) => tabs.map(({ path }) => path));
  return <p>{`${data ?? 'waiting'} ${paths.join(' ')}`}</p>;
}
function Layout() {
  useCacheOfOneUser();
  return useAuth().isAuthenticated ? <Page /> : null;
}
const Frame = () =>
  useWorkspace().loading ? null : (
    <PanesProvider>
      <Layout />
    </PanesProvider>
  );

/** The window of a program that somebody has signed in to. */
async function openWindow(user: () => string) {
  const host = fakeBridge({
    'workspace.list': [{ id: 'local', name: 'x', type: 'local' }],
    'workspace.getActive': 'local',
    'workspace.getLastUsed': user,
    'workspace.sessions': [],
    'auth.waitBootstrap': { status: 'success' },
    'auth.getToken': { accessToken: 'a', refreshToken: 'r' },
    'api.request': () => ({ status: 200, data: { data: { user: { id: user(), language: 'zh' } } } }),
  });
  window.qan = host.qan;
  // Answers stay fresh for ever: what is shown to the second user can't be a late refresh.
  const client = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity } } });
  await act(async () => {
    render(
      <QueryClientProvider client={client}>
        <WorkspaceProvider>
          <AuthProvider>
            <Frame />
          </AuthProvider>
        </WorkspaceProvider>
      </QueryClientProvider>,
    );
  });
  return host;
}

test('a renewed session keeps what was read; who signs in newly has their own, from the first page on', async () => {
  writeSettings({ tabs: ['/budgets', '/bills'] });
  let user = 'mara';
  const host = await openWindow(() => user);
  expect(await screen.findByText('mara /budgets /bills')).toBeTruthy();
  const reads = () => host.calls.filter(([method]) => method === 'workspace.getLastUsed').length;
  const before = reads();
  const signInAgain = () => act(async () => host.push('auth.onBootstrapChanged', { status: 'success' }));
  await act(async () => host.push('auth.onTokenCleared', 'refused'));
  await signInAgain();
  expect([screen.getByText('mara /budgets /bills').isConnected, reads()]).toEqual([true, before]);

  user = 'leon';
  await signInAgain();
  expect(await screen.findByText('leon /')).toBeTruthy();
});

test('whoever signs in after a restart has their own tabs, too', async () => {
  writeSettings({ paneGroups: undefined, tabs: ['/budgets', '/bills'], tabsOf: undefined });
  await openWindow(() => 'mara');
  expect(await screen.findByText('mara /budgets /bills')).toBeTruthy();
  cleanup();
  await openWindow(() => 'mara');
  expect(await screen.findByText('mara /budgets /bills')).toBeTruthy();
  cleanup();
  await openWindow(() => 'leon');
  expect(await screen.findByText('leon /')).toBeTruthy();
});
