/*
 * Runs a qan server and the PostgreSQL server it depends on as one unit, and publishes their joint
 * state as a single status. Starts and stops go through one `OnOff`: its start callback brings up
 * the database and then qan on a second port, and its stop callback ends them in reverse order.
 * Progress is reported by `#setStatus`, which logs, emits and pushes the status, and on "running"
 * lets the local sign-in go on. A program that dies by itself leads to phase "error" and a cleanup
 * that is queued on the same `OnOff`.
 */
import { statSync } from 'node:fs';
import { localEngine as channels, type EngineHealth, type LocalEngineStatus } from '#bridge/localEngine.ts';
import { LOCAL_WORKSPACE_ID } from '#common/workspaceRules.ts';
import { Emitter } from '#shell/emitter.ts';
import {
  prepareLocalBootstrap,
  retryBootstrapAfterEngineReady,
  scheduleLocalBootstrap,
  setBootstrapEngineUnavailable,
} from '../auth/localSignIn.ts';
import { failureText } from '#common/failureText.ts';
import { push } from '../handle.ts';
import { appendStartupLog, clearStartupLog } from '../log/startupLog.ts';
import { getActiveWorkspaceId } from '../workspace/workspaceStore.ts';
import { lastEngineError } from './lastEngineError.ts';
import { OnOff } from './OnOff.ts';
import { resolveEngineBinaries } from './programs/engineBinaries.ts';
import { localHttp } from './programs/localHttp.ts';
import { getFreePort } from './programs/ports.ts';
import { getPostgresCredentials } from './programs/postgresCredentials.ts';
import { PostgresManager } from './programs/postgresManager.ts';
import { engineLogFile, QanManager } from './programs/qanManager.ts';

const IDLE: LocalEngineStatus = { phase: 'idle', message: 'Waiting to start' };
const isLocalSelected = () => getActiveWorkspaceId() === LOCAL_WORKSPACE_ID;

/** The local workspace's engine with its own PostgreSQL server. It runs while that workspace is selected. */
class LocalEngine {
  #status = IDLE;
  readonly #statusChanged = new Emitter();
  /**
   * Field initialisers run from top to bottom, so the emitter must be declared above this line.
   * Listeners get no status with the event and have to ask `getStatus` for it.
   */
  readonly onStatusChanged = this.#statusChanged.on;
  #postgres: PostgresManager | undefined;
  #qan: QanManager | undefined;
  readonly #programs = new OnOff({ start: signal => this.#start(signal), stop: () => this.#stop() });
  /**
   * Never reset: once it is true, `#start` returns without doing anything.
   */
  #hasEnded = false;

  getStatus(): LocalEngineStatus {
    return this.#status;
  }

