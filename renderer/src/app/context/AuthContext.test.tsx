/*
 * Enters a workspace of a given type with a fake host and reads what useAuth gives. The helper
 * renders the real providers around a small reader. The tests then push events from the host or
 * change its answers, and look at the session again. They cover the state after entering, the ends
 * of a remote session, trying again, and answers that come too late.
 */
import { act, render } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type FakeBridge, fakeBridge } from '#page/dev/fakeBridge.ts';
import { AuthProvider, type AuthContextValue, useAuth } from './AuthContext.tsx';
import { WorkspaceProvider } from './WorkspaceContext.tsx';

const TOKEN = { accessToken: 'a', refreshToken: 'r' };
/**
 * One data is the body of the response, the other the envelope within it.
 */
const signedIn = () => ({ status: 200, data: { data: { user: { id: '7', fullName: 'Mara', language: 'zh' } } } });
const unreachable = () => ({ status: 503, data: {} });

/**
 * The workspace's id, name and type are all the same word. The answers given by a test come last
 * in the object and so replace the usual ones.
 */
async function enter(type: string, answers: Record<string, unknown>) {
  const host = fakeBridge({
    'workspace.list': [{ id: type, name: type, type }],
    'workspace.getActive': type,
    'workspace.sessions': [],
    'workspace.getLastUsed': type,
    'auth.getToken': TOKEN,
    'auth.waitBootstrap': { status: 'success' },
    'api.request': signedIn,
    ...answers,
  });
  window.qan = host.qan;
  // The reader sets this at each render, so it holds the latest value once act has returned.
  let session!: AuthContextValue;
  const Reader = () => {
    session = useAuth();
    return null;
  };
  await act(async () => {
    render(
      <WorkspaceProvider>
        <AuthProvider>
          <Reader />
        </AuthProvider>
      </WorkspaceProvider>,
    );
  });
  // The session is handed out as a function, since a plain value would stay that of the first
  // render.
  return { host, session: () => session };
}
/**
 * Counts the calls by name, whatever their arguments.
 */
const asked = (host: FakeBridge, method: string) => host.calls.filter(([called]) => called === method).length;

test.each([
  { type: 'local', answers: {}, is: { isAuthenticated: true, isLoading: false } },
  {
    type: 'local',
    answers: { 'auth.waitBootstrap': { status: 'error', errorMessage: 'No database' } },
    is: { isAuthenticated: false, isLoading: false, bootstrapState: { status: 'error', errorMessage: 'No database' } },
  },
  { type: 'remote', answers: { 'auth.getToken': null }, is: { remoteAuthState: 'needs-login', isLoading: false } },
  { type: 'remote', answers: { 'api.request': unreachable }, is: { remoteAuthState: 'unreachable', token: null } },
  { type: '', answers: {}, is: { isAuthenticated: false, isLoading: false, bootstrapState: null } },
])('a $type workspace with $answers', async ({ type, answers, is }) => {
  // Only the fields named in the row are compared.
  expect((await enter(type, answers)).session()).toMatchObject(is);
});

test('a change of some workspace doesn’t sign in again', async () => {
  const { host } = await enter('remote', {});
  await act(async () => host.push('workspace.onChanged'));
  // Once on entering and once for the change: the list is read again, but the single request of
  // the sign-in is not repeated.
  expect(asked(host, 'workspace.list')).toBe(2);
  expect(asked(host, 'api.request')).toBe(1);
});

test.each([
  { ends: ['refused'], remoteAuthState: 'unreachable' },
  { ends: ['signed-out'], remoteAuthState: 'needs-login' },
  // A request was under way.
  { ends: ['signed-out', 'refused'], remoteAuthState: 'needs-login' },
])('a remote session that was $ends: $remoteAuthState', async ({ ends, remoteAuthState }) => {
  const { host, session } = await enter('remote', {});
  // Each event has an act of its own, so the first is fully handled before the next comes. In the
  // last row the later refusal must not replace the need to sign in.
  for (const why of ends) await act(async () => host.push('auth.onTokenCleared', why));
  expect(session()).toMatchObject({ isAuthenticated: false, remoteAuthState, isLoading: false });
});

test('a remote workspace that was out of reach is entered as soon as it answers', async () => {
  // Set before entering, so that the timer of the next try is a faked one too.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  let answer: () => unknown = unreachable;
  const { session } = await enter('remote', { 'api.request': () => answer() });
  // The host is in reach from now on, but nothing tells the page; it has to ask again by itself
  // within the 5 seconds below.
  answer = signedIn;
  await act(() => vi.advanceTimersByTimeAsync(5000));
  expect(session()).toMatchObject({ isAuthenticated: true, remoteAuthState: null });
});

test('a newer state of a shared engine wins over a slow confirmation of the one before', async () => {
  // Keeps the request open until the test answers it. If there are several requests, this is the
  // resolver of the latest.
  let confirm!: (answer: unknown) => void;
  const { host, session } = await enter('shared', {
    'workspace.sharedStatus': { id: 'shared', phase: 'starting' },
    'workspace.sharedWaitReady': new Promise(() => undefined),
    'api.request': () => new Promise(resolve => (confirm = resolve)),
  });
  // Ready leads to the request that stays open. The state then moves on to signing-in, and only
  // after that does the answer arrive.
  await act(async () => host.push('workspace.onSharedStatus', { id: 'shared', phase: 'ready' }));
  await act(async () => host.push('workspace.onSharedStatus', { id: 'shared', phase: 'signing-in' }));
  // The status of another workspace must not touch this one.
  await act(async () => host.push('workspace.onSharedStatus', { id: 'another', phase: 'error' }));
  await act(async () => confirm(signedIn()));
  // The late answer was a good one, yet it must not sign in, because it belongs to a state that
  // has passed.
  expect(session()).toMatchObject({ isAuthenticated: false, isLoading: true, sharedStatus: { phase: 'signing-in' } });
});
