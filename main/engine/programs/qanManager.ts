import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import type { Readable } from 'node:stream';
import { StringDecoder } from 'node:string_decoder';
import { setTimeout as sleep } from 'node:timers/promises';
import { userDataPath } from '../../desktop.ts';
import { eventually } from '../../eventually.ts';
import { openLog } from '../../log/openLog.ts';
import { appendStartupLog } from '../../log/startupLog.ts';
import { engineFolder } from '../engineFolder.ts';
import { endWithHost } from '../../endWithHost.ts';
import { localHttp } from './localHttp.ts';
import { spawnProgram } from './spawnProgram.ts';

export const ENGINE_LOG_MAX = 10 * 1024 * 1024;
const ENGINE_LOGS_KEPT = 2;
const ALIVE_WITHIN_MS = 120_000;
const API_WITHIN_MS = 60_000;
const STOPPED_WITHIN_MS = 5000;
const LAST_WORDS_MS = 300;
const LONGEST_UNFINISHED_LINE = 4096;

/** No user can have this account: the domain is reserved. */
const PROBE_USER = { email: 'probe@readiness.invalid', password: 'probe' };

type EngineStage = 'initializing' | 'waiting-lock';

export interface QanStartOptions {
  port: number;
  pgAddr: string;
  pgUser: string;
  pgPass: string;
  env?: Record<string, string>;
  logName?: string;
  /** For the whole start; without it the process has 120 s to come alive and then its API 60 s. */
  startupTimeoutMs?: number;
  onStartupStage?: (stage: EngineStage) => void;
  /** The process is alive, its API not yet mounted. */
  onApiStarting?: () => void;
  /** The process ended after a good start, and nobody had asked it to. */
  onDied?: (reason: string) => void;
  signal?: AbortSignal;
}

/** The engine process ended while it was starting. `nonRetryable`: it said that trying again won't help. */
export class QanStartupError extends Error {
  readonly nonRetryable: boolean;
  constructor(message: string, nonRetryable: boolean) {
    super(message);
    this.nonRetryable = nonRetryable;
  }
}

export const engineLogFile = (logName = 'qan.log'): string => engineFolder(logName);

/** Runs one engine process, once. */
export class QanManager {
  readonly binaryPath: string;
  process: ChildProcess | undefined;
  port = 0;
  startupPermanentFailure = false;
  #stopping = false;
  /** Why the process could not even be started. */
  #spawnFailure: string | undefined;

  constructor(binaryPath: string) {
    this.binaryPath = binaryPath;
  }

  getPort(): number {
    return this.port;
  }

  async start(options: QanStartOptions): Promise<void> {
    const { port, startupTimeoutMs, signal } = options;
    const started = performance.now();
    this.port = port;
    this.startupPermanentFailure = false;
    let isUp = false;
    this.#spawn(options, reason => {
      if (isUp && !this.#stopping) options.onDied?.(reason);
    });

    const aliveWithin = startupTimeoutMs ?? ALIVE_WITHIN_MS;
    const alive = async (probe: AbortSignal) => {
      const { status } = await localHttp(port, 'GET', '/rk/v1/alive', { signal: probe });
      return status >= 200 && status < 300;
    };
    if (!(await this.#answers(alive, { within: aliveWithin, every: 1000, signal }, 'becoming healthy'))) {
      throw new Error(`qan /rk/v1/alive did not respond on port ${port} within ${aliveWithin}ms`);
    }
    options.onApiStarting?.();

    const left = Math.max(1, Math.round((startupTimeoutMs ?? 0) - (performance.now() - started)));
    const apiWithin = startupTimeoutMs ? left : API_WITHIN_MS;
    // Before the API is mounted its paths answer with a page, afterwards with an envelope, be it a refusal.
    const ready = async (probe: AbortSignal) => {
      const { text } = await localHttp(port, 'PUT', '/v1/qan/login', { body: PROBE_USER, signal: probe });
      return text.startsWith('{');
    };
    if (!(await this.#answers(ready, { within: apiWithin, every: 500, signal }, 'API became ready'))) {
      throw new Error(`qan /v1/qan/login did not become ready on port ${port} within ${apiWithin}ms`);
    }
    isUp = true;
  }

  /** Asks again and again until the engine answers well or the time is over. */
  async #answers(
    ask: (probe: AbortSignal) => Promise<boolean>,
    patience: { within: number; every: number; signal?: AbortSignal },
    goal: string,
  ): Promise<boolean> {
    const deadline = AbortSignal.timeout(patience.within);
    const probe = patience.signal ? AbortSignal.any([deadline, patience.signal]) : deadline;
    return eventually(async () => {
      if (!this.process) {
        const reason = this.#spawnFailure ?? `qan process exited before ${goal}`;
        throw new QanStartupError(reason, this.startupPermanentFailure);
      }
      return ask(probe).catch(() => false);
    }, patience);
  }

