// The automatic sign-in to the local engine: one account for the user of this desktop, with a password that the host
// makes once and keeps.
import { randomBytes } from 'node:crypto';
import { auth, type BootstrapState, type EngineToken } from '#bridge/auth.ts';
import { LOCAL_WORKSPACE_ID } from '#common/workspaceRules.ts';
import { push } from '../handle.ts';
import { getIdentity } from '../identity.ts';
import { keepSecret, readSecret, requireLastingSecrets, writeSecret } from '../secretFiles.ts';
import { loginOrSignup, QanAuthError, sessionIsValid } from './loginOrSignup.ts';
import { renewAccountPassword } from './renewAccountPassword.ts';
import { clearToken, getToken, saveToken } from './tokenStore.ts';

const PASSWORD = 'local-bootstrap-secret';
const WRONG_PASSWORD = 2003;

let state: BootstrapState = { status: 'idle' };
let running: Promise<void> | undefined;
let waiting: ((state: BootstrapState) => void)[] = [];
/** The user for whom the last run succeeded. */
let boundIdentity: string | undefined;

const isTerminal = ({ status }: BootstrapState) => status === 'success' || status === 'error';

export const getBootstrapState = (): BootstrapState => state;

/** The state at once when it is "success" or "error", else the next of them. */
export const waitForBootstrap = (): Promise<BootstrapState> =>
  isTerminal(state) ? Promise.resolve(state) : new Promise(resolve => waiting.push(resolve));

export const notifyBootstrapChanged = (): void => push(auth.onBootstrapChanged, state);

function setState(next: BootstrapState): void {
  state = next;
  if (isTerminal(next)) {
    for (const resolve of waiting) resolve(next);
    waiting = [];
  }
  queueMicrotask(notifyBootstrapChanged);
}

const generateStrongPassword = (): string => `Mb${randomBytes(18).toString('base64url')}1a`;

async function runBootstrap(port: number): Promise<void> {
  if (state.status !== 'running') setState({ status: 'running' });
  try {
    const identity = getIdentity();
    if (!identity) throw new Error("The user's e-mail address is missing");
    const stored = getToken(LOCAL_WORKSPACE_ID);
    if (!stored || !(await sessionIsValid(port, stored, identity))) {
      if (stored) clearToken(LOCAL_WORKSPACE_ID);
      saveToken(await signIn(port, identity), LOCAL_WORKSPACE_ID);
    }
    boundIdentity = identity;
    setState({ status: 'success' });
  } catch (error) {
    setState({ status: 'error', errorMessage: (error as Error).message });
  }
}

async function signIn(port: number, identity: string): Promise<EngineToken> {
  const stored = readSecret(PASSWORD);
  const kept = stored && stored.length >= 8 ? stored : undefined;
  const password = kept ?? generateStrongPassword();
  // The password is stored before the account is made: without it nobody could get at the account's data again.
  const keepFirst = () => {
    if (kept) return;
    requireLastingSecrets();
    writeSecret(PASSWORD, password);
  };
  const logIn = () => loginOrSignup(port, identity, password, { onCreating: keepFirst });
  try {
    return await logIn();
  } catch (error) {
    if (!(error instanceof QanAuthError) || error.code !== WRONG_PASSWORD) throw error;
    console.warn('[auth] The password of the local account was lost, and a new one is set');
    await renewAccountPassword(port, identity, password);
    const token = await logIn();
    if (!kept) keepSecret(PASSWORD, password);
    return token;
  }
}

/** Signs in, unless that is under way. */
export function scheduleLocalBootstrap(port: number): void {
  running ??= runBootstrap(port).finally(() => (running = undefined));
}

/**
 * Before the local workspace is selected while its engine isn't running: the sign-in counts as waiting for the engine.
 */
export async function prepareLocalBootstrap(): Promise<void> {
  await running;
  setState({ status: 'waiting_engine' });
}

export function setBootstrapEngineUnavailable(message = 'Local engine failed to start'): void {
  if (state.status !== 'success' && !running) setState({ status: 'error', errorMessage: message });
}

export function resetBootstrapForRetry(port: number): void {
  if (running) return;
  state = { status: 'idle' };
  scheduleLocalBootstrap(port);
}

export function retryBootstrapAfterEngineReady(port: number): void {
  if (state.status === 'error') resetBootstrapForRetry(port);
}

/** Signs in anew when the desktop's user has changed. */
export function reconcileBootstrapIdentity(port: number): void {
  const identity = getIdentity();
  if (running || !identity || (state.status === 'success' && boundIdentity === identity)) return;
  resetBootstrapForRetry(port);
}
