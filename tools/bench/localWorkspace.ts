// Entering the local workspace may take little longer than its two programs need by themselves.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { rmSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import pg from 'pg';
import { auth } from '#bridge/auth.ts';
import { workspace } from '#bridge/workspace.ts';
import { registerAuthIpc } from '#main/auth/registerAuthIpc.ts';
import { localEngine } from '#main/engine/localEngine.ts';
import { resolveEngineBinaries } from '#main/engine/programs/engineBinaries.ts';
import { localHttp } from '#main/engine/programs/localHttp.ts';
import { getFreePort } from '#main/engine/programs/ports.ts';
import { getEngineDataDir, getPostgresCredentials } from '#main/engine/programs/postgresCredentials.ts';
import { spawnProgram } from '#main/engine/programs/spawnProgram.ts';
import { registerLocalEngineIpc } from '#main/engine/registerLocalEngineIpc.ts';
import { startFakeShell } from '#main/testing/fakeShell.ts';
import { registerWorkspaceIpc } from '#main/workspace/registerWorkspaceIpc.ts';
import type { BenchRow } from '../bench.ts';
import { median } from './support/median.ts';

/**
 * The two sides are timed in turn this many times, and the medians of both lists are compared at
 * the end.
 */
const ROUNDS = 9;

/**
 * A rejected attempt counts as "not yet", so the refused connections of a program that is still
 * starting only lead to another try 2 ms later. That pause is also about the precision of the
 * measured times.
 */
async function until(answers: () => Promise<boolean>): Promise<void> {
  while (!(await answers().catch(() => false))) await sleep(2);
}

/** Starts both programs as barely as can be, and answers how long that took. */
async function startAlone(): Promise<number> {
  const { qan, postgres } = await resolveEngineBinaries();
  const { user, password } = getPostgresCredentials();
  // The second port is asked for only after the first has been answered.
  const [port, databasePort] = [await getFreePort(), await getFreePort()];
  // The clock starts after the programs, the credentials and the ports have been looked up, so
  // none of that counts as starting time.
  const started = performance.now();
  const options = ['-c', 'listen_addresses=127.0.0.1', '-c', 'unix_socket_directories='];
  // Postgres needs an initialised data directory that no other server is using, so this must run
  // only while the local engine is stopped.
  const server = spawn(postgres.postgres, ['-D', getEngineDataDir(), '-p', String(databasePort), ...options], {
    stdio: 'ignore',
  });
  await until(async () => {
    const client = new pg.Client({ host: '127.0.0.1', port: databasePort, database: 'postgres', user, password });
    // An 'error' event without a listener would be thrown and end the whole benchmark. A failed
    // connect still rejects, which is what until() looks at.
    client.on('error', () => {});
    await client.connect();
    await client.end();
    return true;
  });
  // The engine is started only once the database has taken a connection, so the measured time is
  // the sum of two starts and not the longer of them.
  const engine = spawnProgram(qan, [], {
    stdio: 'ignore',
    env: {
      ...process.env,
      RK_GIN_0_PORT: String(port),
      RK_POSTGRES_0_ADDR: `127.0.0.1:${databasePort}`,
      RK_POSTGRES_0_USER: user,
      RK_POSTGRES_0_PASS: password,
      RK_CONFIG_0_CONTENT_ENTERPRISE_ENABLED: 'true',
    },
  });
  // Any answer whose text doesn't begin like a JSON object counts as not ready, whatever else came
  // back.
  await until(async () => (await localHttp(port, 'GET', '/v1/qan/site-info')).text.startsWith('{'));
  const taken = performance.now() - started;
  // The engine goes first, while its database still runs. SIGINT asks Postgres for a fast
  // shutdown, which doesn't wait for clients to leave, and awaiting both exits frees the data
  // directory for the next start.
  engine.kill('SIGTERM');
  await once(engine, 'exit');
  server.kill('SIGINT');
  await once(server, 'exit');
  return taken;
}

export async function rows(): Promise<BenchRow[]> {
  const shell = startFakeShell();
  registerLocalEngineIpc();
  registerAuthIpc();
  registerWorkspaceIpc();
  // Selecting the workspace and waiting for the bootstrap are timed together. Any status but
  // success throws, so a failed start can't pass for a quick one.
  const enter = async () => {
    const started = performance.now();
    await shell.ask(workspace.setActive, 'local');
    const { status, errorMessage } = await shell.ask(auth.waitBootstrap);
    if (status !== 'success') throw new Error(errorMessage);
    return performance.now() - started;
  };
  // The engine is stopped as well as deselected, so that the next enter() has to start the
  // programs anew.
  const leave = async () => {
    await shell.ask(workspace.setActive, '');
    await localEngine.stop();
  };
  try {
    // The first entry isn't timed, because the row below is about entering again.
    await enter();
    await leave();
    const entered: number[] = [];
    const alone: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      alone.push(await startAlone());
      entered.push(await enter());
      await leave();
    }
    // With medians of 1,200 ms here and 1,000 ms alone the row reads 1.2, within its bar of 1.5.
    const again = median(entered);
    return [
      {
        name: `entering it again (${again.toFixed(0)} ms), to its programs alone`,
        measured: again / median(alone),
        bar: 1.5,
        unit: 'x',
      },
    ];
  } finally {
    // This also runs when a round has thrown halfway, so the engine is stopped before the folder
    // is deleted.
    await leave();
    rmSync(shell.userData, { recursive: true, force: true });
  }
}