  async stop(): Promise<void> {
    this.#stopping = true;
    const running = this.process;
    if (running && running.exitCode === null && running.signalCode === null) {
      const ended = once(running, 'exit').catch(() => {});
      running.kill('SIGTERM');
      const timer = new AbortController();
      const late = sleep(STOPPED_WITHIN_MS, true, { signal: timer.signal }).catch(() => false);
      if ((await Promise.race([ended, late])) === true) running.kill('SIGKILL');
      timer.abort();
    }
    this.process = undefined;
    this.port = 0;
  }

  #spawn(options: QanStartOptions, onExit: (reason: string) => void): void {
    // Everything the engine prints, as it prints it.
    const log = openLog(engineLogFile(options.logName), ENGINE_LOG_MAX, ENGINE_LOGS_KEPT);
    const child = spawnProgram(this.binaryPath, [], {
      stdio: ['ignore', 'pipe', 'pipe'],
      env: {
        ...process.env,
        RK_POSTGRES_0_ADDR: options.pgAddr,
        RK_POSTGRES_0_USER: options.pgUser,
        RK_POSTGRES_0_PASS: options.pgPass,
        RK_GIN_0_PORT: String(options.port),
        // The engine activates new accounts without an e-mail.
        RK_CONFIG_0_CONTENT_ENTERPRISE_ENABLED: 'true',
        RK_CONFIG_0_CONTENT_MODE_WEB: 'false',
        // The price catalogue comes from the last download or the built-in copy, then from the public service.
        RK_OFFER_0_SOURCE: 'public',
        QAN_OFFER_CACHE_DIR: userDataPath('offer-cache'),
        ...options.env,
      },
    });
    this.process = child;
    endWithHost(child);

    const logId = options.logName?.replace(/^shared-/, '').replace(/\.log$/, '') ?? 'local';
    const readLine = (line: string) => {
      // The engine's own record of the readiness probe's early answers.
      if (line.includes('/v1/qan/login') && line.includes('[404]')) return;
      appendStartupLog(logId, `${line}\n`);
      const marker = line.trim();
      if (marker === 'TESVO_STARTUP_ERROR permanent') this.startupPermanentFailure = true;
      if (marker === 'TESVO_STARTUP waiting-lock') options.onStartupStage?.('waiting-lock');
      if (marker === 'TESVO_STARTUP initializing') options.onStartupStage?.('initializing');
    };
    for (const stream of [child.stdout!, child.stderr!]) {
      stream.on('data', (chunk: Buffer) => log(chunk));
      readLines(stream, readLine);
    }

    const end = (reason: string) => {
      log(`\n${reason}\n`);
      if (this.process === child) this.process = undefined;
      onExit(reason);
    };
    child.on('error', error => {
      if (child.pid !== undefined) return;
      this.#spawnFailure = `qan could not be started: ${error.message}`;
      end(this.#spawnFailure);
    });
    child.once('exit', (code, signal) => {
      // The end of its output may still arrive. It isn't waited for long: a process that it has left behind may keep
      // the pipe open.
      const heard = Promise.race([once(child, 'close'), sleep(LAST_WORDS_MS)]);
      void heard.then(() => end(`[qan exited code=${code} signal=${signal}]`));
    });
  }
}

/** One decoder and one buffer for each stream, so that neither characters nor lines of two streams mix. */
function readLines(stream: Readable, read: (line: string) => void): void {
  const decoder = new StringDecoder('utf8');
  let unfinished = '';
  stream.on('data', (chunk: Buffer) => {
    const lines = (unfinished + decoder.write(chunk)).split('\n');
    unfinished = lines.pop()!.slice(-LONGEST_UNFINISHED_LINE);
    for (const line of lines) read(line);
  });
}
