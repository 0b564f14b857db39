import { createContext, type ReactNode, startTransition, useContext, useEffect, useMemo, useState } from 'react';
import type { BootstrapState, EngineToken } from '#bridge/auth.ts';
import type { SharedEngineStatus } from '#bridge/workspace.ts';
import { LOCAL_WORKSPACE_ID } from '#common/workspaceRules.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { engineLanguage, type EngineUser, getUser, setUserLanguage } from '#page/api/UserService.ts';
import { i18n } from '#page/config/i18n.ts';
import { useWorkspace } from './WorkspaceContext.tsx';

export interface Session {
  token: EngineToken | null;
  user: EngineUser | null;
  /** The session of the active workspace is being established. */
  isLoading: boolean;
  /** The automatic account of the local workspace; "success" in every other one. */
  bootstrapState: BootstrapState | null;
  /** Why a remote workspace has no session. */
  remoteAuthState: 'needs-login' | 'unreachable' | null;
  /** The host's own words for it. */
  remoteProblem: string | null;
  /** The engine of a shared workspace. */
  sharedStatus: SharedEngineStatus | null;
  /** The engine took the last session no more. */
  refused: boolean;
}

export interface AuthContextValue extends Session {
  isAuthenticated: boolean;
  /** There is no session, though the user didn't sign out: they may come back to what they were doing. */
  isInterrupted: boolean;
  /** Reads the session from the host, which has signed in meanwhile. */
  establish: () => void;
  login: (token: EngineToken) => Promise<void>;
  logout: () => Promise<void>;
}

const AuthContext = createContext<AuthContextValue | null>(null);

const SIGNED_OUT: Session = {
  token: null,
  user: null,
  isLoading: false,
  bootstrapState: null,
  remoteAuthState: null,
  remoteProblem: null,
  sharedStatus: null,
  refused: false,
};

async function readUser(): Promise<EngineUser | null> {
  const user = (await getUser()).data?.user;
  if (!user) return null;
  if (user.language !== engineLanguage(i18n.language)) setUserLanguage(i18n.language).catch(() => undefined);
  return user;
}

/** The engine's signed-in user, or none, whatever the reason. */
export const loadUser = (): Promise<EngineUser | null> => readUser().catch(() => null);

const LOOK_AGAIN_MS = 5000;

type Change = (change: Partial<Session>) => void;

/** The stored token with its user; without a token nobody is asked for. */
async function storedSession(): Promise<{ token: EngineToken | null; user: EngineUser | null }> {
  const token = await window.qan.auth.getToken();
  return token?.accessToken ? { token, user: await loadUser() } : { token: null, user: null };
}

/** Asks until the engine has answered, or says that the user must sign in. */
async function establishRemote(change: Change, isStopped: () => boolean): Promise<void> {
  change({ bootstrapState: { status: 'success' } });
  while (!isStopped()) {
    try {
      const token = await window.qan.auth.getToken();
      const user = token?.accessToken ? await readUser() : null;
      const remoteAuthState = user ? null : token?.accessToken ? 'unreachable' : 'needs-login';
      change({ token: user && token, user, remoteAuthState, remoteProblem: null, isLoading: false });
      if (remoteAuthState !== 'unreachable') return;
    } catch (error) {
      change({ remoteAuthState: 'unreachable', remoteProblem: errorMessage(error) ?? null, isLoading: false });
    }
    await new Promise(resolve => setTimeout(resolve, LOOK_AGAIN_MS));
  }
}

async function establishLocal(change: Change): Promise<void> {
  const bootstrapState = await window.qan.auth.waitBootstrap();
  change({ bootstrapState });
  if (bootstrapState.status === 'success') {
    const { token, user } = await storedSession();
    if (user) change({ token, user });
    // The host starts the automatic account anew.
    else if (token) await window.qan.auth.clearToken();
  }
  change({ isLoading: false });
}

/** Takes every state of a shared engine, in the order of their arrival. */
function followShared(id: string, change: Change): (status: SharedEngineStatus) => Promise<void> {
  let latest = 0;
  return async sharedStatus => {
    if (sharedStatus.id !== id) return;
    latest += 1;
    const turn = latest;
    if (sharedStatus.phase !== 'ready') {
      change({ sharedStatus, token: null, user: null, isLoading: sharedStatus.phase !== 'error' });
      return;
    }
    change({ sharedStatus });
    const { token, user } = await storedSession().catch(() => ({ token: null, user: null }));
    if (turn === latest) change({ token: user && token, user, isLoading: false });
  };
}

