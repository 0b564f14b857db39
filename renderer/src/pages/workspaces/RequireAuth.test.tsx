import { act, fireEvent, render, screen } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { AuthProvider } from '#page/app/context/AuthContext.tsx';
import { WorkspaceProvider } from '#page/app/context/WorkspaceContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { RequireAuth } from './RequireAuth.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
});

const never = new Promise(() => undefined);
const user = { id: '7', fullName: 'Mara', language: 'en' };

async function show(type: string, answers: Record<string, unknown> = {}) {
  const host = fakeBridge({
    'workspace.list': [
      { id: 'local', name: 'x', type: 'local' },
      { id: 'remote', name: 'Fernhill', type: 'remote', consoleUrl: 'https://fernhill.test' },
      { id: 'shared', name: 'Team', type: 'shared' },
    ],
    'workspace.getActive': type,
    'workspace.sessions': [],
    'workspace.getLastUsed': type,
    'workspace.sharedWaitReady': never,
    'auth.getToken': { accessToken: 'a', refreshToken: 'r' },
    'auth.waitBootstrap': { status: 'success' },
    'api.request': { status: 200, data: { data: { user } } },
    'localEngine.getStatus': { phase: 'running' },
    'localEngine.getStartupLogs': '',
    'localEngine.retry': never,
    ...answers,
  });
  window.qan = host.qan;
  await act(async () => {
    render(
      <MemoryRouter>
        <ToastProvider>
          <WorkspaceProvider>
            <AuthProvider>
              <RequireAuth>
                <p>The page</p>
                <input aria-label="Note" />
              </RequireAuth>
            </AuthProvider>
          </WorkspaceProvider>
        </ToastProvider>
      </MemoryRouter>,
    );
  });
  return host;
}
const press = (name: string) => act(async () => fireEvent.click(screen.getByRole('button', { name })));
const sharedStatus = (status: object) => ({ 'workspace.sharedStatus': { id: 'shared', ...status } });

test.each([
  { case: 'a session', type: 'local', answers: {}, shows: 'The page' },
  { case: 'an engine on its way', type: 'local', answers: { 'auth.waitBootstrap': never }, shows: 'Cancel' },
  {
    case: 'a failed account',
    type: 'local',
    answers: { 'auth.waitBootstrap': { status: 'error', errorMessage: 'No account' } },
    shows: 'No account',
  },
  {
    case: 'an engine that ended while it was in use',
    type: 'local',
    answers: { 'localEngine.getStatus': { phase: 'error', error: 'Killed' } },
    shows: 'Killed',
  },
  {
    case: 'no token in spite of an account',
    type: 'local',
    answers: { 'auth.getToken': null },
    shows: /restart the app/,
  },
  {
    case: 'no session yet',
    type: 'remote',
    answers: { 'auth.getToken': null },
    shows: 'Sign in to the current workspace',
  },
  { case: 'no answer', type: 'remote', answers: { 'api.request': { status: 503 } }, shows: /^Can't reach the current/ },
  {
    case: 'another host key',
    type: 'remote',
    answers: { 'api.request': { status: 503, data: { error: { message: 'Another host key than before' } } } },
    shows: 'Another host key than before',
  },
  {
    case: 'a team’s engine on its way',
    type: 'shared',
    answers: sharedStatus({ phase: 'starting', attempt: 3 }),
    shows: /attempt 3/,
  },
  {
    case: 'a team’s engine that failed',
    type: 'shared',
    answers: sharedStatus({ phase: 'error', error: 'disk full' }),
    shows: 'disk full',
  },
  {
    case: 'nobody to sign in',
    type: 'shared',
    answers: sharedStatus({ phase: 'error', error: 'missingIdentity' }),
    shows: /engine failed to start/,
  },
])('$type with $case', async ({ type, answers, shows }) => {
  await show(type, answers);
  expect(screen.getByText(shows)).toBeTruthy();
  expect(!!screen.queryByText('The page')).toBe(shows === 'The page');
});

test('what was typed is still there when an engine that ended runs again', async () => {
  let status: object = { phase: 'running' };
  const host = await show('local', { 'localEngine.retry': undefined, 'localEngine.getStatus': () => status });
  const note = screen.getByLabelText<HTMLInputElement>('Note');
  fireEvent.change(note, { target: { value: 'half a thought' } });
  const tell = (next: object) => act(async () => host.push('localEngine.onStatusChanged', (status = next)));
  await tell({ phase: 'error', error: 'Killed' });
  expect([note.style.display, screen.getByText('Killed').isConnected]).toEqual(['none', true]);
  await press('Retry');
  await tell({ phase: 'running' });
  expect(screen.queryByText('Killed')).toBeNull();
  expect(screen.getByLabelText('Note')).toBe(note);
  expect(note.value).toBe('half a thought');
});

test('cancelling a shared start stops its engine; a failure leaves the button for another try', async () => {
  const host = await show('shared', {
    ...sharedStatus({ phase: 'starting' }),
    'workspace.sharedCancel': () => Promise.reject(new Error('busy')),
  });
  await press('Cancel');
  expect(host.calls).toContainEqual(['workspace.sharedCancel', 'shared']);
  expect(screen.getByText('Something went wrong')).toBeTruthy();
  expect(screen.getByRole('button', { name: 'Cancel' })).toHaveProperty('disabled', false);
});

test('a changed password is asked for, sent, and asked for again when the host refuses', async () => {
  const host = await show('shared', {
    ...sharedStatus({ phase: 'error', error: 'passwordChanged' }),
    'workspace.sharedRetry': () => Promise.reject(new Error('not stored')),
  });
  const signIn = screen.getByRole('button', { name: 'Sign in' });
  expect(signIn).toHaveProperty('disabled', true);
  fireEvent.change(screen.getByLabelText('QAN password'), { target: { value: 'new one' } });
  await press('Sign in');
  expect(host.calls).toContainEqual(['workspace.sharedRetry', 'shared', 'new one']);
  expect(screen.getByText('Something went wrong')).toBeTruthy();
  expect(signIn).toHaveProperty('disabled', false);
});

test('closing the sign-in dialog ends the host’s sign-in, and what comes of it is no failure', async () => {
  let end!: (result: unknown) => void;
  const host = await show('remote', {
    'auth.getToken': null,
    'workspace.webLogin': () => new Promise(resolve => (end = resolve)),
  });
  await press('Sign in to Fernhill');
  await press('Sign in with browser');
  await press('Cancel');
  expect(host.calls).toContainEqual(['workspace.cancelWebLogin', 'remote']);
  await act(async () => end({ ok: false, canceled: true }));
  await press('Sign in to Fernhill');
  expect(screen.queryByRole('alert')).toBeNull();
  await press('Sign in with browser');
  await act(async () => end({ ok: false, error: 'timeout' }));
  expect(screen.getByRole('alert').textContent).toBe('timeout');
});
