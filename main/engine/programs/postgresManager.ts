import { execFile } from 'node:child_process';
import { closeSync, fchownSync, openSync, readFileSync, rmSync, statSync } from 'node:fs';
import { readFile, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { eventually } from '../../eventually.ts';
import { makeFolder, move } from '../../files.ts';
import { isProcessAlive } from '../../isProcessAlive.ts';
import { rotateLog } from '../../log/rotateLog.ts';
import type { PostgresBinaries } from './engineBinaries.ts';
import { getFreePort, isPortAvailable } from './ports.ts';
import {
  clusterExists,
  getEngineDataDir,
  getPostgresCredentials,
  isPostgresPasswordLost,
  keepPostgresPassword,
  makePostgresPassword,
  PG_USER,
} from './postgresCredentials.ts';
import { LANGUAGE, runCommand } from './runCommand.ts';
import { spawnProgram } from './spawnProgram.ts';

const READY_WITHIN_MS = 30_000;
const LOG_MAX = 10 * 1024 * 1024;
/** How a server names the one file without which nothing opens its data. A file that it may not read isn't damaged. */
const DAMAGED_CONTROL_FILE =
  /PG_CONTROL_VERSION|incorrect checksum in control file|global\/pg_control": (?:read \d|Is a directory|No such file)/;

/** Runs the local engine's own PostgreSQL server, on loopback alone. */
export class PostgresManager {
  readonly binaries: PostgresBinaries;
  readonly #dataDir = getEngineDataDir();
  readonly #lockFile = join(this.#dataDir, 'postmaster.pid');
  readonly #log = join(this.#dataDir, 'postgres.log');
  #port = 0;
  /** The process that `start` has started. */
  #server: number | undefined;
  #onDied: ((reason: string) => void) | undefined;

  constructor(binaries: PostgresBinaries) {
    this.binaries = binaries;
  }

  getPort(): number {
    return this.#port;
  }

  /**
   * On the given port, or on another one if that has been taken meanwhile: making a cluster takes seconds. `onDied` hears of
   * a server that ends later, except on Windows, where it isn't our child.
   */
  async start(port: number, signal?: AbortSignal, onDied?: (reason: string) => void): Promise<void> {
    this.#onDied = onDied;
    makeFolder(dirname(this.#dataDir));
    if (!clusterExists()) await this.#createCluster();
    signal?.throwIfAborted();
    // A server left over from an earlier run is never reused.
    await this.#stopServer();
    this.#port = (await isPortAvailable(port)) ? port : await getFreePort();
    await this.#startServer();
    const ready = () => this.#isReady();
    if (!(await eventually(ready, { within: READY_WITHIN_MS, signal }))) {
      throw new Error(`PostgreSQL did not become ready on port ${this.#port} within ${READY_WITHIN_MS}ms`);
    }
    this.#server = this.#lockHolder();
  }

  /**
   * The database is the user's own: while its server rests, whoever owns the files sets the password. So a lost one locks
   * nobody out.
   */
  async #renewPassword(): Promise<void> {
    const password = makePostgresPassword();
    const input = `ALTER ROLE ${PG_USER} PASSWORD '${password}'\n`;
    await runCommand(this.binaries.postgres, ['--single', '-D', this.#dataDir, 'postgres'], { input });
    keepPostgresPassword(password);
  }

  async stop(): Promise<void> {
    await this.#stopServer();
    this.#port = 0;
  }

  /** The cluster appears complete or not at all: initdb writes "PG_VERSION" first and may be killed after it. */
  async #createCluster(): Promise<void> {
    const draft = `${this.#dataDir}.new`;
    const passwordFile = `${this.#dataDir}.password`;
    await rm(draft, { recursive: true, force: true });
    try {
      await rm(passwordFile, { force: true });
      await writeFile(passwordFile, getPostgresCredentials().password, { mode: 0o600 });
      const authentication = ['--auth-local=scram-sha-256', '--auth-host=scram-sha-256', `--pwfile=${passwordFile}`];
      const options = ['-U', PG_USER, '--encoding=UTF8', '--locale=C', ...authentication];
      await runCommand(this.binaries.initdb, ['-D', draft, ...options]);
    } finally {
      rmSync(passwordFile, { force: true });
    }
    await move(draft, this.#dataDir);
  }

  async #startServer(): Promise<void> {
    rotateLog(this.#log, LOG_MAX, 1);
    try {
      if (isPostgresPasswordLost()) await this.#renewPassword();
      // Started directly, the server refuses to run as a Windows administrator; pg_ctl gives up these rights.
      await (process.platform === 'win32' ? this.#startByControl() : this.#startChild());
    } catch (error) {
      const complaint = `${(error as Error).message}\n${await readLogTail(this.#log)}`;
      if (DAMAGED_CONTROL_FILE.test(complaint)) await this.#setAside();
      throw new Error(complaint, { cause: error });
    }
  }

  /** Otherwise nobody could enter the local workspace ever again. */
  async #setAside(): Promise<void> {
    const aside = `${this.#dataDir}.${Date.now()}.old`;
    await move(this.#dataDir, aside);
    throw new Error(
      `The local database is damaged: its file pg_control can't be used. Its folder was kept as ${aside}. ` +
        'Try again to begin with an empty database.',
    );
  }

  #startByControl(): Promise<void> {
    const options = `-p ${this.#port} -c listen_addresses=127.0.0.1`;
    return runCommand(this.binaries.pgCtl, ['-D', this.#dataDir, '-o', options, '-l', this.#log, 'start']);
  }

  /** pg_ctl would hand the folder's name to a shell, which runs what it finds in it. */
  async #startChild(): Promise<void> {
    const log = openSync(this.#log, 'a', 0o600);
    // Where root starts it, the server belongs to another user.
    const { uid, gid } = statSync(this.#dataDir);
    fchownSync(log, uid, gid);
    const settings = ['listen_addresses=127.0.0.1', 'unix_socket_directories='];
    const options = ['-D', this.#dataDir, '-p', String(this.#port), ...settings.flatMap(setting => ['-c', setting])];
    const server = spawnProgram(this.binaries.postgres, options, {
      stdio: ['ignore', log, log],
      env: { ...process.env, ...LANGUAGE },
      // Whoever ends the host's whole group leaves it the time to close its files.
      detached: true,
    });
    closeSync(log);
    let end: string | undefined;
    server.once('error', error => (end = error.message));
    server.once('exit', (code, signal) => (end ??= `PostgreSQL ended with ${signal ?? `code ${code}`}`));
    const isSettled = async () => end !== undefined || (await this.#isReady());
    await eventually(isSettled, { within: READY_WITHIN_MS });
    if (end !== undefined) throw new Error(end);
    server.once('exit', () => this.#onDied?.(end!));
  }

  /** Stops this cluster's server, whoever started it. Only when it is gone does its lock file go. */
  async #stopServer(): Promise<void> {
    const gone = async () => (await this.#runningServer()) === undefined;
    const stopFast = () =>
      runCommand(this.binaries.pgCtl, ['-D', this.#dataDir, 'stop', '-m', 'fast'], { ignoreErrors: true });

    const server = await this.#runningServer();
    if (server !== undefined) {
      await stopFast();
      if (!(await eventually(gone, { within: 500 }))) {
        sendSignal(server, 'SIGTERM');
        await eventually(gone, { within: 1000 });
        await stopFast();
        if (!(await eventually(gone, { within: 500 }))) {
          throw new Error(`The local database server (process ${server}) does not stop`);
        }
      }
    }
    await rm(this.#lockFile, { recursive: true, force: true });
  }

  /** The process that the lock file names. */
  #lockHolder(): number | undefined {
    try {
      return Number.parseInt(readFileSync(this.#lockFile, 'utf8').trim(), 10) || undefined;
    } catch {
      return undefined;
    }
  }

  /**
   * The process that holds the lock, if it is this cluster's server: after a crash another program may have its number.
   */
  async #runningServer(): Promise<number | undefined> {
    const processId = this.#lockHolder();
    if (!processId || !isProcessAlive(processId)) return undefined;
    // On Windows the question below takes a second, and some companies' machines refuse it.
    if (process.platform === 'win32' && processId === this.#server) return processId;
    const command = (await commandLine(processId)).replaceAll('\\', '/');
    return command.includes(this.#dataDir.replaceAll('\\', '/')) ? processId : undefined;
  }

  async #isReady(): Promise<boolean> {
    const server = ['-h', '127.0.0.1', '-p', String(this.#port), '-U', PG_USER];
    return runCommand(this.binaries.pgIsready, server).then(
      () => true,
      () => false,
    );
  }
}

function sendSignal(processId: number, signal: NodeJS.Signals): void {
  try {
    process.kill(processId, signal);
  } catch {
    // It has ended meanwhile.
  }
}

/** How a process was started; empty for one that has ended. */
async function commandLine(processId: number): Promise<string> {
  if (process.platform === 'linux') return readFile(`/proc/${processId}/cmdline`, 'utf8').catch(() => '');
  const [program, ...args] =
    process.platform === 'win32'
      ? [
          'powershell.exe',
          '-NoProfile',
          '-Command',
          // Otherwise the path of a user named "Jörg" couldn't be recognised.
          '[Console]::OutputEncoding = [Text.Encoding]::UTF8; ' +
            `(Get-CimInstance Win32_Process -Filter ProcessId=${processId}).CommandLine`,
        ]
      : ['/bin/ps', '-ww', '-o', 'command=', '-p', String(processId)];
  try {
    return (await promisify(execFile)(program, args, { windowsHide: true })).stdout;
  } catch (error) {
    if (!isProcessAlive(processId)) return '';
    throw new Error(`Can't tell whether process ${processId} is the local database server`, { cause: error });
  }
}

/** The end of a server's log, as a hint at why it failed. */
async function readLogTail(file: string): Promise<string> {
  const text = await readFile(file, 'utf8').catch(() => '');
  const tail = text.trim().split('\n').slice(-3).join('\n');
  return tail && `PostgreSQL log:\n${tail}`;
}