  announce(): void {
    push(channels.onStatusChanged, this.#status);
  }

  /** Starts both programs, unless they run. A failure ends in phase "error". */
  start(): Promise<void> {
    return this.#programs.start();
  }

  /** Stops both programs. A start under way is called off first, so that it leaves nothing behind. */
  stop(): Promise<void> {
    return this.#programs.stop();
  }

  /** The program ends: a selection that still waits for its turn starts nothing any more. */
  stopForGood(): Promise<void> {
    this.#hasEnded = true;
    return this.stop();
  }

  async healthCheck(): Promise<EngineHealth> {
    const { phase, qanPort } = this.#status;
    // Each status replaces the whole object, and only the "running" one is given ports, so a port
    // can't outlive the phase it belongs to.
    if (phase !== 'running' || !qanPort) return { ok: false, error: 'Local engine is not running' };
    try {
      const { status, text } = await localHttp(qanPort, 'GET', '/rk/v1/alive', { signal: AbortSignal.timeout(10_000) });
      // An answer outside 200 to 299 gives `ok: false` with its code and body. Only an exchange
      // that failed or took over ten seconds gives `error`.
      return { ok: status >= 200 && status < 300, statusCode: status, body: text };
    } catch (error) {
      return { ok: false, error: (error as Error).message };
    }
  }

  /** Before the local workspace is selected: its sign-in is marked as waiting for the engine. */
  async prepareLocalEngineSelection(): Promise<void> {
    // It may still be stopping.
    await this.#programs.next(async () => {});
    if (this.#status.phase !== 'running') await prepareLocalBootstrap();
  }

  /** After the selection has changed: the engine runs for the local workspace alone. */
  reconcileLocalEngineAccess(): Promise<void> {
    return isLocalSelected() ? this.start() : this.stop();
  }

  async #start(signal: AbortSignal): Promise<void> {
    // Checked when the start gets its turn, not when it was asked for, as the selection may have
    // changed in between. Returning here leaves the status as it is.
    if (this.#hasEnded || this.#status.phase === 'running' || !isLocalSelected()) return;
    clearStartupLog();
    if (this.#status.phase === 'error') this.#status = IDLE;
    this.#setStatus({ phase: 'starting', stage: 'database', message: 'Starting the local engine…' });
    try {
      const ports = await this.#startPrograms(signal);
      // A call to stop may come just as the last step ends. Throwing here leads to the cleanup
      // below, where "running" would otherwise be announced for an engine that is about to go.
      signal.throwIfAborted();
      this.#setStatus({ phase: 'running', message: 'Local Engine ● Running', ...ports });
    } catch (error) {
      // Whatever did start is stopped before the error is shown. A failing cleanup is only logged,
      // so that the user sees the first cause. After an abort the phase stays "starting", which
      // `#stop` doesn't take for idle, and so it carries on to "idle".
      await this.#stopPrograms().catch((failure: unknown) => console.error('[local-engine]', failure));
      if (!signal.aborted) this.#fail(failureText(error));
    }
  }

  async #startPrograms(signal: AbortSignal): Promise<{ qanPort: number; postgresPort: number }> {
    // The first request needs the HTTP client, which takes a while to load.
    void import('undici');
    const binaries = await resolveEngineBinaries();
    signal.throwIfAborted();
    const postgres = new PostgresManager(binaries.postgres);
    // Set before the server starts: `#stopPrograms` then finds it even if the start fails halfway,
    // and `#died` knows it as the current one.
    this.#postgres = postgres;
    await postgres.start(await getFreePort(), signal, reason =>
      this.#died(postgres, `The local database has stopped unexpectedly. ${reason}`),
    );
    // Asked for only now, because the manager moves to another port if the given one has been
    // taken meanwhile.
    const postgresPort = postgres.getPort();
    // The two `undefined` keep the default range. The database's port is excluded explicitly, so
    // the two programs can't be given the same one.
    const qanPort = await getFreePort(undefined, undefined, [postgresPort]);
    await this.#startQan(binaries.qan, qanPort, postgresPort, signal);
    return { qanPort, postgresPort };
  }

  async #startQan(program: string, port: number, postgresPort: number, signal: AbortSignal): Promise<void> {
    const { user, password } = getPostgresCredentials();
    signal.throwIfAborted();
    const qan = new QanManager(program);
    this.#qan = qan;
    // The log's size before this start, 0 if there is no file yet. It must be read before
    // `qan.start`, or lines of this run could count as old ones.
    const logBefore = statSync(engineLogFile(), { throwIfNoEntry: false })?.size ?? 0;
    this.#setStatus({ phase: 'starting', stage: 'initializing', message: 'Initializing the engine…' });
    const starting = qan.start({
      port,
      pgAddr: `127.0.0.1:${postgresPort}`,
      pgUser: user,
      pgPass: password,
      signal,
      onStartupStage: stage => {
        // A stage that is reported after the abort is dropped, so that it can't put "starting"
        // over the status of a stop.
        if (!signal.aborted) this.#setStatus({ phase: 'starting', stage, message: stage });
      },
      onApiStarting: () =>
        this.#setStatus({ phase: 'starting', stage: 'api-ready', message: 'Waiting for the service to be ready…' }),
      onDied: reason => this.#died(qan, `The local engine has stopped unexpectedly. ${reason}`),
    });
    // When the start fails, the process is stopped and then its log is searched for the engine's
    // own explanation, which replaces the general error and keeps it as `cause`. `#qan` stays set,
    // so `#stopPrograms` calls `stop` on the same manager again.
    await starting.catch(async (error: Error) => {
      await qan.stop();
      const ownWords = await lastEngineError(engineLogFile(), logBefore);
      throw ownWords ? new Error(ownWords, { cause: error }) : error;
    });
  }

  async #stop(): Promise<void> {
    // Phase "error" isn't idle: stopping after a failure runs the whole way and ends in "idle".
    if (this.#status.phase === 'idle') return;
    this.#setStatus({ phase: 'stopping', message: 'Stopping the local engine…' });
    try {
      await this.#stopPrograms();
    } catch (error) {
      // The failure is both shown as a status and thrown, so the caller of `stop` hears of it too.
      this.#fail((error as Error).message);
      throw error;
    }
    this.#setStatus({ phase: 'idle', message: 'Stopped' });
  }

  async #stopPrograms(): Promise<void> {
    const [qan, postgres] = [this.#qan, this.#postgres];
    // Cleared before the first wait: a program that ends because we stop it is then no longer the
    // current one, and `#died` ignores it. The engine goes first, while its database still
    // answers.
    this.#qan = this.#postgres = undefined;
    await qan?.stop();
    await postgres?.stop();
  }

  /** One of the programs ended by itself: the user hears of it and can start both again. */
  #died(program: QanManager | PostgresManager, error: string): void {
    // A manager that was stopped or replaced may still report its end. Only the current two count.
    if (program !== this.#qan && program !== this.#postgres) return;
    console.error('[local-engine]', error);
    this.#fail(error, program === this.#postgres ? 'database' : 'initializing');
    // The other program may still run. Its stop goes through `#programs.next`, so that it takes
    // its turn with starts and stops and doesn't cut into one of them.
    this.#programs.next(() => this.#stopPrograms()).catch((error: unknown) => console.error('[local-engine]', error));
  }

  /**
   * By default the stage is the one at which the work failed: an error during "database" keeps
   * "database". The sign-in learns of the failure before the status is published.
   */
  #fail(error: string, stage = this.#status.stage): void {
    setBootstrapEngineUnavailable(error);
    this.#setStatus({ phase: 'error', stage, message: 'Local engine failed to start', error });
  }

  #setStatus(status: LocalEngineStatus): void {
    this.#status = status;
    const { phase, stage, error = '', qanPort } = status;
    // A start is logged by its stage, everything else by its phase, such as "database",
    // "initializing", "running".
    const step = phase === 'starting' ? stage : phase;
    appendStartupLog('local', `[${new Date().toISOString()}] ${step} ${error}\n`);
    this.#statusChanged.emit();
    this.announce();
    // Only `#start` sets "running", at its very end, so the sign-in is taken up once for each
    // successful start, after listeners have heard of it.
    if (phase === 'running' && qanPort) {
      retryBootstrapAfterEngineReady(qanPort);
      scheduleLocalBootstrap(qanPort);
    }
  }
}

export const localEngine = new LocalEngine();
