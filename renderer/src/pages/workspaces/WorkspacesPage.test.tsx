import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import { MemoryRouter, Route, Routes } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { queryClient } from '#page/api/queryClient.ts';
import { AuthProvider } from '#page/app/context/AuthContext.tsx';
import { WorkspaceProvider } from '#page/app/context/WorkspaceContext.tsx';
import { ConfirmProvider } from '#page/components/useConfirm.tsx';
import { i18n } from '#page/config/i18n.ts';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { WorkspacesPage } from './WorkspacesPage.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

const remote = {
  id: 'remote',
  name: 'Fernhill',
  type: 'remote',
  baseUrl: 'https://fernhill.test',
  consoleUrl: 'https://fernhill.test',
  proxy: { kind: 'ssh', host: 'bastion', port: 22, username: 'ops', sshAuth: 'key', sshKeyPath: '~/.ssh/id' },
};

async function open(path: string, answers: Record<string, unknown> = {}) {
  const host = fakeBridge({
    'workspace.list': [{ id: 'local', name: 'x', type: 'local' }, remote],
    'workspace.getActive': '',
    'workspace.getLastUsed': 'local',
    'workspace.sessions': [],
    'workspace.setActive': false,
    'workspace.fetchMeta': { user: null, needsLogin: true },
    'workspace.proxyFlags': { hasPassword: false, hasPassphrase: false, hasKeyContent: true },
    ...answers,
  });
  window.qan = host.qan;
  await act(async () => {
    render(
      <QueryClientProvider client={queryClient}>
        <ConfirmProvider>
          <WorkspaceProvider>
            <AuthProvider>
              <MemoryRouter initialEntries={[path]}>
                <Routes>
                  <Route index element="home" />
                  <Route path="workspaces" element={<WorkspacesPage />} />
                  <Route path="workspaces/:workspaceId" element={<WorkspacesPage />} />
                </Routes>
              </MemoryRouter>
            </AuthProvider>
          </WorkspaceProvider>
        </ConfirmProvider>
      </QueryClientProvider>,
    );
  });
  return host;
}
const button = (name: string) => screen.getByRole('button', { name });
const press = (name: string) => act(async () => fireEvent.click(button(name)));
const type = (label: string, value: string) => fireEvent.change(screen.getByLabelText(label), { target: { value } });
const enabled = (...names: string[]) => names.filter(name => !(button(name) as HTMLButtonElement).disabled);
const callsOf = (host: Awaited<ReturnType<typeof open>>, method: string) =>
  host.calls.filter(([called]) => called === method).map(([, ...args]) => args);

const local = { 'workspace.getActive': 'local', 'auth.waitBootstrap': { status: 'success' } };
const signedIn = {
  'auth.getToken': { accessToken: 'a', refreshToken: 'r' },
  'api.request': { status: 200, data: { data: { user: { id: '7', language: 'en' } } } },
};
test.each([
  { case: 'works', answers: { ...local, ...signedIn, 'localEngine.getStatus': { phase: 'running' } }, says: 'Running' },
  {
    case: 'ended by itself',
    answers: { ...local, ...signedIn, 'localEngine.getStatus': { phase: 'error' } },
    says: 'Failed to start',
    leadsOn: 'Enter',
  },
  {
    case: 'knows nobody',
    answers: { 'workspace.getActive': 'remote' },
    says: 'Not connected',
    leadsOn: 'Sign in to workspace',
  },
])('the current workspace $case: its tile says so and leads on', async ({ answers, says, leadsOn }) => {
  await open('/workspaces', answers);
  const tile = document.querySelector<HTMLElement>('section[aria-current]')!;
  expect(within(tile).getByText(says)).toBeTruthy();
  expect(within(tile).queryByRole('button')?.textContent).toBe(leadsOn);
  if (leadsOn !== 'Enter') return;
  await press('Enter');
  expect(screen.getByText('home')).toBeTruthy();
});

test('a refused entry says so and lets the user try again', async () => {
  await open('/workspaces');
  await press('Switch');
  expect(screen.getByRole('alert').textContent).toMatch(/^Unable to enter this workspace/);
  expect(enabled('Switch')).toEqual(['Switch']);
});

test.each([
  { action: 'Log out', method: 'workspace.remoteLogout' },
  { action: 'Remove', method: 'workspace.remove' },
])('“$action” that fails says so', async ({ action, method }) => {
  const refuse = () => Promise.reject(new Error('No space is left'));
  await open('/workspaces/remote', { 'workspace.sessions': ['remote'], [method]: refuse });
  await press(action);
  // The question's button has the same name.
  await press(action);
  expect(screen.getByText('No space is left')).toBeTruthy();
  expect(screen.getByRole('heading', { name: 'Fernhill' })).toBeTruthy();
});

test('a remote workspace is entered once its sign-in has succeeded', async () => {
  const host = await open('/workspaces', { 'workspace.webLogin': { ok: true } });
  await press('Sign in to workspace');
  expect(callsOf(host, 'workspace.setActive')).toEqual([]);
  await press('Sign in with browser');
  expect(callsOf(host, 'workspace.setActive')).toEqual([['remote']]);
  expect(callsOf(host, 'workspace.cancelWebLogin')).toEqual([]);
});

test('what isn’t saved keeps the user from leaving, removing and saving it half', async () => {
  await open('/workspaces/remote');
  expect(enabled('Use', 'Remove', 'Test connection', 'Save')).toEqual(['Use', 'Remove', 'Test connection']);
  type('Server URL', 'https://ann:secret@fernhill.test');
  expect(enabled('Use', 'Remove', 'Test connection', 'Save')).toEqual([]);
  type('Server URL', 'https://costs.fernhill.test');
  expect(enabled('Use', 'Remove', 'Test connection', 'Save')).toEqual(['Test connection', 'Save']);
  type('Server URL', 'https://fernhill.test');
  const skipsTls = screen.getByLabelText('Skip TLS certificate verification');
  await act(async () => fireEvent.click(skipsTls));
  expect(enabled('Use', 'Remove')).toEqual([]);
  await act(async () => fireEvent.click(skipsTls));
  expect(enabled('Use', 'Remove')).toEqual(['Use', 'Remove']);
});