async function establishShared(id: string, take: (status: SharedEngineStatus) => Promise<void>): Promise<void> {
  await take(await window.qan.workspace.sharedStatus(id));
  await take(await window.qan.workspace.sharedWaitReady(id));
}

/** Establishes the session of one workspace, if any, and follows what the host says of it, until stopped. */
function followSession(id: string, type: string, setSession: (change: (now: Session) => Session) => void): () => void {
  let stopped = false;
  const change: Change = part => {
    // The start-up screen stays until the code of the page behind it is there.
    if (!stopped) startTransition(() => setSession(now => ({ ...now, ...part })));
  };
  const fail = (error: unknown) => {
    console.warn('[auth] no session', error);
    change({ isLoading: false });
  };
  change({ ...SIGNED_OUT, isLoading: id !== '' });
  if (!id) return () => undefined;

  const take = followShared(id, change);
  let accounts = 0;
  if (type === 'shared') {
    change({ bootstrapState: { status: 'success' } });
    establishShared(id, take).catch(fail);
  } else if (type === 'remote') establishRemote(change, () => stopped).catch(fail);
  else establishLocal(change).catch(fail);

  /** The user has left a remote engine, until the next sign-in. */
  let hasLeft = false;
  const stops = [
    window.qan.auth.onTokenCleared(why => {
      // What the page asked in that moment was refused, which is no news.
      if (hasLeft) return;
      hasLeft = type === 'remote' && why === 'signed-out';
      const remoteAuthState = why === 'signed-out' ? 'needs-login' : 'unreachable';
      change({ token: null, user: null, refused: why === 'refused', ...(type === 'remote' && { remoteAuthState }) });
    }),
    window.qan.auth.onBootstrapChanged(bootstrapState => {
      if (id !== LOCAL_WORKSPACE_ID) return;
      accounts += 1;
      const turn = accounts;
      if (bootstrapState.status !== 'success') {
        change({ bootstrapState });
        return;
      }
      // Together with its session: an account without one would pass for a failure in between.
      void storedSession()
        .catch(() => ({ token: null, user: null }))
        .then(({ token, user }) => turn === accounts && change({ bootstrapState, ...(user && { token, user }) }));
    }),
    window.qan.workspace.onSharedStatus(status => void take(status)),
  ];
  return () => {
    stopped = true;
    for (const stop of stops) stop();
  };
}

export function AuthProvider({ children }: { children: ReactNode }) {
  const { activeId, activeWorkspace, loading } = useWorkspace();
  const [session, setSession] = useState<Session>({ ...SIGNED_OUT, isLoading: true });
  // The id and the type, not the record: the host announces every change of a workspace, most of no concern here.
  const type = activeWorkspace?.type ?? 'local';
  const [attempt, setAttempt] = useState(0);

  useEffect(() => {
    return loading ? undefined : followSession(activeId, type, setSession);
  }, [activeId, type, loading, attempt]);

  const isAuthenticated = !!session.token?.accessToken && session.user !== null;
  const isOutOfReach = session.sharedStatus?.phase === 'error' || session.remoteAuthState === 'unreachable';

  const value = useMemo<AuthContextValue>(
    () => ({
      ...session,
      isAuthenticated,
      isInterrupted: !isAuthenticated && (session.isLoading || session.refused || isOutOfReach),
      establish: () => setAttempt(last => last + 1),
      login: async token => {
        await window.qan.auth.saveToken(token);
        const user = await loadUser();
        setSession(now => ({ ...now, token, user }));
      },
      logout: async () => {
        await window.qan.auth.clearToken();
        setSession(now => ({ ...now, token: null, user: null, isLoading: true }));
        // Only the local workspace signs in again by itself.
        if (activeId === LOCAL_WORKSPACE_ID) await establishLocal(part => setSession(now => ({ ...now, ...part })));
        else setSession(now => ({ ...now, isLoading: false }));
      },
    }),
    [session, isAuthenticated, isOutOfReach, activeId],
  );
  return <AuthContext value={value}>{children}</AuthContext>;
}

/** "" while nobody is signed in. */
export const useUserId = (): string => useContext(AuthContext)?.user?.id ?? '';

export function useAuth(): AuthContextValue {
  const value = useContext(AuthContext);
  if (!value) throw new Error('useAuth must be used within AuthProvider');
  return value;
}
