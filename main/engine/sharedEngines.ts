// Engines on teams' databases: each shared workspace has one of its own on this machine, signed in as the user.
import { statSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import { workspace as channels, type SharedDb, type SharedEngineStatus, type Workspace } from '#bridge/workspace.ts';
import { isProxyActive } from '#common/workspaceRules.ts';
import { loginOrSignup, QanAuthError } from '../auth/loginOrSignup.ts';
import { saveToken } from '../auth/tokenStore.ts';
import { push } from '../handle.ts';
import { getIdentity } from '../identity.ts';
import { rotateLog } from '../log/rotateLog.ts';
import { appendStartupLog, clearStartupLog } from '../log/startupLog.ts';
import { getSecrets, getSharedSecret } from '../workspace/workspaceSecrets.ts';
import { getActiveWorkspaceId, getWorkspace } from '../workspace/workspaceStore.ts';
import { lastEngineError } from './lastEngineError.ts';
import { OnOff } from './OnOff.ts';
import { resolveEngineBinaries } from './programs/engineBinaries.ts';
import { getFreePort } from './programs/ports.ts';
import { ENGINE_LOG_MAX, engineLogFile, QanManager, QanStartupError } from './programs/qanManager.ts';
import { deriveSharedPassword, sharedEngineEnv } from './sharedEngineSettings.ts';
import { pinHostKey } from './transport/dispatchers.ts';
import { explainFailure, RouteRefusedError } from './transport/routeErrors.ts';
import { directSocket, hostAndPort } from './transport/sockets.ts';
import { startDbTunnel, type DbTunnel } from './transport/startDbTunnel.ts';

/** After the first, second and third failed start. */
export const RETRY_DELAYS_MS = [5000, 15_000, 30_000];
/** A new version may have to bring a large database up to date first. */
const STARTUP_TIMEOUT_MS = 20 * 60_000;
const REACHABLE_WITHIN_MS = 10_000;
const WRONG_PASSWORD = 2003;

/** What the page has texts for. */
const SHARED_ERRORS = {
  notShared: 'notShared',
  missingIdentity: 'missingIdentity',
  missingDbPassword: 'missingDbPassword',
  passwordChanged: 'passwordChanged',
} as const;

type Status = Omit<SharedEngineStatus, 'id'>;

/** All that a start needs, taken once. */
interface Target {
  workspace: Workspace;
  database: SharedDb;
  password: string;
  identity: string;
}

const signInError = (error: unknown) =>
  error instanceof QanAuthError && error.code === WRONG_PASSWORD
    ? SHARED_ERRORS.passwordChanged
    : (error as Error).message;

async function reachable({ host, port }: SharedDb): Promise<void> {
  const late = sleep(REACHABLE_WITHIN_MS, undefined, { ref: false }).then(() => {
    throw new Error('timed out');
  });
  const connection = directSocket(host, port);
  try {
    (await Promise.race([connection, late])).destroy();
  } catch (error) {
    connection.then(socket => socket.destroy()).catch(() => {});
    const { code, message } = error as NodeJS.ErrnoException;
    const reason = message === 'timed out' ? message : (code ?? message);
    throw new Error(`Can't reach the database at ${hostAndPort(host, port)} (${reason})`, { cause: error });
  }
}

/**
 * Waits for work that can't be stopped, but not longer than until the signal. A result that comes later goes to
 * `letGo`.
 */
function unlessCalledOff<T>(signal: AbortSignal, work: Promise<T>, letGo: (late: T) => void = () => {}): Promise<T> {
  return new Promise((resolve, reject) => {
    const callOff = () => {
      reject(signal.reason as Error);
      work.then(letGo, () => {});
    };
    if (signal.aborted) callOff();
    else signal.addEventListener('abort', callOff, { once: true });
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', callOff));
  });
}

/** The engine of one shared workspace: "idle", "starting", "signing-in", then "ready" or "error". */
class SharedEngine {
  readonly id: string;
  readonly #logName: string;
  #status: SharedEngineStatus;
  #qan: QanManager | undefined;
  #tunnel: DbTunnel | undefined;
  #port = 0;
  /** The user as whom the engine was started. */
  #owner = '';
  #logOffset = 0;
  readonly #programs = new OnOff({ start: signal => this.#start(signal), stop: () => this.#stop() });

  constructor(id: string) {
    this.id = id;
    this.#logName = `shared-${id}.log`;
    this.#status = { id, phase: 'idle' };
  }

  get status(): SharedEngineStatus {
    return this.#status;
  }

  /** Known only while the engine takes requests. */
  get port(): number | null {
    const { phase } = this.#status;
    return this.#qan && (phase === 'signing-in' || phase === 'ready') ? this.#port : null;
  }

  ensure(): Promise<void> {
    return this.#programs.start();
  }

  async waitReady(): Promise<SharedEngineStatus> {
    // What is under way may have made it ready.
    await this.#programs.next(async () => {});
    if (this.#status.phase === 'idle') await this.ensure();
    return this.#status;
  }

  stop(change?: () => void): Promise<void> {
    const stopped = this.#programs.stop(change);
    // A sign-in under way ends with its engine.
    void this.#qan?.stop();
    return stopped;
  }

  async retry(): Promise<void> {
    await this.stop();
    void this.ensure();
  }

  /** Signs a ready engine in again, whose session was cleared. */
  relogin(): Promise<void> {
    return this.#programs.next(async calledOff => {
      if (this.#status.phase !== 'ready') return;
      this.#setStatus({ phase: 'signing-in' });
      const error = await this.#signIn(this.#owner).then(
        () => undefined,
        (failure: unknown) => signInError(failure),
      );
      if (error !== undefined) await this.#fail(error, calledOff);
      else if (!calledOff.aborted) this.#setStatus({ phase: 'ready' });
    });
  }

  async identityChanged(): Promise<void> {
    const identity = getIdentity();
    const runsForAnother = this.#qan !== undefined && this.#owner !== identity;
    const lackedOne = this.#status.error === SHARED_ERRORS.missingIdentity && identity !== undefined;
    if (runsForAnother || lackedOne) await this.retry();
  }

  async #stop(): Promise<void> {
    if (this.#status.phase === 'idle') return;
    await this.#release();
    this.#setStatus({ phase: 'idle' });
  }

  async #fail(error: string, calledOff: AbortSignal): Promise<void> {
    await this.#release();
    if (!calledOff.aborted) this.#setStatus({ phase: 'error', error });
  }

  /** No engine or tunnel outlives a failed start. */
  async #release(): Promise<void> {
    const [qan, tunnel] = [this.#qan, this.#tunnel];
    this.#qan = this.#tunnel = undefined;
    this.#port = 0;
    await qan?.stop();
    await tunnel?.close();
  }

  #target(): Target | (typeof SHARED_ERRORS)[keyof typeof SHARED_ERRORS] {
    const workspace = getWorkspace(this.id);
    if (workspace?.type !== 'shared' || !workspace.sharedDb) return SHARED_ERRORS.notShared;
    const identity = getIdentity();
    if (!identity) return SHARED_ERRORS.missingIdentity;
    const password = getSharedSecret('db', this.id);
    if (!password) return SHARED_ERRORS.missingDbPassword;
    return { workspace, database: workspace.sharedDb, password, identity };
  }

  async #start(signal: AbortSignal): Promise<void> {
    if (getActiveWorkspaceId() !== this.id || this.#status.phase === 'ready') return;
    clearStartupLog(this.id);
    try {
      const target = this.#target();
      if (typeof target === 'string') {
        this.#setStatus({ phase: 'error', error: target });
        return;
      }
      await this.#startWithRetries(target, signal);
      this.#setStatus({ phase: 'signing-in' });
      const isNewAccount = await this.#signIn(target.identity);
      signal.throwIfAborted();
      if (isNewAccount) {
        // The engine takes up its owner's data only when it starts.
        await this.#release();
        await this.#startEngine(target, signal);
        await this.#signIn(target.identity);
        signal.throwIfAborted();
      }
      this.#setStatus({ phase: 'ready' });
    } catch (error) {
      // Whoever called the start off cleans up after it.
      if (signal.aborted) return;
      await this.#fail(error instanceof QanStartupError ? await this.#reasonOf(error) : signInError(error), signal);
    }
  }

  /** The engine's own last words, if it had any. */
  async #reasonOf(failure: unknown): Promise<string> {
    return (await lastEngineError(engineLogFile(this.#logName), this.#logOffset)) ?? explainFailure(failure);
  }

  async #startWithRetries(target: Target, signal: AbortSignal): Promise<void> {
    for (let attempt = 1; ; attempt++) {
      this.#setStatus({ phase: 'starting', attempt, stage: 'connecting' });
      try {
        await this.#startEngine(target, signal, attempt);
        return;
      } catch (error) {
        signal.throwIfAborted();
        await this.#release();
        const pause = RETRY_DELAYS_MS[attempt - 1];
        if (error instanceof RouteRefusedError) throw error;
        if (!pause || (error instanceof QanStartupError && error.nonRetryable))
          throw new Error(await this.#reasonOf(error), { cause: error });
        // Who watches the start learns at once what keeps it waiting.
        appendStartupLog(this.id, `${explainFailure(error)}\n`);
        await sleep(pause, undefined, { signal });
      }
    }
  }

  async #startEngine({ workspace, database, password, identity }: Target, signal: AbortSignal, attempt?: number) {
    const logFile = engineLogFile(this.#logName);
    rotateLog(logFile, ENGINE_LOG_MAX, 2);
    this.#logOffset = statSync(logFile, { throwIfNoEntry: false })?.size ?? 0;

    // An earlier attempt may have pinned the host key.
    const { proxy } = getWorkspace(this.id) ?? workspace;
    if (proxy && isProxyActive(proxy)) {
      const tunnel = startDbTunnel(database, proxy, getSecrets(this.id), refusal => void this.#refused(refusal));
      this.#tunnel = await unlessCalledOff(signal, tunnel, late => void late.close());
      pinHostKey(this.id, proxy, this.#tunnel.fingerprint);
    } else await unlessCalledOff(signal, reachable(database));
    signal.throwIfAborted();

    const { qan: program } = await resolveEngineBinaries();
    const port = await getFreePort();
    signal.throwIfAborted();
    const qan = new QanManager(program);
    this.#qan = qan;
    this.#port = port;
    this.#owner = identity;
    const setStage = (stage: SharedEngineStatus['stage']) => {
      if (!signal.aborted) this.#setStatus({ phase: 'starting', attempt, stage });
    };
    setStage('initializing');
    await qan.start({
      port,
      pgAddr: this.#tunnel?.address ?? hostAndPort(database.host, database.port),
      pgUser: database.user,
      pgPass: password,
      env: sharedEngineEnv(database, identity),
      logName: this.#logName,
      startupTimeoutMs: STARTUP_TIMEOUT_MS,
      signal,
      onStartupStage: setStage,
      onApiStarting: () => setStage('api-ready'),
      onDied: reason => void this.#died(qan, reason),
    });
    signal.throwIfAborted();
  }

  /** The way to the database refuses to be built anew. Until the user asks again, the engine could only fail. */
  #refused(refusal: RouteRefusedError): Promise<void> {
    const tunnel = this.#tunnel;
    return this.#programs.next(async calledOff => {
      if (!tunnel || this.#tunnel !== tunnel) return;
      console.error('[shared-engine]', refusal.message);
      await this.#fail(refusal.message, calledOff);
    });
  }

  /** The engine ended by itself. One that did so during a sign-in is gone by then: the sign-in fails and tells. */
  #died(qan: QanManager, reason: string): Promise<void> {
    return this.#programs.next(async calledOff => {
      if (this.#qan !== qan) return;
      console.error('[shared-engine] The engine has ended:', reason);
      const ownWords = await lastEngineError(engineLogFile(this.#logName), this.#logOffset);
      await this.#fail(ownWords ?? `The engine has stopped unexpectedly. ${reason}`, calledOff);
    });
  }

  /** Answers whether the engine created the account. */
  async #signIn(identity: string): Promise<boolean> {
    let isNew = false;
    // A password that the user entered wins over the usual one.
    const password = getSharedSecret('login', this.id) ?? deriveSharedPassword(identity);
    const token = await loginOrSignup(this.#port, identity, password, { onCreated: () => (isNew = true) });
    saveToken(token, this.id);
    return isNew;
  }

  #setStatus(status: Status): void {
    this.#status = { ...status, id: this.id };
    const { phase, stage = phase, error = '' } = status;
    appendStartupLog(this.id, `[${new Date().toISOString()}] ${stage} ${error}\n`);
    push(channels.onSharedStatus, this.#status);
  }
}

const entries = new Map<string, SharedEngine>();

function entryFor(id: string): SharedEngine {
  let entry = entries.get(id);
  if (!entry) entries.set(id, (entry = new SharedEngine(id)));
  return entry;
}

export const getSharedStatus = (id: string): SharedEngineStatus => entries.get(id)?.status ?? { id, phase: 'idle' };
export const getSharedPort = (id: string): number | null => entries.get(id)?.port ?? null;
/** Starts the workspace's engine, unless it runs or is being started. */
export const ensureShared = (id: string): void => void entryFor(id).ensure();
/** The status once the engine is ready or has failed. */
export const waitSharedReady = (id: string): Promise<SharedEngineStatus> => entryFor(id).waitReady();
export const stopShared = async (id: string): Promise<void> => entries.get(id)?.stop();
/** Changes what the workspace's engine is started with: it stops for that, and starts again if it is wanted. */
export async function changeShared(id: string, change: () => void): Promise<void> {
  try {
    await entryFor(id).stop(change);
  } finally {
    ensureShared(id);
  }
}
export const retryShared = (id: string): Promise<void> => entryFor(id).retry();
export const reloginShared = async (id: string): Promise<void> => entries.get(id)?.relogin();

export async function stopAllShared(): Promise<void> {
  await Promise.all([...entries.values()].map(entry => entry.stop()));
}

/** Every engine works for the user of this desktop. */
export async function onSharedIdentityChanged(): Promise<void> {
  for (const entry of entries.values()) await entry.identityChanged();
}