test('a save pins the server that the test before it has seen, and only that one', async () => {
  const host = await open('/workspaces/remote', {
    'workspace.testDraftConnection': { ok: true, fingerprint: 'seen' },
  });
  const pinned = () => (callsOf(host, 'workspace.update').at(-1)![1] as typeof remote).proxy;
  type('Username', 'ann');
  await press('Test connection');
  const asked = callsOf(host, 'workspace.fetchMeta').length;
  await press('Save');
  expect(pinned()).toMatchObject({ username: 'ann', hostFingerprint: 'seen' });
  expect(screen.getByText('Saved')).toBeTruthy();
  // Over the new connection the engine may answer.
  expect(callsOf(host, 'workspace.fetchMeta')).toHaveLength(asked + 1);

  type('Username', 'ops');
  await press('Test connection');
  type('Host', 'other');
  await press('Save');
  expect(pinned()).toMatchObject({ host: 'other' });
  expect(pinned()).not.toHaveProperty('hostFingerprint', 'seen');
});

test('a stored secret is asked for again for another server, and can be taken out', async () => {
  const withPassword = { ...remote, proxy: { ...remote.proxy, sshAuth: 'password' } };
  const host = await open('/workspaces/remote', {
    'workspace.list': [withPassword],
    'workspace.proxyFlags': { hasPassword: true, hasPassphrase: false, hasKeyContent: false },
  });
  const asks = () => screen.getByLabelText<HTMLInputElement>('Password').placeholder;
  expect(asks()).toBe('Saved – leave blank to keep it');
  for (const [field, other, stored] of [
    ['Host', 'other', 'Bastion '],
    ['Port', '2222', '22'],
    ['Username', 'ann', 'ops'],
  ] as const) {
    type(field, other);
    expect([asks(), enabled('Test connection', 'Save')]).toEqual(['Enter it anew for this server', []]);
    type(field, stored);
    expect(enabled('Test connection')).toEqual(['Test connection']);
  }
  await press('Remove the saved secret');
  expect([asks(), enabled('Save')]).toEqual(['Removed when you save', []]);
  await press('Keep the saved secret');
  type('Host', 'other');
  type('Password', 'new');
  await press('Save');
  expect(callsOf(host, 'workspace.update')).toMatchObject([
    ['remote', { proxy: { host: 'other' } }, { password: 'new' }],
  ]);
});

test('a workspace that goes by its address takes the new one as its name', async () => {
  const unnamed = { ...remote, name: remote.baseUrl };
  const host = await open('/workspaces/remote', { 'workspace.list': [unnamed] });
  type('Server URL', 'https://costs.fernhill.test');
  await press('Save');
  expect(callsOf(host, 'workspace.update')).toMatchObject([['remote', { name: 'https://costs.fernhill.test' }, {}]]);
});

test('a host that was typed anew gives up its pinned key', async () => {
  const pinned = { ...remote, proxy: { ...remote.proxy, hostFingerprint: 'old' } };
  const host = await open('/workspaces/remote', { 'workspace.list': [pinned] });
  const sent = () => callsOf(host, 'workspace.update').at(-1);
  type('Username', 'ann');
  await press('Save');
  expect(sent()).toMatchObject(['remote', { proxy: { hostFingerprint: 'old' } }, {}]);
  type('Host', 'other');
  type('Host', 'bastion');
  await press('Save');
  expect(sent()).toMatchObject(['remote', { proxy: { host: 'bastion', hostFingerprint: '' } }, {}]);
});

test('what the host has stored is saved, though the list can’t be read again', async () => {
  let isLost = false;
  const host = await open('/workspaces/remote', {
    'workspace.getLastUsed': () => (isLost ? Promise.reject(new Error('gone')) : 'local'),
  });
  isLost = true;
  type('Username', 'ann');
  await press('Save');
  expect(screen.getByText('Saved')).toBeTruthy();
  expect(callsOf(host, 'workspace.update')).toHaveLength(1);
});

test('turning the read-only protection off is asked about, turning it on isn’t', async () => {
  const host = await open('/workspaces/remote');
  await act(async () => fireEvent.click(screen.getByLabelText('Read-only protection')));
  await press('Save');
  await press('Cancel');
  expect(callsOf(host, 'workspace.update')).toEqual([]);
  await press('Save');
  await press('Confirm');
  expect(callsOf(host, 'workspace.update')).toMatchObject([['remote', { readOnly: false }, {}]]);
  await act(async () => fireEvent.click(screen.getByLabelText('Read-only protection')));
  await press('Save');
  expect(callsOf(host, 'workspace.update').at(-1)).toMatchObject(['remote', { readOnly: true }, {}]);
});

test('a workspace that can’t be reached any more doesn’t go on showing its user', async () => {
  let isLost = false;
  const meta = { user: { id: '7', fullName: 'Mara' } };
  await open('/workspaces/remote', {
    'workspace.fetchMeta': () => (isLost ? Promise.reject(new Error('no route')) : meta),
  });
  expect(screen.getByText('Mara')).toBeTruthy();
  isLost = true;
  await act(() => queryClient.invalidateQueries());
  await screen.findByText("Can't reach this workspace");
  isLost = false;
  await press('Retry');
  await screen.findByText('Mara');
});
